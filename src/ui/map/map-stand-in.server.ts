import { readFileSync } from 'node:fs';
import { GeoJSONVT } from '@maplibre/geojson-vt';
import { fromGeojsonVt } from '@maplibre/vt-pbf';
import Fastify from 'fastify';
import type { Feature } from 'geojson';
import type { Position } from '#core/geometry.ts';
import { drawLetters } from './drawn-letters.server.ts';

const blocks = 20;
/** Degrees from one street to the next. */
const block = 0.0012;

/** A town of streets in a square, with a canal through its middle and a fountain at some corners. */
function townAround({ lat, lng }: Position): Record<'water' | 'streets' | 'places', Feature[]> {
  const at = (x: number, y: number) => [lng + x * block * 1.6, lat + y * block];
  const line = (name: string, ...coordinates: number[][]): Feature => ({
    type: 'Feature',
    properties: { name },
    geometry: { type: 'LineString', coordinates },
  });
  const numbers = Array.from({ length: 2 * blocks + 1 }, (_, i) => i - blocks);
  const canal = [at(-blocks, 0.3), at(blocks, 0.3), at(blocks, 0.6), at(-blocks, 0.6), at(-blocks, 0.3)];
  return {
    water: [{ type: 'Feature', properties: {}, geometry: { type: 'Polygon', coordinates: [canal] } }],
    streets: numbers.flatMap(i => [
      line(`Street ${i + blocks + 1}`, at(i, -blocks), at(i, blocks)),
      line(`Avenue ${i + blocks + 1}`, at(-blocks, i), at(blocks, i)),
    ]),
    places: numbers.map(i => ({
      type: 'Feature',
      properties: { name: 'Fountain' },
      geometry: { type: 'Point', coordinates: at(i, (i * 7) % 5) },
    })),
  };
}

const styles = {
  liberty: { ground: '#f8f4f0', street: '#ffffff', edge: '#cfc6b8', text: '#5c5346' },
  positron: { ground: '#f2f3f0', street: '#ffffff', edge: '#dcdcdc', text: '#7a7a7a' },
  dark: { ground: '#0c0c0c', street: '#2f2f2f', edge: '#1a1a1a', text: '#a0a0a0' },
};

function styleAt(url: string, { ground, street, edge, text }: (typeof styles)['liberty']) {
  const source = 'town';
  const words = { 'text-field': ['get', 'name'], 'text-font': ['Noto Sans Regular'], 'text-size': 12 };
  const streets = { source, 'source-layer': 'streets', type: 'line' };
  return {
    version: 8,
    sprite: `${url}/sprites/town`,
    glyphs: `${url}/fonts/{fontstack}/{range}.pbf`,
    sources: { [source]: { type: 'vector', url: `${url}/town` } },
    layers: [
      { id: 'ground', type: 'background', paint: { 'background-color': ground } },
      { id: 'water', type: 'fill', source, 'source-layer': 'water', paint: { 'fill-color': '#9ec7e8' } },
      { id: 'edges', ...streets, paint: { 'line-color': edge, 'line-width': 11 } },
      { id: 'streets', ...streets, paint: { 'line-color': street, 'line-width': 9 } },
      {
        id: 'names',
        type: 'symbol',
        source,
        'source-layer': 'streets',
        layout: { ...words, 'symbol-placement': 'line' },
        paint: { 'text-color': text, 'text-halo-color': ground, 'text-halo-width': 1 },
      },
      {
        id: 'places',
        type: 'symbol',
        source,
        'source-layer': 'places',
        layout: { ...words, 'icon-image': 'fountain', 'text-offset': [0, 1.4] },
        paint: { 'text-color': text },
      },
    ],
  };
}

/** A small service of open map data for tests and developers: styles, signs, letters and tiles of an invented town. */
export async function startMapService(middle: Position, port = 0) {
  const tiles = Object.entries(townAround(middle)).map(
    ([layer, features]) => [layer, new GeoJSONVT({ type: 'FeatureCollection', features }, { maxZoom: 14 })] as const,
  );
  const asked = new Set<string>();
  const http = Fastify({ forceCloseConnections: true });
  http.addHook('onRequest', async (request, reply) => {
    asked.add(request.url.split('/')[1] ?? '');
    reply.header('access-control-allow-origin', '*');
  });
  http.get<{ Params: { name: keyof typeof styles } }>('/styles/:name', async ({ params }) =>
    styleAt(url, styles[params.name]),
  );
  http.get('/town', async () => ({
    tilejson: '3.0.0',
    tiles: [`${url}/tiles/{z}/{x}/{y}.pbf`],
    maxzoom: 14,
    attribution:
      '<a href="https://openfreemap.org">OpenFreeMap</a> <a href="https://www.openmaptiles.org/">© OpenMapTiles</a> Data from <a href="https://www.openstreetmap.org/copyright">OpenStreetMap</a>',
  }));
  http.get<{ Params: { z: string; x: string; y: string } }>('/tiles/:z/:x/:y.pbf', async ({ params }, reply) => {
    const found = tiles.map(([layer, index]) => [layer, index.getTile(params.z, params.x, params.y)]);
    const layers = Object.fromEntries(found.filter(([, tile]) => tile));
    return reply.type('application/x-protobuf').send(Buffer.from(fromGeojsonVt(layers, { version: 2, extent: 4096 })));
  });
  http.get<{ Params: { range: string } }>('/fonts/:stack/:range.pbf', async ({ params }, reply) =>
    reply.type('application/x-protobuf').send(drawLetters(params.range)),
  );
  http.get<{ Params: { file: string } }>('/sprites/:file', async ({ params }, reply) =>
    params.file.endsWith('.json')
      ? { fountain: { x: 0, y: 0, width: 66, height: 66, pixelRatio: 3 } }
      : reply.type('image/png').send(readFileSync('public/images/position.png')),
  );
  const url = await http.listen({ port, host: '127.0.0.1' });
  return { settings: { OPEN_MAPS_URL: `${url}/styles` }, asked, close: () => http.close() };
}
