/*
 * Checks the spread of points and the stars that follow from it, including the limits between
 * ratings.
 */
import { expect, test } from 'vitest';
import { calculate_spread, evaluate_quality, heuristic } from './tracking-quality.ts';

const points = [
  { x: 2, y: 3 },
  { x: 5, y: 11 },
  { x: 9, y: 4 },
  { x: 14, y: 13 },
  { x: 20, y: 7 },
  { x: 3, y: 18 },
];
const corners = [
  { x: 0, y: 0 },
  { x: 8, y: 0 },
  { x: 8, y: 8 },
  { x: 0, y: 8 },
];

test('a picture has the more stars the more points lie on it, and the more widely', () => {
  const { varx, vary } = calculate_spread(points);
  expect(varx).toBeCloseTo(10.889, 3);
  expect(vary).toBeCloseTo(5.778, 3);
  const stars = [24, 12, 8].map(side => evaluate_quality({ points, width: side, height: side }));
  expect(stars).toEqual([1, 2, 3]);
  // Corners lie equally far from their middle, as does a single point: zero spread makes the
  // factor infinite. No points give NaN, which also ends at 0.
  for (const poor of [corners, points.slice(0, 1), []]) {
    expect(evaluate_quality({ points: poor, width: 8, height: 8 })).toBe(0);
  }
  expect([0.49, 0.5, 1, 4].map(heuristic)).toEqual([3, 2, 1, 0]);
});
