import { type Typed, typedNumber } from '#admin/ui/typed-number.ts';

/** A radius one metre longer or shorter; there is no circle without a radius. */
export const steppedRadius = (radius: number, by: 1 | -1): number => (radius + by > 0 ? radius + by : radius);

/** The radius that a text says; nothing when it says none. */
export function typedRadius(typed: Typed): number | undefined {
  const radius = typeof typed === 'number' ? typed : typedNumber(typed);
  return radius && radius > 0 ? radius : undefined;
}
