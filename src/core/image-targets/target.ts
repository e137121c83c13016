/** A picture that phones recognise, prepared for them. Places are in pixels of their level. */
export interface ImageTarget {
  /** The picture's own size. */
  targetImage: { width: number; height: number };
  /** The picture in the sizes at which it is followed; of the first one the shorter side is 256 pixels long. */
  trackingData: TrackingLevel[];
  /** The picture in the sizes at which it is looked for, the largest first. */
  matchingData: MatchingLevel[];
}

export interface TrackingLevel {
  width: number;
  height: number;
  points: TrackingPoint[];
}

/** A spot of which the picture has no second nearby. */
export interface TrackingPoint {
  x: number;
  y: number;
  /** The surroundings of the spot, one byte a pixel. */
  patch: Uint8Array;
}

export const patchRadius = 5;
export const patchSide = 2 * patchRadius + 1;

export interface MatchingLevel {
  width: number;
  height: number;
  /** Spots that are brighter than their surroundings. */
  maximaPoints: MatchingPoint[];
  /** Spots that are darker than their surroundings. */
  minimaPoints: MatchingPoint[];
}

export interface MatchingPoint {
  x: number;
  y: number;
  angle: number;
  bits: Uint8Array;
}
