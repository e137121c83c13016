import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { provideLive } from '#platform/shared/collection.ts';
import { providePublicSettings } from '#platform/shared/settings.ts';
import { findPlaces } from './place-search.ts';

const saying = (key: TextKey) => ({ failure: i18n.__(key) });
let answers: (() => Response | Promise<Response>)[];
let asked: string[];

beforeEach(() => {
  asked = [];
  answers = [];
  providePublicSettings(() => ({ MAPBOX_API_KEY: 'pk.1' }));
  vi.stubGlobal('fetch', async (address: URL) => {
    asked.push(address.href);
    return answers.shift()?.() ?? Response.json({ features: [] });
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => void vi.unstubAllGlobals());

test.each([
  { text: '52.37,4.89', target: { lat: 52.37, lng: 4.89, zoom: 16 } },
  { text: ' 52.37 , 4.89, 12', target: { lat: 52.37, lng: 4.89, zoom: 16 } },
  { text: '1,2', target: { lat: 1, lng: 2, zoom: 16 } },
  { text: '0,-179.9', target: { lat: 0, lng: -179.9, zoom: 16 } },
])('“$text” is a place by its coordinates', async ({ text, target }) => {
  expect(await findPlaces(text)).toMatchObject({ coordinates: { name: text, target } });
  expect(asked).toEqual([]);
});

test.each(['95,4', '90,4', '4,180', '4,-180'])('“%s” is nowhere on earth', async text => {
  expect(await findPlaces(text)).toEqual(saying('admin_geocoding_coordinate_notfound'));
});

test('a name of four characters is looked up, whatever signs are in it', async () => {
  expect([await findPlaces('Ams'), await findPlaces('1,'), asked]).toEqual([undefined, undefined, []]);

  const box = [4.7, 52.2, 5, 52.4];
  const features = [
    { id: 'a', place_name: 'Amsterdam', center: [4.89, 52.37], bbox: box, relevance: 1 },
    { id: 'b', place_name: 'Amstelveen', center: [4.86, 52.3] },
  ];
  answers.push(() => Response.json({ features }));
  expect(await findPlaces('Amst')).toEqual({
    places: [
      { id: 'a', name: 'Amsterdam', target: { lat: 52.37, lng: 4.89, bbox: box } },
      { id: 'b', name: 'Amstelveen', target: { lat: 52.3, lng: 4.86 } },
    ],
  });
  await findPlaces('a/b?limit=9#c');
  expect(asked).toEqual(
    ['Amst', 'a%2Fb%3Flimit%3D9%23c'].map(
      name => `https://api.mapbox.com/geocoding/v5/mapbox.places/${name}.json?limit=3&access_token=pk.1`,
    ),
  );
});

test('an empty answer and a failed one are told apart', async () => {
  answers.push(
    () => Response.json({ features: [] }),
    () => new Response('', { status: 401 }),
    () => Promise.reject(new Error('offline')),
  );
  expect([await findPlaces('Nowhere'), await findPlaces('Nowhere'), await findPlaces('Nowhere')]).toEqual([
    saying('admin_geocoding_error_notfound'),
    saying('admin_geocoding_error_service'),
    saying('admin_geocoding_error_service'),
  ]);
});

test('without an account at the map service the own Locations are found by their names', async () => {
  providePublicSettings(() => ({}));
  const target = { lat: 1, lng: 2 };
  const locations = [
    { _id: 'park', gameName: { en: 'The park', nl: 'Het bos' }, gameCenterLatLng: target },
    { _id: 'mill', gameName: { en: 'The mill' }, gameCenterLatLng: target },
  ];
  provideLive(() => ({ find: () => locations }) as never);
  expect([await findPlaces('T BOS'), asked]).toEqual([{ places: [{ id: 'park', name: 'The park', target }] }, []]);
  expect(await findPlaces('Amsterdam')).toEqual(saying('admin_geocoding_error_unset'));
});
