/*
 * Checks the tile grid of `Geofence` against the plain ray test of `pointInPolygon`, point by
 * point, and then how areas are closed, saved, loaded, refused and grouped. The grid is only a
 * shortcut, so each answer has to equal the exact one, whatever the granularity.
 */
import { expect, test } from 'vitest';
import { circlePolygon, type Pair, pointInPolygon } from '../geometry.ts';
import { Geofence } from './geofence.ts';
import { GeofencedGroup } from './geofenced-group.ts';

const square = (from: number, to: number): Pair[] => [
  [from, from],
  [to, from],
  [to, to],
  [from, to],
];
/**
 * Outline 0 to 10 with a hole from 4 to 6: at the default 20 tiles a side, each tile is 0.5 wide.
 */
const ring = new Geofence([square(0, 10), square(4, 6)]);

// The last column is the granularity: 7.9 is cut to 7, while `undefined` and 0 both give 20. With
// 5, the tiles of the square from -3 to 9 are 2.4 wide, so the hole of 0.01 holds no tile corner
// and meets no tile side. Its tile, 4.8 to 7.2, is marked as crossed only because the hole's own
// corners lie in it; otherwise it would count as wholly inside.
test.each([
  ['a circle on the map', [circlePolygon({ lat: 52.3574, lng: 4.8662 }, 14).LatLng], undefined],
  ['a circle south of the equator', [circlePolygon({ lat: -33.9, lng: -70.6 }, 50).LatLng], 7.9],
  ['a square with two holes, one smaller than a tile', [square(-3, 9), square(0, 4), square(6.01, 6.02)], 5],
  [
    'an arrow',
    [
      [
        [0, 0],
        [10, 5],
        [0, 10],
        [4, 5],
      ] as Pair[],
    ],
    0,
  ],
])('%s holds just the points that lie in it', (_, [outline = [], ...holes], granularity) => {
  const area = new Geofence([outline, ...holes], granularity);
  const [x, width, y, height] = [area.minX, area.maxX - area.minX, area.minY, area.maxY - area.minY];
  // Counts the points inside, so that a shape which holds next to nothing can't pass by agreeing
  // on "outside" everywhere.
  let found = 0;
  // The points lie off the tiles' corners, and beyond the box on every side.
  for (let i = -3; i < 70; i++) {
    // Indexes 0 to 66 fall within the box; -3 to -1 and 67 to 69 fall outside it.
    for (let j = -3; j < 70; j++) {
      const point: Pair = [x + (width * (i + 0.37)) / 67, y + (height * (j + 0.41)) / 67];
      // The expected answer comes from the rings as given, unclosed for the squares and the arrow:
      // the ray test joins the last point to the first by itself.
      const isInside = pointInPolygon(point, outline) && !holes.some(hole => pointInPolygon(point, hole));
      if (area.inside(point) !== isInside) expect.fail(`${point} lies ${isInside ? 'inside' : 'outside'}`);
      if (isInside) found++;
    }
  }
  expect(found).toBeGreaterThan(500);
});

test('open and closed rings, with or without a list around them, are the same area', () => {
  const [open, first = [0, 0]] = [square(0, 1), square(0, 1)[0]];
  // Four points or five, bare or in a list: each shape ends as five points, since a first point is
  // appended only where the last one differs from it.
  const shapes = [open, [open], [...open, first], [[...open, first]]].map(vertices => new Geofence(vertices));
  expect(shapes.map(({ vertices }) => vertices.length)).toEqual([5, 5, 5, 5]);
  expect(shapes.map(({ holes }) => holes)).toEqual(Array(4).fill(undefined));
  // Closing a ring makes a new array, so the caller's own list keeps its four points.
  expect(open).toHaveLength(4);
  expect([0, undefined, 7.9].map(given => new Geofence(open, given).granularity)).toEqual([20, 20, 7]);
});

test('a saved area gives the same answers, with its tiles or without', () => {
  // In the outline, in the hole, above the hole but within its x range, and outside the box.
  const points: Pair[] = [
    [1, 1],
    [5, 5],
    [4.1, 7],
    [11, 3],
  ];
  const answers = points.map(point => ring.inside(point));
  expect(answers).toEqual([true, false, true, false]);
  // Four short fields, ten of the grid and the tiles.
  expect(Object.keys(ring.save())).toHaveLength(15);
  expect(Object.keys(ring.save(false))).toEqual(['version', 'vertices', 'holes', 'granularity']);
  // Only the first is taken over with its tiles. The short form has none, and the other version's
  // are not used, so both lay their grid anew from vertices, holes and granularity.
  for (const saved of [ring.save(), ring.save(false), { ...ring.save(), version: '0.0.0' }]) {
    const loaded = Geofence.load(JSON.parse(JSON.stringify(saved)));
    expect(points.map(point => loaded.inside(point))).toEqual(answers);
    // Saving in full reads `tiles`, which lays them if need be, so even an area loaded without
    // tiles gives the same complete data.
    expect(loaded.save()).toEqual(ring.save());
  }
});

test('what is no area is refused', () => {
  expect(() => new Geofence('circle' as never)).toThrow('Vertices must be an array');
  expect(() => new Geofence([])).toThrow('Vertices must contain at least one point');
  // It is the missing vertices that lead to this error: another version with vertices and a
  // granularity still loads, as '0.0.0' does above.
  expect(() => Geofence.load({ version: '9' })).toThrow(
    'Serialized Geofence at version 9 wildly different from current version 0.0.1',
  );
});

test('a group names the areas in which a point lies, in the order of their last adding', () => {
  const group = new GeofencedGroup();
  const west = new Geofence(square(0, 4));
  const east = new Geofence(square(3, 8));
  group.add('anywhere');
  group.add('west', [west]);
  group.add('both', [west, east]);
  group.add('east alone', [east], [west]);
  // Adding an id again first removes the old entry, so "west" moves from second place to last.
  group.add('west', [west]);
  expect(group.getValidKeys([1, 1])).toEqual(['anywhere', 'both', 'west']);
  expect(group.getValidKeys([3.5, 3.5])).toEqual(['anywhere', 'both', 'west']);
  expect(group.getValidKeys([6, 6])).toEqual(['anywhere', 'both', 'east alone']);
  expect(['anywhere', 'west', 'nowhere'].map(id => group.isValidKey([6, 6], id))).toEqual([true, false, false]);
  // Removing an unknown id changes nothing.
  group.remove('nowhere');
  group.remove('both');
  expect(group.getValidKeys([6, 6])).toEqual(['anywhere', 'east alone']);
});
