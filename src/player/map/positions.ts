import type { Coordinates } from '#model/play/tracks.ts';

/** What the server is told of a position. */
export interface PositionReport {
  coords: Coordinates;
}

const details = ['accuracy', 'speed', 'heading', 'altitude', 'altitudeAccuracy'] as const;

/** Phones give positions as objects of their own, which can't travel. */
export function reportOf(position: Coordinates): PositionReport {
  const coords: Coordinates = { latitude: position.latitude, longitude: position.longitude };
  for (const detail of details) {
    const value = position[detail];
    if (typeof value === 'number') coords[detail] = value;
  }
  return { coords };
}
