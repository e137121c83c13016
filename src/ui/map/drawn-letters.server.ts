import { readFileSync } from 'node:fs';
import { create, type Font } from 'fontkit';
import { PbfWriter } from 'pbf';

const file = 'node_modules/@expo-google-fonts/inter/400Regular/Inter_400Regular.ttf';
const size = 24;
/** Pixels around each letter. */
const border = 3;
/** Pixels from the edge of a letter to the end of its field of distances. */
const reach = 8;

type Point = readonly [x: number, y: number];

/** The outline of a letter in pixels, its curves as short lines. */
function edgesOf(commands: { command: string; args: number[] }[], scale: number): [Point, Point][] {
  const edges: [Point, Point][] = [];
  let [start, last]: [Point, Point] = [
    [0, 0],
    [0, 0],
  ];
  const to = (next: Point) => {
    edges.push([last, next]);
    last = next;
  };
  for (const { command, args } of commands) {
    const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = args.map(value => value * scale);
    if (command === 'moveTo') start = last = [x1, y1];
    else if (command === 'lineTo') to([x1, y1]);
    else if (command === 'closePath') to(start);
    else {
      const [x0, y0] = last;
      for (const t of [0.25, 0.5, 0.75, 1]) {
        const along = (a: number, b: number, c: number) => (1 - t) ** 2 * a + 2 * t * (1 - t) * b + t * t * c;
        to([along(x0, x1, x2), along(y0, y1, y2)]);
      }
    }
  }
  return edges;
}

/** How far a point is from the edge of a letter; less than nothing within it. */
function distance(edges: readonly [Point, Point][], x: number, y: number): number {
  let nearest = reach;
  let turns = 0;
  for (const [[x0, y0], [x1, y1]] of edges) {
    const [dx, dy] = [x1 - x0, y1 - y0];
    const along = Math.max(0, Math.min(1, ((x - x0) * dx + (y - y0) * dy) / (dx * dx + dy * dy || 1)));
    nearest = Math.min(nearest, Math.hypot(x0 + along * dx - x, y0 + along * dy - y));
    if (y0 <= y !== y1 <= y && x < x0 + ((y - y0) / dy) * dx) turns += Math.sign(dy);
  }
  return turns ? -nearest : nearest;
}

/** The letters of a range such as "0-255" as maps want them: fields of distances to their edges. */
export function drawLetters(range: string): Buffer {
  const [from = 0, to = 0] = range.split('-').map(Number);
  const font = create(readFileSync(file)) as Font;
  const scale = size / font.unitsPerEm;
  const pbf = new PbfWriter();
  const writeLetter = (code: number, into: PbfWriter) => {
    const { path, advanceWidth } = font.glyphForCodePoint(code);
    const edges = edgesOf(path.commands, scale);
    const [left, top] = [Math.floor(path.bbox.minX * scale), Math.ceil(path.bbox.maxY * scale)];
    const width = edges.length && Math.ceil(path.bbox.maxX * scale) - left;
    const height = edges.length && top - Math.floor(path.bbox.minY * scale);
    const columns = width + 2 * border;
    const field = Uint8Array.from({ length: edges.length && columns * (height + 2 * border) }, (_, i) => {
      const [x, y] = [left - border + (i % columns) + 0.5, top + border - Math.floor(i / columns) - 0.5];
      return Math.max(0, Math.min(255, 255 * (0.75 - distance(edges, x, y) / reach)));
    });
    into.writeVarintField(1, code);
    if (edges.length) into.writeBytesField(2, field);
    into.writeVarintField(3, width);
    into.writeVarintField(4, height);
    into.writeSVarintField(5, edges.length && left);
    into.writeSVarintField(6, edges.length && top - size);
    into.writeVarintField(7, Math.round(advanceWidth * scale));
  };
  pbf.writeMessage(
    1,
    (_, stack) => {
      stack.writeStringField(1, 'Noto Sans Regular');
      stack.writeStringField(2, range);
      for (let code = from; code <= to; code++)
        if (font.hasGlyphForCodePoint(code)) stack.writeMessage(3, writeLetter, code);
    },
    undefined,
  );
  return Buffer.from(pbf.finish());
}
