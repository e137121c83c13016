import { pointInPolygon } from '../geometry.ts';
import { type Edge, edgesOf, hasPointInPolygon, type Ring, segmentsIntersect } from './plane.ts';

/** How a tile lies: a boundary crosses it; it lies wholly inside the outline; or wholly inside a hole. */
type TileClass = 'x' | 'i' | 'o';
type Tiles = Record<number, TileClass>;

const version = '0.0.1';
const defaultGranularity = 20;

const savedInShort = ['version', 'vertices', 'holes', 'granularity'] as const;
const grid = [
  'minX',
  'maxX',
  'minY',
  'maxY',
  'tileWidth',
  'tileHeight',
  'minTileX',
  'maxTileX',
  'minTileY',
  'maxTileY',
] as const;

/** A geofence as plain data. Without its tiles it is shorter, and dearer to load. */
export type SavedGeofence = Partial<Pick<Geofence, (typeof savedInShort | typeof grid)[number] | 'tiles'>>;

const project = (value: number, size: number) => Math.floor(value / size);

function closed(ring: Ring): Ring {
  const [first, last] = [ring[0], ring.at(-1)];
  return first && last && (first[0] !== last[0] || first[1] !== last[1]) ? [...ring, first] : ring;
}

/**
 * Whether an edge reaches into a strip of the plane, along x (0) or y (1): this spares most tiles the dear tests. An
 * edge that runs straight across the strips counts in all of them, as it does for `segmentsIntersect`.
 */
function reaches([from, to]: Edge, axis: 0 | 1, low: number, high: number): boolean {
  const other = axis ? 0 : 1;
  if (from[other] === to[other]) return true;
  return (from[axis] >= low || to[axis] >= low) && (from[axis] <= high || to[axis] <= high);
}

const isRing = (vertices: Ring | readonly Ring[]): vertices is Ring => !Array.isArray(vertices[0]?.[0]);

/**
 * An area of the plane, with or without holes, that tells at once whether a point lies in it: a grid of tiles, made
 * once, leaves the exact test to points near the boundary.
 */
export class Geofence {
  readonly version: string = version;
  readonly vertices: Ring;
  readonly holes?: readonly Ring[];
  /** Tiles on each side of the grid. */
  readonly granularity: number;
  #tiles?: Tiles;

  minX = 0;
  maxX = 0;
  minY = 0;
  maxY = 0;
  tileWidth = 0;
  tileHeight = 0;
  minTileX = 0;
  maxTileX = 0;
  minTileY = 0;
  maxTileY = 0;

  /** Takes one ring, or the outline followed by its holes. With given `tiles` the rest of the grid has to be given too. */
  constructor(vertices: Ring | readonly Ring[], granularity?: number, tiles?: Tiles) {
    if (!Array.isArray(vertices)) throw new Error('Vertices must be an array');
    if (!Array.isArray(vertices[0])) throw new Error('Vertices must contain at least one point');
    const [outline = [], ...holes] = (isRing(vertices) ? [vertices] : vertices).map(closed);
    this.vertices = outline;
    if (holes.length) this.holes = holes;
    this.granularity = Math.floor(granularity ?? 0) || defaultGranularity;
    this.#tiles = tiles;
    if (!tiles) this.#layGrid();
  }

  /** The tiles are laid when they are first needed: a game has hundreds of areas, and most are never walked near. */
  get tiles(): Tiles {
    if (!this.#tiles) this.setInclusionTiles();
    return this.#tiles ?? {};
  }

  inside(point: Readonly<[x: number, y: number]>): boolean {
    const [x, y] = point;
    if (x < this.minX || x > this.maxX || y < this.minY || y > this.maxY) return false;
    const tile = this.tiles[this.#tileKey(project(x, this.tileWidth), project(y, this.tileHeight))];
    if (tile !== 'x') return tile === 'i';
    return pointInPolygon(point, this.vertices) && !this.holes?.some(hole => pointInPolygon(point, hole));
  }

  /** Lays the grid over the outline and classifies its tiles. */
  setInclusionTiles(): void {
    this.#layGrid();
    this.#tiles = {};
    this.setExclusionTiles(this.vertices, true);
    for (const hole of this.holes ?? []) this.setExclusionTiles(hole, false);
  }

  #layGrid(): void {
    const xs = this.vertices.map(([x]) => x);
    const ys = this.vertices.map(([, y]) => y);
    this.minX = Math.min(...xs);
    this.maxX = Math.max(...xs);
    this.minY = Math.min(...ys);
    this.maxY = Math.max(...ys);
    this.tileWidth = (this.maxX - this.minX) / this.granularity;
    this.tileHeight = (this.maxY - this.minY) / this.granularity;
    this.minTileX = project(this.minX, this.tileWidth);
    this.maxTileX = project(this.maxX, this.tileWidth);
    this.minTileY = project(this.minY, this.tileHeight);
    this.maxTileY = project(this.maxY, this.tileHeight);
  }

  /** Classifies every tile against one ring: those wholly outside it stay as they are. */
  setExclusionTiles(ring: Ring, inclusive: boolean): void {
    const boundary = edgesOf(ring);
    for (let column = this.minTileX; column <= this.maxTileX; column++) {
      const [left, right] = [column * this.tileWidth, (column + 1) * this.tileWidth];
      const inColumn = boundary.filter(edge => reaches(edge, 0, left, right));
      for (let row = this.minTileY; row <= this.maxTileY; row++) {
        const [bottom, top] = [row * this.tileHeight, (row + 1) * this.tileHeight];
        const square: Ring = [
          [left, bottom],
          [right, bottom],
          [right, top],
          [left, top],
          [left, bottom],
        ];
        const near = inColumn.filter(edge => reaches(edge, 1, bottom, top));
        const isCrossed =
          near.length > 0 &&
          (edgesOf(square).some(side => near.some(edge => segmentsIntersect(side, edge))) ||
            hasPointInPolygon(ring, square));
        const key = this.#tileKey(column, row);
        if (isCrossed) this.tiles[key] = 'x';
        else if (hasPointInPolygon(square, ring)) this.tiles[key] = inclusive ? 'i' : 'o';
      }
    }
  }

  save(full = true): SavedGeofence {
    const fields = full ? [...savedInShort, ...grid, 'tiles' as const] : savedInShort;
    return Object.fromEntries(fields.flatMap(field => (this[field] === undefined ? [] : [[field, this[field]]])));
  }

  static load(saved: SavedGeofence): Geofence {
    const { version: savedVersion, vertices, granularity, tiles, ...holesAndGrid } = saved;
    if (vertices && tiles && savedVersion === version) {
      return Object.assign(new Geofence(vertices, granularity, tiles), holesAndGrid);
    }
    if (vertices && granularity) return new Geofence([vertices, ...(saved.holes ?? [])], granularity);
    throw new Error(`Serialized Geofence at version ${savedVersion} wildly different from current version ${version}`);
  }

  #tileKey(column: number, row: number): number {
    return (row - this.minTileY) * (this.maxTileX - this.minTileX + 1) + (column - this.minTileX);
  }
}
