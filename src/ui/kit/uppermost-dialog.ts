import { useEffect, useRef } from 'react';

/** How the dialogs close that stand above others: the uppermost is the last. */
const open: (() => void)[] = [];

/** An open list takes the key for itself. */
const isTaken = ({ target }: Event) =>
  target instanceof Element && target.getAttribute('data-mantine-stop-propagation') === 'true';

// Comes before the kit's own listeners, which would close every dialog at once.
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

/** For a dialog that can open above another one: Escape closes it alone. */
export function useUppermostDialog(isOpen: boolean, close: () => void): void {
  const latest = useRef(close);
  latest.current = close;
  useEffect(() => {
    if (!isOpen) return;
    const closeIt = () => latest.current();
    open.push(closeIt);
    return () => void open.splice(open.indexOf(closeIt), 1);
  }, [isOpen]);
}
