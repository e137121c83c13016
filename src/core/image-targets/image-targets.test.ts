/*
 * Checks the whole path of a picture in made-up camera frames: it is compiled once, written to a
 * file's bytes, read back and handed to a tracker. The frames are computed from a chosen size,
 * turn, tilt, light and noise, so the true corners are known and the found ones are measured
 * against them in pixels. A tracker remembers earlier frames, which is why each test makes its own
 * and the order of its calls to see matters.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { compileTarget } from './compile.ts';
import { repeatableNumbers } from './features.ts';
import { blurred, type Grey, greyOf } from './grey.ts';
import { cornersOf, fitHomography, type Homography, type Point, project } from './homography.ts';
import { readTargetFile, writeTargetFile } from './target-file.ts';
import { TargetTracker } from './target-tracker.ts';
import { poster } from './testing.ts';

interface View {
  /** Pixels of the frame that the picture's width takes. */
  size: number;
  /** The turns in radians: in the frame, backwards and to the side. */
  turn?: number;
  back?: number;
  side?: number;
  /**
   * The frame column of the picture's middle. With a size of 330 and 60 here, the left edge falls
   * at 60 - 165 = -105, outside of the frame.
   */
  x?: number;
  light?: number;
  noise?: number;
}

const frameWidth = 360;
const frameHeight = 480;

/** How a camera sees a picture that hangs in front of it. */
function viewOf({ size, turn = 0, back = 0, side = 0, x = frameWidth / 2 }: View, height: number): Homography {
  const focus = 450;
  const seen = ({ x: u, y: v }: Point): Point => {
    const [a, b] = [u - 0.5, v - height / 2];
    const [right, down] = [a * Math.cos(turn) - b * Math.sin(turn), a * Math.sin(turn) + b * Math.cos(turn)];
    // The middle lies at focus / size, so an untilted picture is exactly size pixels wide: for 220
    // the depth is about 2.05, and half the width lands 450 * 0.5 / 2.05 = 110 pixels from the
    // middle.
    const depth = focus / size + down * Math.sin(back) + right * Math.sin(side);
    return {
      x: x + (focus * right * Math.cos(side)) / depth,
      y: frameHeight / 2 + (focus * down * Math.cos(back)) / depth,
    };
  };
  const corners = [0, 1, 2, 3].map(i => ({ x: i === 1 || i === 2 ? 1 : 0, y: i > 1 ? height : 0 }));
  // A flat picture seen through a pinhole is a homography, so its four corners settle it.
  return fitHomography(corners.map(from => ({ from, to: seen(from) }))) ?? [];
}

/** The frame of that camera: soft, noisy, and with other things around the picture. */
function photograph(picture: Grey, view: View): { frame: Grey; corners: Point[] } {
  const height = picture.height / picture.width;
  const homography = viewOf(view, height);
  const corners = cornersOf(homography, height);
  const backwards = cornersOf([1, 0, 0, 0, 1, 0, 0, 0, 1], height).map((to, i) => ({ from: corners[i] ?? to, to }));
  // fitHomography scales only the places it leads to. Frame pixels go in as the source here, so
  // they are brought near 1 by hand, and every later lookup must divide by the same 500.
  const scaled = backwards.map(({ from, to }) => ({ from: { x: from.x / 500, y: from.y / 500 }, to }));
  const toPicture = fitHomography(scaled) ?? [];
  const wall = poster(99, frameWidth, frameHeight);
  const plane = new Float32Array(frameWidth * frameHeight);
  for (let at = 0; at < plane.length; at++) {
    const { x, y } = project(toPicture, { x: (at % frameWidth) / 500, y: Math.floor(at / frameWidth) / 500 });
    const isInside = x >= 0 && x < 1 && y >= 0 && y < height;
    // Both factors are the width, since y is also measured in picture widths.
    const place = Math.floor(y * picture.width) * picture.width + Math.floor(x * picture.width);
    plane[at] = (isInside ? picture.data[place] : wall.data[at]) ?? 0;
  }
  const next = repeatableNumbers(1);
  const { light = 1, noise = 8 } = view;
  // The two draws less 1 give noise around 0, at most 8 either way by default. Without the limits
  // a byte would wrap around: 260 would become 4.
  const data = Uint8Array.from(blurred(plane, frameWidth, frameHeight, 1), value =>
    Math.max(0, Math.min(255, value * light + noise * (next() + next() - 1))),
  );
  return { frame: { width: frameWidth, height: frameHeight, data }, corners };
}

