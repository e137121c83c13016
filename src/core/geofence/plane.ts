import { type Pair, pointInPolygon } from '../geometry.ts';

/** Points whose last one equals the first. */
export type Ring = readonly Readonly<Pair>[];
export type Edge = readonly [from: Readonly<Pair>, to: Readonly<Pair>];

export const edgesOf = (ring: Ring): Edge[] =>
  ring.flatMap((to, i) => {
    const from = ring[i - 1];
    return from ? [[from, to] as const] : [];
  });

const crossProduct = ([x1, y1]: Readonly<Pair>, [x2, y2]: Readonly<Pair>) => x1 * y2 - y1 * x2;
const difference = ([x1, y1]: Readonly<Pair>, [x2, y2]: Readonly<Pair>): Pair => [x1 - x2, y1 - y2];

/** Whether two segments meet. Touching ends count, and so do segments on one line, wherever they lie on it. */
export function segmentsIntersect([p, pEnd]: Edge, [q, qEnd]: Edge): boolean {
  const r = difference(pEnd, p);
  const s = difference(qEnd, q);
  const apart = difference(q, p);
  const turn = crossProduct(r, s);
  if (turn === 0) return crossProduct(apart, r) === 0;
  const t = crossProduct(apart, s) / turn;
  const u = crossProduct(apart, r) / turn;
  return t >= 0 && t <= 1 && u >= 0 && u <= 1;
}

/** Whether a point of one ring lies in another. The ring's closing point is its first again. */
export const hasPointInPolygon = (source: Ring, target: Ring): boolean =>
  source.some((point, i) => i < source.length - 1 && pointInPolygon(point, target));
