import { difference, type Feature, findFeatures, repeatableNumbers } from './features.ts';
import type { Grey } from './grey.ts';
import { agreeOn, fitHomography, type Homography, isSeenWell, missBy, type Pair, type Point } from './homography.ts';
import type { ImageTarget } from './target.ts';

/** A feature of the target: its place where the picture's width is 1, and the size at which it looks like this. */
interface KnownFeature extends Omit<Feature, 'isBright'> {
  width: number;
}

/** The features of a target, ready to be compared. */
export interface KnownFeatures {
  bright: KnownFeature[];
  dark: KnownFeature[];
}

export function knownFeatures({ matchingData }: ImageTarget): KnownFeatures {
  const known = (points: 'maximaPoints' | 'minimaPoints') =>
    matchingData.flatMap(({ width, [points]: found }) =>
      found.map(({ x, y, angle, bits }) => ({
        x: (x + 0.5) / width,
        y: (y + 0.5) / width,
        angle,
        width,
        // The bits are copied, since those of a file may begin anywhere.
        bits: new Uint32Array(Uint8Array.from(bits).buffer),
      })),
    );
  return { bright: known('maximaPoints'), dark: known('minimaPoints') };
}

interface Match extends Pair {
  /** Pixels of the frame for the picture's width, and how the picture is turned, as this match alone has it. */
  width: number;
  turn: number;
}

const mostFrameFeatures = 500;
const mostDifference = 72;
/** How much worse the next best feature of another place has to be. */
const clearness = 0.88;
const leastMatches = 8;

function matchOf(feature: Feature, known: readonly KnownFeature[]): Match | undefined {
  let best: KnownFeature | undefined;
  let least = mostDifference + 1;
  const differences = known.map(candidate => {
    const found = difference(feature.bits, candidate.bits);
    if (found < least) [least, best] = [found, candidate];
    return found;
  });
  if (!best) return undefined;
  const { x, y, width, angle } = best;
  // Features of the same place stand there in several sizes.
  const isRival = (place: KnownFeature, i: number) =>
    (differences[i] ?? 0) * clearness < least && Math.hypot(place.x - x, place.y - y) * width > 8;
  if (known.some(isRival)) return undefined;
  return { from: { x, y }, to: { x: feature.x, y: feature.y }, width, turn: feature.angle - angle };
}

const angleBetween = (a: number, b: number) => Math.abs(Math.atan2(Math.sin(a - b), Math.cos(a - b)));

/** The largest group of matches that agree on the picture's place, size and turn. */
function largestGroup(matches: readonly Match[]): Match[] {
  let largest: Match[] = [];
  for (const one of matches) {
    const [cos, sin] = [Math.cos(one.turn) * one.width, Math.sin(one.turn) * one.width];
    const group = matches.filter(({ from, to, width, turn }) => {
      const ratio = width / one.width;
      if (ratio < 0.5 || ratio > 2 || angleBetween(turn, one.turn) > 0.6) return false;
      const [x, y] = [from.x - one.from.x, from.y - one.from.y];
      const miss = Math.hypot(one.to.x + x * cos - y * sin - to.x, one.to.y + x * sin + y * cos - to.y);
      return miss < 8 + 0.35 * Math.hypot(x, y) * one.width;
    });
    if (group.length > largest.length) largest = group;
  }
  return largest;
}

const tries = 150;
const pixelsOff = 4;

/** The homography with which most matches agree, by trying four at a time. */
function bestHomography(matches: readonly Match[]): Homography | undefined {
  const next = repeatableNumbers(matches.length);
  let best: Homography | undefined;
  let most = 0;
  for (let i = 0; i < tries; i++) {
    const chosen = new Set<Match>();
    while (chosen.size < 4) {
      const match = matches[Math.floor(next() * matches.length)];
      if (match) chosen.add(match);
    }
    const homography = fitHomography([...chosen]);
    if (!homography) continue;
    const agreeing = matches.filter(match => missBy(homography, match) < pixelsOff).length;
    if (agreeing > most) [most, best] = [agreeing, homography];
  }
  return best;
}

/** Looks for a picture anywhere in the frame. Its width is 1 where it comes from. */
export function findTarget(known: KnownFeatures, height: number, frame: Grey): Homography | undefined {
  const matches = findFeatures(frame, mostFrameFeatures).flatMap(
    feature => matchOf(feature, feature.isBright ? known.bright : known.dark) ?? [],
  );
  const group = largestGroup(matches);
  if (group.length < leastMatches) return undefined;
  const start = bestHomography(group);
  const agreed = start && agreeOn(matches, { start, tolerance: pixelsOff });
  if (!agreed || differentPlaces(agreed.agreeing) < leastMatches) return undefined;
  return isSeenWell(agreed.homography, height) ? agreed.homography : undefined;
}

/** The number of different places: a spot that matches in several sizes counts once. */
const differentPlaces = (pairs: readonly Pair[]): number =>
  new Set(pairs.map(({ to }: { to: Point }) => `${Math.round(to.x / 4)} ${Math.round(to.y / 4)}`)).size;
