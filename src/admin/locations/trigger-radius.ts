import { type Typed, typedNumber } from '#admin/ui/typed-number.ts';

/** One more or one less; there is no circle without a radius. */
export const steppedRadius = (radius: number, by: 1 | -1): number => (radius + by > 0 ? radius + by : radius);

/** Nothing for what is no radius. */
export function typedRadius(typed: Typed): number | undefined {
  const radius = typeof typed === 'number' ? typed : typedNumber(typed);
  return radius && radius > 0 ? radius : undefined;
}
