/** A picture without colours, one byte a pixel, row after row. */
export interface Grey {
  width: number;
  height: number;
  data: Uint8Array;
}

/** A picture of the browser, as its canvas gives it. */
export interface Coloured {
  width: number;
  height: number;
  data: Uint8ClampedArray;
}

export function greyOf({ width, height, data: colours }: Coloured): Grey {
  const data = new Uint8Array(width * height);
  for (let i = 0, at = 0; i < data.length; i++, at += 4) {
    data[i] = ((colours[at] ?? 0) * 77 + (colours[at + 1] ?? 0) * 151 + (colours[at + 2] ?? 0) * 28) >> 8;
  }
  return { width, height, data };
}

/** How much of each old pixel goes into each new one, along one side. */
function shares(from: number, to: number): { start: number; weights: number[] }[] {
  const step = from / to;
  return Array.from({ length: to }, (_, i) => {
    const [begin, end] = [i * step, (i + 1) * step];
    const start = Math.floor(begin);
    const weights: number[] = [];
    for (let at = start; at < end - 1e-9 && at < from; at++) {
      weights.push((Math.min(at + 1, end) - Math.max(at, begin)) / step);
    }
    return { start, weights };
  });
}

/** The picture in a smaller size: each new pixel is the mean of what it covers. */
function shrunk({ width, height, data }: Grey, newWidth: number, newHeight: number): Grey {
  const narrow = new Float32Array(newWidth * height);
  shares(width, newWidth).forEach(({ start, weights }, x) => {
    for (let y = 0; y < height; y++) {
      let sum = 0;
      for (let i = 0; i < weights.length; i++) sum += (weights[i] ?? 0) * (data[y * width + start + i] ?? 0);
      narrow[y * newWidth + x] = sum;
    }
  });
  const small = new Uint8Array(newWidth * newHeight);
  shares(height, newHeight).forEach(({ start, weights }, y) => {
    for (let x = 0; x < newWidth; x++) {
      let sum = 0;
      for (let i = 0; i < weights.length; i++) sum += (weights[i] ?? 0) * (narrow[(start + i) * newWidth + x] ?? 0);
      small[y * newWidth + x] = Math.round(sum);
    }
  });
  return { width: newWidth, height: newHeight, data: small };
}

/** The picture with its shorter side at this length, or as it is when that is shorter already. */
export function withShortSide(picture: Grey, length: number): Grey {
  const scale = length / Math.min(picture.width, picture.height);
  if (scale >= 1) return picture;
  return shrunk(picture, Math.round(picture.width * scale), Math.round(picture.height * scale));
}

/** Softens a plane of numbers; each round widens the blur. */
export function blurred(plane: ArrayLike<number>, width: number, height: number, rounds: number): Float32Array {
  const result = Float32Array.from(plane);
  for (let round = 0; round < rounds; round++) {
    for (let y = 0; y < height; y++) soften(result, y * width, width, 1);
    for (let x = 0; x < width; x++) soften(result, x, height, width);
  }
  return result;
}

/** Each number of a line becomes a mean of the five around it; the ends repeat. */
function soften(plane: Float32Array, start: number, length: number, step: number): void {
  const last = start + (length - 1) * step;
  let [a, b, c] = [plane[start] ?? 0, plane[start] ?? 0, plane[start] ?? 0];
  let d = plane[Math.min(start + step, last)] ?? 0;
  for (let at = start; at <= last; at += step) {
    const e = plane[Math.min(at + 2 * step, last)] ?? 0;
    plane[at] = (a + e + 4 * (b + d) + 6 * c) / 16;
    a = b;
    b = c;
    c = d;
    d = e;
  }
}
