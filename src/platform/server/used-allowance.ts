import type { Allowance } from '#allowances.ts';

// Somebody's use of an allowance is kept as one moment: that at which none of it counts any more.

export const evenAfter = (evenAt: number, now: number, taken: number, { perMs }: Pick<Allowance, 'perMs'>): number =>
  Math.max(evenAt, now) + taken / perMs;

/** By how many milliseconds it is too early to take so much more. */
export const excessOf = (evenAt: number, now: number, more: number, { atOnce, perMs }: Allowance): number =>
  Math.max(evenAt, now) - now + (more - atOnce) / perMs;
