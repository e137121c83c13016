import { describe, expect, test, vi } from 'vitest';
import { distanceAndAngle } from '#core/geometry.ts';
import { openCamera } from './cameras.ts';
import { directionOf, facingOf, halfTurn } from './facing.ts';
import { isSideways } from './full-view.tsx';
import { baseScale, placesAround } from './geo-places.ts';
import { LookingAround } from './looking-around.ts';
import { coverBox, overlayScale } from './overlay-place.ts';
import { Steady } from './steady.ts';

// The columns are the overlay's ratio, the ratio of the picture under it, then x and y. For 2 on
// 0.5 the overlay is as high as the picture, 1 / 0.5 = 2, and 2 / 0.5 = 4 wide. A square one
// counts as wide only on an upright picture.
test.each([
  ['a square one on an upright picture', 1, 0.75, 1.333, 1.333],
  ['a square one on a wide picture', 1, 1.5, 1, 1],
  ['a wide one on an upright picture', 2, 0.5, 4, 2],
  ['a wide one on a wide picture', 3, 1.5, 2, 0.667],
  ['an upright one on an upright picture', 0.5, 0.75, 1, 2],
  ['an upright one on a wide picture', 0.5, 1.5, 1, 2],
])('the overlay keeps its shape: %s', (_, overlay, tracker, x, y) => {
  expect(overlayScale(overlay, tracker)).toEqual({ x, y });
});

// The scale is the larger of 360 / 480 and 740 / 640, so 1.15625. The frame becomes 555 wide and
// begins at -97.5, which brings x = 240 to 277.5 - 97.5 = 180. The height fits exactly, so the top
// stays at 0.
test('a frame of the camera covers the screen, centred', () => {
  const onScreen = coverBox({ width: 480, height: 640 }, { width: 360, height: 740 });
  expect(onScreen({ x: 240, y: 320 })).toEqual({ x: 180, y: 370 });
  expect(onScreen({ x: 240, y: 0 }).y).toBe(0);
});

test('copies of a picture stand 400 m around the player', () => {
  const here = { latitude: 52.5, longitude: 13.4 };
  const ways = placesAround(here).map(({ latitude, longitude }) => distanceAndAngle(52.5, 13.4, latitude, longitude));
  // The order counts as well as the angles, each of which may be off by less than half a degree.
  expect(ways.map(({ angle }) => angle)).toEqual([90, 22.5, 292.5, 202.5].map(angle => expect.closeTo(angle, 0)));
  for (const { distance } of ways) expect(Math.abs(Number(distance) - 402.6)).toBeLessThan(2);
});

test.each([
  [800, 600, 213.333, 200],
  [600, 800, 200, 266.667],
  [500, 500, 200, 200],
])('a picture of %i × %i pixels is %f m wide and %f m high', (width, height, scaleX, scaleY) => {
  expect(baseScale(width, height)).toEqual({ scaleX: expect.closeTo(scaleX, 3), scaleY: expect.closeTo(scaleY, 3) });
});

describe('the phone looks', () => {
  // The numbers are alpha, beta, gamma and, in the last row only, the angle of the screen. Alpha
  // grows to the left, so a quarter turn to the right is 270.
  test.each<[string, number[], { heading: number; height: number }]>([
    ['north when it is upright', [0, 90, 0], { heading: 0, height: 0 }],
    ['east after a turn to the right', [270, 90, 0], { heading: 90, height: 0 }],
    ['up when it leans back', [0, 120, 0], { heading: 0, height: 30 }],
    ['east on its side, too', [0, 0, -90, 90], { heading: 90, height: 0 }],
  ])('%s', (_, [alpha = 0, beta = 0, gamma = 0, screen], { heading, height }) => {
    const direction = directionOf(facingOf(alpha, beta, gamma, screen));
    expect(direction.height).toBeCloseTo(height);
    expect(halfTurn(direction.heading - heading)).toBeCloseTo(0);
  });
});

// The first facing only sets where ahead is, so yaw stays 0. Alpha from 100 to 70 is 30 to the
// right, and beta 110 is 20 above upright. The drag takes yaw to 30 - 60 = -30, and pitch would be
// 120 but stops at 85.
test('a picture of all directions follows the phone from where it is first held, and the finger', () => {
  const looking = new LookingAround();
  looking.turnPhone(facingOf(100, 90, 0));
  expect(looking.yaw).toBe(0);
  looking.turnPhone(facingOf(70, 110, 0));
  expect([looking.yaw, looking.pitch]).toEqual([expect.closeTo(30), expect.closeTo(20)]);
  looking.drag(-60, 100);
  expect([looking.yaw, looking.pitch]).toEqual([expect.closeTo(-30), 85]);
});

// The two middle rows hold the limit between 1.0004 and 1.0006 times as wide as high: a hair wider
// isn't sideways yet.
test.each([
  [1000, 1000, false],
  [10_004, 10_000, false],
  [10_006, 10_000, true],
  [360, 740, false],
])('a window of %i × %i lies on its side: %s', (width, height, sideways) => {
  expect(isSideways(width, height)).toBe(sideways);
});

test('what trembles stands still, what moves is followed', () => {
  const steady = new Steady();
  let shown: readonly number[] = [];
  const see = (value: number, frame: number) => {
    shown = steady.next([value], 1000 + frame * 33);
  };
  // The values swing between 99 and 101, 33 ms apart, and what is shown must end up less than half
  // a pixel from the middle.
  for (let frame = 0; frame < 30; frame++) see(100 + (frame % 2 ? 1 : -1), frame);
  expect(Math.abs((shown[0] ?? 0) - 100)).toBeLessThan(0.5);
  // Now the value climbs by 15 a frame up to 325, and what is shown may lag behind by less than
  // one such step.
  for (let frame = 30; frame < 45; frame++) see(100 + (frame - 29) * 15, frame);
  expect(Math.abs((shown[0] ?? 0) - 325)).toBeLessThan(12);
});

test('the camera that somebody chose opens, and another one when it has gone', async () => {
  const there = ['front', 'wide', 'plain'];
  // Gives the name of a camera instead of a stream, so the result of openCamera tells which
  // request succeeded. An id that isn't there fails with the error that browsers use, and the
  // answer 'environment' can only come from a request without an id.
  const getUserMedia = async ({ video }: { video: { deviceId?: { exact: string }; facingMode?: string } }) => {
    const { deviceId, facingMode } = video;
    if (!deviceId) return facingMode;
    if (there.includes(deviceId.exact)) return deviceId.exact;
    throw Object.assign(new Error('No such camera'), { name: 'OverconstrainedError' });
  };
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } });
  const facingMode = 'environment';
  expect(await openCamera({ facingMode, deviceId: 'wide' })).toBe('wide');
  expect(await openCamera({ facingMode, deviceId: 'gone' })).toBe('environment');
  vi.unstubAllGlobals();
});
