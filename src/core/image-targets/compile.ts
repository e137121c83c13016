import { type Feature, findFeatures } from './features.ts';
import { blurred, type Grey, withShortSide } from './grey.ts';
import type { ImageTarget, MatchingLevel, TrackingLevel, TrackingPoint } from './target.ts';
import { patchRadius, patchSide } from './target.ts';

/** Shorter sides at which the picture is followed from frame to frame, for near and far. */
const trackingSizes = [256, 128];
const largestMatchingSize = 360;
const smallestMatchingSize = 64;
const sizeStep = 1.3;

const mostPoints = 60;
/** The least change of brightness around a point, per pixel: less is the noise of a camera. */
const leastGradient = 5;
/** Pixels around a point in which no other place may look like it. */
const surroundings = 6;
const mostLikeness = 0.8;

/** Prepares a picture so that phones recognise it. It takes a second or so: not for a thread that somebody watches. */
export function compileTarget(picture: Grey): ImageTarget {
  const { width, height } = picture;
  return {
    targetImage: { width, height },
    trackingData: trackingSizes.map(size => trackingLevel(withShortSide(picture, size))),
    matchingData: matchingSizes(picture).map(size => matchingLevel(withShortSide(picture, size))),
  };
}

function matchingSizes({ width, height }: Grey): number[] {
  const sizes: number[] = [];
  let size = Math.min(width, height, largestMatchingSize);
  do {
    sizes.push(Math.round(size));
    size /= sizeStep;
  } while (size >= smallestMatchingSize);
  return sizes;
}

function matchingLevel(picture: Grey): MatchingLevel {
  const { width, height } = picture;
  const most = Math.min(320, Math.max(60, Math.round((width * height) / 300)));
  const features = findFeatures(picture, most);
  const points = (isBright: boolean) =>
    features
      .filter(feature => feature.isBright === isBright)
      .map(({ x, y, angle, bits }: Feature) => ({ x, y, angle, bits: new Uint8Array(bits.buffer) }));
  return { width, height, maximaPoints: points(true), minimaPoints: points(false) };
}

/** How much the brightness changes in every direction: the smaller of both changes, for each pixel. */
function cornerness({ width, height, data }: Grey): Float32Array {
  const [xx, yy, xy] = [0, 1, 2].map(() => new Float32Array(data.length)) as [Float32Array, Float32Array, Float32Array];
  for (let y = 1; y < height - 1; y++) {
    for (let at = y * width + 1; at < (y + 1) * width - 1; at++) {
      const across = ((data[at + 1] ?? 0) - (data[at - 1] ?? 0)) / 2;
      const down = ((data[at + width] ?? 0) - (data[at - width] ?? 0)) / 2;
      xx[at] = across * across;
      yy[at] = down * down;
      xy[at] = across * down;
    }
  }
  const [a, b, c] = [xx, yy, xy].map(plane => blurred(plane, width, height, 4)) as (typeof xx)[];
  return xx.map((_, at) => {
    const [p, q, r] = [a?.[at] ?? 0, b?.[at] ?? 0, c?.[at] ?? 0];
    return Math.sqrt(Math.max(0, (p + q - Math.sqrt((p - q) ** 2 + 4 * r * r)) / 2));
  });
}

function trackingLevel(picture: Grey): TrackingLevel {
  const { width, height } = picture;
  const strength = cornerness(picture);
  const margin = patchRadius + 1;
  const candidates: { x: number; y: number; strength: number }[] = [];
  for (let y = margin; y < height - margin; y++) {
    for (let x = margin; x < width - margin; x++) {
      const own = strength[y * width + x] ?? 0;
      if (own < leastGradient) continue;
      const isPeak = [-1, 0, 1].every(dy => [-1, 0, 1].every(dx => (strength[(y + dy) * width + x + dx] ?? 0) <= own));
      if (isPeak) candidates.push({ x, y, strength: own });
    }
  }
  candidates.sort((a, b) => b.strength - a.strength);
  const apart = Math.min(width, height) / 14;
  const points: TrackingPoint[] = [];
  for (const { x, y } of candidates) {
    if (points.length === mostPoints) break;
    if (points.some(point => Math.hypot(point.x - x, point.y - y) < apart)) continue;
    if (isAlone(picture, x, y)) points.push({ x, y, patch: patchAt(picture, x, y) });
  }
  return { width, height, points };
}

function patchAt({ width, data }: Grey, x: number, y: number): Uint8Array {
  const patch = new Uint8Array(patchSide * patchSide);
  for (let row = 0; row < patchSide; row++) {
    const start = (y + row - patchRadius) * width + x - patchRadius;
    patch.set(data.subarray(start, start + patchSide), row * patchSide);
  }
  return patch;
}

/** How alike two patches are, from -1 to 1, whatever light falls on them. */
function likeness(a: Uint8Array, b: Uint8Array): number {
  const mean = (patch: Uint8Array) => patch.reduce((sum, value) => sum + value, 0) / patch.length;
  const [meanA, meanB] = [mean(a), mean(b)];
  let [ab, aa, bb] = [0, 0, 0];
  a.forEach((value, i) => {
    const [x, y] = [value - meanA, (b[i] ?? 0) - meanB];
    ab += x * y;
    aa += x * x;
    bb += y * y;
  });
  return ab / Math.sqrt(aa * bb || 1);
}

/** Whether nothing around a point looks like it: a pattern that repeats itself, or an edge, would lead astray. */
function isAlone(picture: Grey, x: number, y: number): boolean {
  const own = patchAt(picture, x, y);
  const isInside = (column: number, row: number) =>
    column >= patchRadius &&
    row >= patchRadius &&
    column < picture.width - patchRadius &&
    row < picture.height - patchRadius;
  for (let dy = -surroundings; dy <= surroundings; dy += 2) {
    for (let dx = -surroundings; dx <= surroundings; dx += 2) {
      if (Math.hypot(dx, dy) < surroundings - 1 || !isInside(x + dx, y + dy)) continue;
      if (likeness(own, patchAt(picture, x + dx, y + dy)) > mostLikeness) return false;
    }
  }
  return true;
}
