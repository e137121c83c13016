import type { KeyboardEvent } from 'react';

/** For a dialog that opens above another one: Escape closes it alone, where the kit would close both. */
export const closesAlone = (close: () => void) => ({
  closeOnEscape: false,
  attributes: { content: { 'data-mantine-escape-popover': true } },
  onKeyDown(event: KeyboardEvent) {
    const { key, target } = event;
    // An open list within takes the key for itself.
    const isTaken = target instanceof Element && target.getAttribute('data-mantine-stop-propagation') === 'true';
    if (key !== 'Escape' || isTaken) return;
    event.stopPropagation();
    close();
  },
});
