import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { showStyle } from './map-style.ts';

const plain = { version: 8 as const, sources: {}, layers: [] };
const styles: Record<string, object | undefined> = {};
let asked: string[];

beforeEach(() => {
  asked = [];
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address);
    const style = styles[address];
    return { ok: !!style, status: 404, json: async () => style };
  });
});
afterEach(() => void vi.unstubAllGlobals());

/** A map that only remembers its style, and the connection below it. */
function show(...addresses: string[]) {
  const shown: unknown[] = [];
  const styles: object[] = [];
  let fail = (_event: object) => {};
  let reconnect = () => {};
  const map = {
    setStyle: (style: { name?: string; refused?: boolean }) => {
      styles.push(style);
      shown.push(style.name ?? 'plain');
      if (style.refused) fail({});
    },
    on: (_: string, listener: typeof fail) => {
      fail = listener;
      return { unsubscribe() {} };
    },
  };
  const onReconnect = (listener: () => void) => {
    reconnect = listener;
    return () => {};
  };
  const stop = showStyle(map as never, { addresses, plain, onReconnect });
  return { shown, styles, stop, fail: (event: object) => fail(event), reconnect: () => reconnect() };
}
const settled = () => new Promise(resolve => setTimeout(resolve));

test('a style that fails gives way once, and comes back with the connection', async () => {
  Object.assign(styles, { best: undefined, second: { name: 'second', sources: { tiles: {} } } });
  const map = show('best', 'second');
  await settled();
  map.fail({ sourceId: 'tiles' });
  await settled();
  expect([asked, map.shown]).toEqual([['best', 'second'], ['second']]);

  styles.best = { name: 'best', sources: { streets: {} } };
  map.reconnect();
  await settled();
  map.fail({ sourceId: 'streets', tile: {} });
  map.fail({ sourceId: 'polygons' });
  map.reconnect();
  await settled();
  expect(map.shown).toEqual(['second', 'best']);
  map.fail({ sourceId: 'streets' });
  await settled();
  expect(map.shown).toEqual(['second', 'best', 'second']);
});

test('a style that the map refuses gives way too, in the end to the plain ground', async () => {
  Object.assign(styles, { best: { name: 'best', refused: true, sources: {} }, second: undefined });
  const map = show('best', 'second');
  await settled();
  expect([asked, map.shown]).toEqual([
    ['best', 'second'],
    ['best', 'plain'],
  ]);
});

test('a style of Mapbox shows without the name of its projection, and one built on another gives way', async () => {
  Object.assign(styles, {
    built: {
      name: 'built',
      sources: {},
      layers: [],
      imports: [{ id: 'basemap', url: 'mapbox://styles/mapbox/standard' }],
    },
    drawn: { name: 'drawn', sources: {}, projection: { name: 'globe' }, imports: [] },
  });
  const map = show('built', 'drawn');
  await settled();
  expect(map.shown).toEqual(['drawn']);
  expect(map.styles.at(-1)).not.toHaveProperty('projection');
});
