import type { Grey } from './grey.ts';
import { agreeOn, cornersOf, type Homography, isSeenWell, type Pair, project } from './homography.ts';
import { type ImageTarget, patchRadius, patchSide, type TrackingLevel, type TrackingPoint } from './target.ts';

/** How far a spot may have moved, in pixels of its level. */
const reachOfFirst = 9;
const reachOfSecond = 3;
const leastLikeness = 0.7;
const leastPoints = 6;
/** The share of the visible points that must be found again. */
const leastShare = 0.4;

/** What the frame shows around a point, turned and sized as the picture itself: a square of this reach and the patch. */
function unwarped(frame: Grey, level: TrackingLevel, point: TrackingPoint, homography: Homography, reach: number) {
  const place = (dx: number, dy: number) =>
    project(homography, { x: (point.x + dx + 0.5) / level.width, y: (point.y + dy + 0.5) / level.width });
  const centre = place(0, 0);
  const [right, below] = [place(1, 0), place(0, 1)];
  const radius = patchRadius + reach;
  const side = 2 * radius + 1;
  const [ax, ay, bx, by] = [right.x - centre.x, right.y - centre.y, below.x - centre.x, below.y - centre.y];
  const spanX = radius * (Math.abs(ax) + Math.abs(bx)) + 1;
  const spanY = radius * (Math.abs(ay) + Math.abs(by)) + 1;
  const { width, height, data } = frame;
  if (centre.x < spanX || centre.y < spanY || centre.x > width - 1 - spanX || centre.y > height - 1 - spanY) return;

  const values = new Float32Array(side * side);
  for (let dy = -radius, i = 0; dy <= radius; dy++) {
    for (let dx = -radius; dx <= radius; dx++, i++) {
      const x = centre.x + dx * ax + dy * bx;
      const y = centre.y + dx * ay + dy * by;
      const at = Math.floor(y) * width + Math.floor(x);
      const [u, v] = [x - Math.floor(x), y - Math.floor(y)];
      const top = (data[at] ?? 0) * (1 - u) + (data[at + 1] ?? 0) * u;
      const bottom = (data[at + width] ?? 0) * (1 - u) + (data[at + width + 1] ?? 0) * u;
      values[i] = top * (1 - v) + bottom * v;
    }
  }
  return { values, side, place };
}

/** The place in the square at which the patch fits best, counted from the middle. */
function bestFit(values: Float32Array, side: number, patch: Uint8Array) {
  const count = patchSide * patchSide;
  let [sum, squares] = [0, 0];
  for (const value of patch) {
    sum += value;
    squares += value * value;
  }
  const spread = Math.sqrt(squares - (sum * sum) / count);
  const places = side - patchSide + 1;
  const scores = new Float32Array(places * places);
  let best = 0;
  for (let y = 0; y < places; y++) {
    for (let x = 0; x < places; x++) {
      let [own, ownSquares, both] = [0, 0, 0];
      for (let row = 0, i = 0; row < patchSide; row++) {
        const start = (y + row) * side + x;
        for (let at = start; at < start + patchSide; at++, i++) {
          const value = values[at] ?? 0;
          own += value;
          ownSquares += value * value;
          both += value * (patch[i] ?? 0);
        }
      }
      const ownSpread = Math.sqrt(Math.max(ownSquares - (own * own) / count, 1));
      const at = y * places + x;
      scores[at] = (both - (own * sum) / count) / (ownSpread * spread || 1);
      if ((scores[at] ?? 0) > (scores[best] ?? 0)) best = at;
    }
  }
  const [x, y] = [best % places, Math.floor(best / places)];
  // A best fit at the rim says little: the true place may lie outside.
  if (x === 0 || y === 0 || x === places - 1 || y === places - 1) return undefined;
  const middle = (places - 1) / 2;
  const peak = scores[best] ?? 0;
  const between = (before = 0, after = 0) => (before - after) / (2 * (before + after - 2 * peak) || 1);
  return {
    likeness: peak,
    dx: x - middle + between(scores[best - 1], scores[best + 1]),
    dy: y - middle + between(scores[best - places], scores[best + places]),
  };
}

function adjust(frame: Grey, level: TrackingLevel, homography: Homography, reach: number): Homography | undefined {
  let inSight = 0;
  const pairs: Pair[] = [];
  for (const point of level.points) {
    const square = unwarped(frame, level, point, homography, reach);
    if (!square) continue;
    inSight++;
    const fit = bestFit(square.values, square.side, point.patch);
    if (!fit || fit.likeness < leastLikeness) continue;
    const from = { x: (point.x + 0.5) / level.width, y: (point.y + 0.5) / level.width };
    pairs.push({ from, to: square.place(fit.dx, fit.dy) });
  }
  const agreed = agreeOn(pairs, { tolerance: 2.5 });
  if (!agreed || agreed.agreeing.length < Math.max(leastPoints, leastShare * inSight)) return undefined;
  return agreed.homography;
}

/** Finds the picture again near where it was; nothing when it isn't there. */
export function followTarget(
  { trackingData, targetImage }: ImageTarget,
  frame: Grey,
  last: Homography,
): Homography | undefined {
  const height = targetImage.height / targetImage.width;
  const [near, far] = trackingData;
  if (!near || !far) return undefined;
  const first = adjust(frame, far, last, reachOfFirst);
  if (!first || !isSeenWell(first, height)) return undefined;
  const [a, b, c, d] = cornersOf(first, height);
  const area = a && b && c && d ? Math.abs((c.x - a.x) * (d.y - b.y) - (d.x - b.x) * (c.y - a.y)) / 2 : 0;
  // From far away the frame holds less than the finer level knows.
  const level = area > 0.35 * near.width * near.height ? near : far;
  const second = adjust(frame, level, first, reachOfSecond);
  return second && isSeenWell(second, height) ? second : undefined;
}
