import { useEffect, useRef } from 'react';

/** Closes each open dialog; the uppermost is the last. */
const open: (() => void)[] = [];

/** Whether an open list takes the key for itself. */
const isTaken = ({ target }: Event) =>
  target instanceof Element && target.getAttribute('data-mantine-stop-propagation') === 'true';

// This listener comes before the kit's own ones, which would close every dialog at once.
globalThis.window?.addEventListener(
  'keydown',
  event => {
    const close = open.at(-1);
    if (!close || event.key !== 'Escape' || event.isComposing || isTaken(event)) return;
    event.stopImmediatePropagation();
    close();
  },
  { capture: true },
);

/** For a dialog that can open above another one: Escape closes it alone, and the focus goes back to what opened it. */
export function useUppermostDialog(isOpen: boolean, close: () => void): void {
  const latest = useRef(close);
  latest.current = close;
  useEffect(() => {
    if (!isOpen) return;
    const closeIt = () => latest.current();
    const opener = document.activeElement;
    open.push(closeIt);
    return () => {
      open.splice(open.indexOf(closeIt), 1);
      const last = document.activeElement;
      // The kit returns the focus only for dialogs that stood on the page, closed, before somebody opened them.
      setTimeout(() => {
        const isFree = [document.body, last].includes(document.activeElement);
        if (isFree && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
      });
    };
  }, [isOpen]);
}