/**
 * A missing corner counts as infinitely far, so finding nothing fails the comparison.
 */
const farthestMiss = (found: readonly Point[] | undefined, corners: readonly Point[]) =>
  Math.max(
    ...corners.map(({ x, y }, i) => Math.hypot(x - (found?.[i]?.x ?? Infinity), y - (found?.[i]?.y ?? Infinity))),
  );

const picture = poster(1);
let file: Uint8Array;
beforeAll(() => {
  file = writeTargetFile([compileTarget(picture)]);
});

function tracker() {
  const [target] = readTargetFile(file);
  if (!target) throw new Error('The file holds no target.');
  return new TargetTracker(target);
}

describe('a stored picture is found', () => {
  test.each<[string, View]>([
    ['near', { size: 330 }],
    ['from afar', { size: 130 }],
    ['upside down', { size: 220, turn: Math.PI }],
    ['on its side', { size: 220, turn: 1.6 }],
    ['from below', { size: 250, back: 0.8 }],
    ['from the side', { size: 250, side: -0.7, turn: 0.2 }],
    ['partly outside of the frame', { size: 330, x: 60 }],
    ['in the dusk', { size: 250, light: 0.35, noise: 12 }],
  ])('%s', (_, view) => {
    const { frame, corners } = photograph(picture, view);
    const seeing = tracker();
    // A picture that is found once may be a mistake.
    expect(seeing.see(frame)).toBeUndefined();
    expect(farthestMiss(seeing.see(frame), corners)).toBeLessThan(4);
  });
});

test('another picture is not taken for it', () => {
  const seeing = tracker();
  for (const size of [150, 250, 350]) {
    const { frame } = photograph(poster(2), { size });
    // The first look gives nothing even for the right picture; the second one is the real check.
    expect([seeing.see(frame), seeing.see(frame)]).toEqual([undefined, undefined]);
  }
});

test('a picture is followed as it moves, stays for a moment when it is hidden, then goes', () => {
  const seeing = tracker();
  for (let step = 0; step < 8; step++) {
    const { frame, corners } = photograph(picture, { size: 220 + 4 * step, x: 140 + 10 * step, turn: 0.03 * step });
    const found = seeing.see(frame);
    // Step 0 is the first sight, which gives no place yet.
    if (step > 0) expect(farthestMiss(found, corners)).toBeLessThan(3);
  }
  const dark: Grey = { width: frameWidth, height: frameHeight, data: new Uint8Array(frameWidth * frameHeight) };
  // A black frame has neither features nor a fitting patch, so these answers can only come from
  // memory: 20 frames long, and gone at the 21st.
  const hidden = Array.from({ length: 21 }, () => seeing.see(dark) !== undefined);
  expect(hidden).toEqual([...Array(20).fill(true), false]);
});

test('a smooth picture gives nothing to recognise, and other files give no targets', () => {
  const smooth = greyOf({ width: 300, height: 300, data: new Uint8ClampedArray(300 * 300 * 4).fill(90) });
  // Even grey has no gradient, so no pixel reaches leastGradient at either tracking size.
  expect(compileTarget(smooth).trackingData.map(({ points }) => points.length)).toEqual([0, 0]);
  const other = [new Uint8Array(), Uint8Array.of(0x81, 0xa1, 0x76, 3), new TextEncoder().encode('<html>')];
  expect(other.map(readTargetFile)).toEqual([[], [], []]);
});
