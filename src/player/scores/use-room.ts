import { useSyncExternalStore } from 'react';
import { bubblesThatFit } from './shown-properties.ts';

function followHeight(changed: () => void) {
  window.addEventListener('resize', changed);
  return () => window.removeEventListener('resize', changed);
}

/** How many values the column over the map has room for, while the window changes. */
export const useRoom = (): number => bubblesThatFit(useSyncExternalStore(followHeight, () => window.innerHeight));
