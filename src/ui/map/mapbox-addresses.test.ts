import { expect, test } from 'vitest';
import { isReachable, webAddress } from './mapbox-addresses.ts';

test.each([
  ['mapbox://styles/mapbox/streets-v11?optimize=true', 'styles/v1/mapbox/streets-v11?optimize=true&access_token=pk.1'],
  ['mapbox://sprites/mapbox/streets-v11@2x.png', 'styles/v1/mapbox/streets-v11/sprite@2x.png?access_token=pk.1'],
  ['mapbox://sprites/me/mine.json', 'styles/v1/me/mine/sprite.json?access_token=pk.1'],
  ['mapbox://fonts/mapbox/Open Sans,Arial/0-255.pbf', 'fonts/v1/mapbox/Open%20Sans,Arial/0-255.pbf?access_token=pk.1'],
  [
    'mapbox://mapbox.streets-v8,mapbox.terrain-v2',
    'v4/mapbox.streets-v8,mapbox.terrain-v2.json?secure=&access_token=pk.1',
  ],
])('%s stands at the map service', (address, path) => {
  expect(webAddress(address, 'pk.1')).toBe(`https://api.mapbox.com/${path}`);
});

test('other addresses are their own, and need no token', () => {
  const own = 'https://maps.example/style.json';
  expect([webAddress(own, 'pk.1'), isReachable(own), isReachable('mapbox://styles/a/b')]).toEqual([own, true, false]);
});
