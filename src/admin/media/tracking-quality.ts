interface Point {
  x: number;
  y: number;
}

/** The points of one size of a picture that phones follow. */
export interface TrackingPoints {
  points: readonly Point[];
  width: number;
  height: number;
}

/** Adds number by number: the order counts for the last digits. */
const mean = (values: readonly number[]): number =>
  values.reduce((sum, value, i) => (i / (i + 1)) * sum + value / (i + 1), 0);

/** How unevenly values lie around their middle: the spread of their distances, not the distances. */
function unevenness(values: readonly number[]): number {
  const middle = mean(values);
  const distances = values.map(value => Math.abs(value - middle));
  const usual = mean(distances);
  return distances.reduce((sum, distance) => sum + (distance - usual) ** 2, 0) / values.length;
}

export const calculate_spread = (points: readonly Point[]) => ({
  varx: unevenness(points.map(({ x }) => x)),
  vary: unevenness(points.map(({ y }) => y)),
});

/** The stars of a picture, 0 to 3: many points, spread widely, are found well. */
export function evaluate_quality({ points, width, height }: TrackingPoints): number {
  const { varx, vary } = calculate_spread(points);
  const factor = 1 / (2 * varx) + 1 / (2 * vary);
  return heuristic((factor * width * height) / (4 * points.length));
}

export function heuristic(factor: number): number {
  if (factor < 0.5) return 3;
  if (factor < 1) return 2;
  return factor < 4 ? 1 : 0;
}
