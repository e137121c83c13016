import { expect, test } from 'vitest';
import { stylesToAsk, webAddress } from './mapbox-addresses.ts';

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

const own = 'https://maps.example/style.json';
const [streets, light] = ['mapbox://styles/mapbox/streets-v11', 'mapbox://styles/mapbox/light-v10'];

test('other addresses are their own', () => {
  expect(webAddress(own, 'pk.1')).toBe(own);
});

test.each([
  { why: 'with a token all of them', styles: [light, undefined, own], token: 'pk.1', asked: [light, own] },
  { why: 'without it those of others', styles: [light, own], asked: [own] },
  { why: 'or open ones', styles: [light, streets], asked: ['https://tiles.openfreemap.org/styles/positron'] },
  {
    why: 'of the service that is set',
    styles: [streets],
    open: 'https://open.example',
    asked: ['https://open.example/liberty'],
  },
  { why: 'or none', styles: [streets], open: '', asked: [] },
])('maps ask for their styles: $why', ({ styles, token, open, asked }) => {
  expect(stylesToAsk(styles, token, open)).toEqual(asked);
});
