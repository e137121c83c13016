import type { MapLibreMap, MapOptions } from 'maplibre-gl';

export type MapStyle = Extract<MapOptions['style'], object>;

const looks = {
  light: { ground: '#edf1ea', fine: 'rgba(52, 88, 76, 0.07)', strong: 'rgba(52, 88, 76, 0.16)' },
  dark: { ground: '#22302c', fine: 'rgba(214, 235, 226, 0.06)', strong: 'rgba(214, 235, 226, 0.14)' },
};
type Look = keyof typeof looks;

/** The colour under a map until it has been drawn. */
export const groundColour = (look: Look): string => looks[look].ground;

const nameOf = (look: Look) => `squares-${look}`;

/** A ground that needs no network: squared paper, which shows how the map moves, turns and grows. */
export const plainStyle = (look: Look): MapStyle => ({
  version: 8,
  sources: {},
  layers: [
    { id: 'ground', type: 'background', paint: { 'background-color': looks[look].ground } },
    { id: nameOf(look), type: 'background', paint: { 'background-pattern': nameOf(look) } },
  ],
});

/** Lets a map draw the squares of the plain ground. */
export function provideSquares(map: MapLibreMap): void {
  map.on('style.load', () => {
    for (const look of Object.keys(looks) as Look[]) {
      const name = nameOf(look);
      if (map.getLayer(name) && !map.hasImage(name)) map.addImage(name, squares(look), { pixelRatio: 2 });
    }
  });
}

function squares(look: Look): ImageData {
  const [size, parts, line] = [256, 4, 2];
  const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size });
  const context = canvas.getContext('2d');
  if (!context) return new ImageData(size, size);
  for (let i = 0; i < parts; i++) {
    context.fillStyle = i ? looks[look].fine : looks[look].strong;
    context.fillRect((i * size) / parts, 0, line, size);
    context.fillRect(0, (i * size) / parts, size, line);
  }
  return context.getImageData(0, 0, size, size);
}
