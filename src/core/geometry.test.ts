/*
 * Pins the numbers of the map geometry: how far circles really reach, where their points start,
 * and which way bearings turn. Expected values are worked out by hand, mostly at the equator,
 * where a degree of longitude is as long as one of latitude.
 */
import { expect, test } from 'vitest';
import {
  circlePolygon,
  distanceAndAngle,
  type Pair,
  type Position,
  pointInPolygon,
  randomLatLng,
  trimGeoLocation,
} from './geometry.ts';
import { globals } from './globals.ts';
import { isSameOnMap, type MapTrigger } from './map-shapes.ts';

/**
 * Adding 0 turns -0 into 0, which `toEqual` would otherwise tell apart.
 */
const rounded = (pairs: Pair[] | undefined, decimals: number) =>
  pairs?.map(pair => pair.map(value => Number(value.toFixed(decimals)) + 0));

/**
 * A degree of latitude is 111,195 m on the sphere of radius 6,371 km that `distanceAndAngle` uses.
 */
const northOf = ({ lat, lng }: Position, metres: number): Pair => [lat + metres / 111_195, lng];

// The default radius of 14 reaches 14 × 1.61044, about 22.5 real metres, which lies between the
// two points tested.
test('a trigger without radius reaches 20 m to the north, not 24', () => {
  const trigger = { lat: 52, lng: 5 };
  const { LatLng } = circlePolygon(trigger, globals.DEFAULT_RADIUS);
  expect(pointInPolygon(northOf(trigger, 20), LatLng)).toBe(true);
  expect(pointInPolygon(northOf(trigger, 24), LatLng)).toBe(false);
});

test('a circle starts in the east, runs over the north and closes', () => {
  const { LatLng, LngLat } = circlePolygon({ lat: 0, lng: 0 }, 1000, 4);
  // Degrees reached by a radius of 1000; with four segments the points fall due east, north, west
  // and south.
  const a = 0.014483;
  expect(rounded(LatLng, 6)).toEqual([
    [0, a],
    [a, 0],
    [0, -a],
    [-a, 0],
    [0, a],
  ]);
  expect(rounded(LngLat, 6)?.[1]).toEqual([0, a]);
  // Fifty segments take 51 points, so index 25 lies due west. At this latitude the 0.000203
  // degrees of reach are divided by cos 52.3574°, about 0.611, which gives 0.000332 of longitude.
  const amsterdam = circlePolygon({ lat: 52.3574, lng: 4.8662 }, 14).LatLng;
  expect(amsterdam).toHaveLength(51);
  expect(rounded([amsterdam[0], amsterdam[25], amsterdam[50]] as Pair[], 6)).toEqual([
    [52.3574, 4.866532],
    [52.3574, 4.865868],
    [52.3574, 4.866532],
  ]);
});

test('a random point lies on the ring that was asked for; turned bounds mean the smaller one', () => {
  // Distance from 0, 0 in thousands of radius units, so a radius of 20 gives 0.02.
  const reach = (point: Position) => Math.hypot(point.lat, point.lng) / 0.014483;
  for (let i = 0; i < 50; i++) {
    // With 50 to 20 the least is 20 and the span 20 - 20 = 0, so chance moves only the direction.
    // The centre may come as text.
    expect(reach(randomLatLng({ lat: '0', lng: '0' }, 50, 20))).toBeCloseTo(0.02, 8);
    const thousandths = reach(randomLatLng({ lat: 0, lng: 0 }, 20, 50)) * 1000;
    expect(thousandths).toBeGreaterThan(19.99);
    expect(thousandths).toBeLessThan(50.01);
  }
});

// A thousandth of a degree is 111 m, and the distance is text. Due west comes out as -90 and is
// turned to 270.
test.each([
  [[52.3574, 4.8662, 52.3584, 4.8662], '111', 0],
  [[52.3584, 4.8662, 52.3574, 4.8662], '111', 180],
  [[0, 0, 0, -1], '111195', 270],
] as const)('the way of %j is %s m at %d degrees', ([lat1, lng1, lat2, lng2], distance, angle) => {
  const way = distanceAndAngle(lat1, lng1, lat2, lng2);
  expect(way.distance).toBe(distance);
  expect(way.angle).toBeCloseTo(angle, 6);
});

test('coordinates keep at most the decimals that are shown', () => {
  expect(trimGeoLocation({ lat: 52.35741234567, lng: 4.5 }, 6)).toEqual({ lat: 52.357412, lng: 4.5 });
});

// The first list is the new one, the second what is shown. An empty new list counts as the same
// even beside two shown triggers, and values of different types count as a change.
test.each<[string, MapTrigger[] | undefined, MapTrigger[] | undefined, boolean]>([
  ['an empty list and two triggers', [], [{}, {}], true],
  ['a list and none', [{}], undefined, false],
  ['equal triggers', [{ latlng: { lat: 1, lng: 2 } }], [{ latlng: { lat: 1, lng: 2 } }], true],
  ['a moved trigger', [{ latlng: { lat: 1, lng: 2 } }], [{ latlng: { lat: 1, lng: 3 } }], false],
  ['false and "false"', [{ visible: false }], [{ visible: 'false' }], false],
  [
    'other times of activation',
    [{ activeTimeout: { timestamp: new Date(1) } }],
    [{ activeTimeout: { timestamp: new Date(2) } }],
    false,
  ],
])('a map compares %s', (_, next, shown, same) => {
  expect(isSameOnMap(next, shown)).toBe(same);
});
