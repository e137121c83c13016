export interface Point {
  x: number;
  y: number;
}

/** Where a point of one plane is seen on another: nine numbers, row after row, the last of which is 1. */
export type Homography = readonly number[];

export interface Pair {
  from: Point;
  to: Point;
}

export function project(homography: Homography, { x, y }: Point): Point {
  const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0] = homography;
  const depth = g * x + h * y + 1;
  return { x: (a * x + b * y + c) / depth, y: (d * x + e * y + f) / depth };
}

/** Solves the equations in `rows`, whose last number is the right side; nothing when they don't name one solution. */
function solve(rows: Float64Array[]): number[] | undefined {
  const size = rows.length;
  for (let column = 0; column < size; column++) {
    let best = column;
    for (let row = column + 1; row < size; row++) {
      if (Math.abs(rows[row]?.[column] ?? 0) > Math.abs(rows[best]?.[column] ?? 0)) best = row;
    }
    const pivot = rows[best];
    const value = pivot?.[column] ?? 0;
    if (!pivot || Math.abs(value) < 1e-12) return undefined;
    [rows[column], rows[best]] = [pivot, rows[column] ?? pivot];
    for (const row of rows) {
      if (row === pivot) continue;
      const factor = (row[column] ?? 0) / value;
      if (factor) for (let i = column; i <= size; i++) row[i] = (row[i] ?? 0) - factor * (pivot[i] ?? 0);
    }
  }
  return rows.map((row, i) => (row[size] ?? 0) / (row[i] ?? 1));
}

/** The homography that leads as near as possible to all these points; at least four are needed. */
export function fitHomography(pairs: readonly Pair[]): Homography | undefined {
  if (pairs.length < 4) return undefined;
  // The points are scaled to numbers around 1, which keep the equations exact.
  const size = Math.max(1, ...pairs.map(({ to }) => Math.max(Math.abs(to.x), Math.abs(to.y))));
  const rows = Array.from({ length: 8 }, () => new Float64Array(9));
  const add = (equation: readonly number[]) => {
    for (let i = 0; i < 8; i++) {
      const factor = equation[i];
      const row = rows[i];
      if (factor && row) for (let j = 0; j < 9; j++) row[j] = (row[j] ?? 0) + factor * (equation[j] ?? 0);
    }
  };
  for (const { from, to } of pairs) {
    const [u, v] = [to.x / size, to.y / size];
    add([from.x, from.y, 1, 0, 0, 0, -u * from.x, -u * from.y, u]);
    add([0, 0, 0, from.x, from.y, 1, -v * from.x, -v * from.y, v]);
  }
  const solution = solve(rows);
  return solution && [...solution.map((value, i) => (i < 6 ? value * size : value)), 1];
}

export const missBy = (homography: Homography, { from, to }: Pair): number => {
  const seen = project(homography, from);
  return Math.hypot(seen.x - to.x, seen.y - to.y);
};

/** The homography of the pairs that agree with each other, and these pairs. */
export function agreeOn(
  pairs: readonly Pair[],
  { start, tolerance, rounds = 4 }: { start?: Homography; tolerance: number; rounds?: number },
): { homography: Homography; agreeing: Pair[] } | undefined {
  let homography = start ?? fitHomography(pairs);
  let agreeing: Pair[] = [];
  for (let round = rounds; round > 0 && homography; round--) {
    const found: Homography = homography;
    // Wrong pairs distort the first fit.
    agreeing = pairs.filter(pair => missBy(found, pair) < tolerance * (start ? 1 : round));
    homography = fitHomography(agreeing);
  }
  return homography && { homography, agreeing };
}

/** Whether a picture of this height, whose width is 1, is seen from its front, whole and not from its very edge. */
export function isSeenWell(homography: Homography, height: number): boolean {
  const [, , , , , , g = 0, h = 0] = homography;
  const corners = cornersOf(homography, height);
  if ([0, g, h * height, g + h * height].some(depth => 1 + depth < 0.2)) return false;
  const turns = corners.map((corner, i) => {
    const next = corners[(i + 1) % 4] ?? corner;
    const last = corners[(i + 3) % 4] ?? corner;
    const [ax, ay, bx, by] = [next.x - corner.x, next.y - corner.y, last.x - corner.x, last.y - corner.y];
    return (ax * by - ay * bx) / (Math.hypot(ax, ay) * Math.hypot(bx, by));
  });
  return turns.every(turn => turn > 0.15);
}

/** The places of a picture's corners whose width is 1: clockwise, the upper left one first. */
export const cornersOf = (homography: Homography, height: number): Point[] =>
  [
    { x: 0, y: 0 },
    { x: 1, y: 0 },
    { x: 1, y: height },
    { x: 0, y: height },
  ].map(corner => project(homography, corner));
