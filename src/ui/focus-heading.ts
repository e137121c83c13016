/** Tells those who can't see the screen what has opened: a screen reader reads what gets the focus. */
export function focusHeading(heading: HTMLElement): void {
  heading.tabIndex = -1;
  heading.style.outline = 'none';
  heading.focus({ preventScroll: true });
}
