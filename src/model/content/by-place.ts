import type { Property } from './properties.ts';
import type { Trigger } from './triggers.ts';

type Placed = Pick<Property | Trigger, 'seq' | 'created'>;

/** Sorts the copies of a game as its author sees them, whatever order they are kept in. */
export const byPlace = (a: Placed, b: Placed): number => (a.seq ?? -1) - (b.seq ?? -1) || a.created - b.created;
