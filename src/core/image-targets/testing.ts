/*
 * Paints a grey picture, one byte a pixel, from 220 shaded boxes over an even ground of 200.
 */
import { repeatableNumbers } from './features.ts';
import type { Grey } from './grey.ts';

/** A poster of boxes in many shades. */
export function poster(seed: number, width = 400, height = 300): Grey {
  const next = repeatableNumbers(seed);
  const data = new Uint8Array(width * height).fill(200);
  for (let i = 0; i < 220; i++) {
    const size = 6 + next() * 50;
    const [left, top, shade] = [next() * width, next() * height, next() * 255];
    for (let y = Math.floor(top); y < Math.min(height, top + size * next()); y++) {
      // The right end stops at the width, or a box would run on into the next row.
      data.fill(shade, y * width + Math.floor(left), y * width + Math.min(width, Math.floor(left + size)));
    }
  }
  return { width, height, data };
}
