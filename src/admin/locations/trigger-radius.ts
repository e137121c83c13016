import { globals } from '#core/globals.ts';
import { getCastedValue } from '#core/values.ts';

/** Metres, as authors enter them. */
export const storedRadius = ({ eventRadius }: { eventRadius?: number | null }): number =>
  eventRadius || globals.DEFAULT_RADIUS;

/** One more or one less; there is no circle without a radius. */
export const steppedRadius = (radius: number, by: 1 | -1): number => (radius + by > 0 ? radius + by : radius);

/** Nothing for a text that is no radius. */
export function typedRadius(text: string): number | undefined {
  const radius = getCastedValue(text.replace(',', '.'), 'number');
  return radius > 0 ? radius : undefined;
}
