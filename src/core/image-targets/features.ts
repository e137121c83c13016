import { blurred, type Grey } from './grey.ts';

/** A spot that is found again when the picture is seen from elsewhere. */
export interface Feature {
  x: number;
  y: number;
  /** The direction of the surroundings in radians. */
  angle: number;
  /** The spot is brighter than its surroundings. */
  isBright: boolean;
  /** The surroundings as bits, which are compared by their number of differences. */
  bits: Uint32Array;
}

const wordsOfBits = 8;
/** Pixels around a feature that describe it. */
const reach = 15;
const leastContrast = 2.5;
/**
 * How much stronger one direction of change may be than the other: an edge looks the same all along, and tells no
 * place.
 */
const edgeRatio = 10;

/** Draws numbers from 0 to 1 that are the same each time. */
export function repeatableNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
}

/** Pairs of places around a feature. Which of the two is brighter gives one bit. */
const pairs = (() => {
  const next = repeatableNumbers(7);
  const places: number[] = [];
  while (places.length < wordsOfBits * 32 * 4) {
    // Most pairs lie near the middle, which tells most.
    const distance = (reach - 2) * next() ** 0.75;
    const direction = next() * 2 * Math.PI;
    places.push(distance * Math.cos(direction), distance * Math.sin(direction));
  }
  return Float32Array.from(places);
})();

interface Spot {
  x: number;
  y: number;
  strength: number;
}

/** The spots that differ from all around them, the strongest of each part of the picture. */
function spots(contrast: Float32Array, width: number, height: number, most: number): Spot[] {
  const cell = Math.max(16, Math.round(Math.sqrt((width * height * 4) / most)));
  const columns = Math.ceil(width / cell);
  const cells: Spot[][] = [];
  for (let y = reach; y < height - reach; y++) {
    for (let x = reach; x < width - reach; x++) {
      const at = y * width + x;
      const value = contrast[at] ?? 0;
      if (Math.abs(value) < leastContrast) continue;
      const sign = Math.sign(value);
      const own = value * sign;
      const left = (contrast[at - 1] ?? 0) * sign;
      const right = (contrast[at + 1] ?? 0) * sign;
      if (left >= own || right > own) continue;
      const up = (contrast[at - width] ?? 0) * sign;
      const down = (contrast[at + width] ?? 0) * sign;
      if (up >= own || down > own) continue;
      const upLeft = (contrast[at - width - 1] ?? 0) * sign;
      const upRight = (contrast[at - width + 1] ?? 0) * sign;
      const downLeft = (contrast[at + width - 1] ?? 0) * sign;
      const downRight = (contrast[at + width + 1] ?? 0) * sign;
      if (upLeft >= own || upRight >= own || downLeft > own || downRight > own) continue;

      const xx = left + right - 2 * own;
      const yy = up + down - 2 * own;
      const xy = (upLeft + downRight - upRight - downLeft) / 4;
      const determinant = xx * yy - xy * xy;
      if (determinant <= 0 || ((xx + yy) ** 2 * edgeRatio) / (edgeRatio + 1) ** 2 >= determinant) continue;
      const spot = { x: x + (left - right) / (2 * xx), y: y + (up - down) / (2 * yy), strength: own };
      const place = Math.floor(y / cell) * columns + Math.floor(x / cell);
      cells[place] ??= [];
      cells[place].push(spot);
    }
  }
  const inEach = Math.max(2, Math.ceil((2 * most) / (columns * Math.ceil(height / cell))));
  const byStrength = (a: Spot, b: Spot) => b.strength - a.strength;
  return cells
    .flatMap(found => found.sort(byStrength).slice(0, inEach))
    .sort(byStrength)
    .slice(0, most);
}

/** The direction in which the surroundings get brighter. */
function angleAt(soft: Float32Array, width: number, centre: number): number {
  let east = 0;
  let south = 0;
  for (let y = -reach; y <= reach; y++) {
    const half = Math.floor(Math.sqrt(reach * reach - y * y));
    const row = centre + y * width;
    let sum = 0;
    for (let x = -half; x <= half; x++) {
      const value = soft[row + x] ?? 0;
      sum += value;
      east += x * value;
    }
    south += y * sum;
  }
  return Math.atan2(south, east);
}

function bitsAt(soft: Float32Array, width: number, centre: number, angle: number): Uint32Array {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const valueAt = (i: number) => {
    const [x, y] = [pairs[i] ?? 0, pairs[i + 1] ?? 0];
    return soft[centre + Math.round(x * sin + y * cos) * width + Math.round(x * cos - y * sin)] ?? 0;
  };
  const bits = new Uint32Array(wordsOfBits);
  for (let word = 0, i = 0; word < wordsOfBits; word++) {
    let value = 0;
    for (let bit = 0; bit < 32; bit++, i += 4) value = (value << 1) | (valueAt(i) < valueAt(i + 2) ? 1 : 0);
    bits[word] = value;
  }
  return bits;
}

/** The picture's features at its present size, the strongest first. */
export function findFeatures({ width, height, data }: Grey, most: number): Feature[] {
  const fine = blurred(data, width, height, 2);
  const soft = blurred(fine, width, height, 3);
  const contrast = fine.map((value, at) => value - (soft[at] ?? 0));
  return spots(contrast, width, height, most).map(({ x, y }) => {
    const centre = Math.round(y) * width + Math.round(x);
    const angle = angleAt(soft, width, centre);
    return { x, y, angle, isBright: (contrast[centre] ?? 0) > 0, bits: bitsAt(fine, width, centre, angle) };
  });
}

function ones(word: number): number {
  const inPairs = word - ((word >>> 1) & 0x55555555);
  const inFours = (inPairs & 0x33333333) + ((inPairs >>> 2) & 0x33333333);
  return Math.imul((inFours + (inFours >>> 4)) & 0x0f0f0f0f, 0x01010101) >>> 24;
}

/** The number of bits in which two features differ. */
export function difference(a: Uint32Array, b: Uint32Array): number {
  let sum = 0;
  for (let i = 0; i < wordsOfBits; i++) sum += ones((a[i] ?? 0) ^ (b[i] ?? 0));
  return sum;
}
