const writes = 'input, textarea, [contenteditable]';

/**
 * Browsers take the focus from what is disabled, such as the button of an answer on its way. It comes back when the element
 * can be used again: people without a mouse would have to look for their place after each wrong answer.
 */
export function returnFocus(): void {
  const isTouched = matchMedia('(pointer: coarse)');
  let closed: Element | undefined;
  const follow = () => {
    const { activeElement } = document;
    if (activeElement?.matches(':disabled')) closed = activeElement;
    else if (activeElement && activeElement !== document.body) closed = undefined;
    if (!(closed instanceof HTMLElement) || closed.matches(':disabled')) return;
    // On a phone the keyboard would open again, over what came meanwhile.
    if (!isTouched.matches || !closed.matches(writes)) closed.focus({ preventScroll: true });
    closed = undefined;
  };
  new MutationObserver(follow).observe(document.body, {
    subtree: true,
    attributes: true,
    attributeFilter: ['disabled'],
  });
}
