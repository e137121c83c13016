import type { Coordinates } from '#model/play/tracks.ts';

/** A position as the server gets it. */
export interface PositionReport {
  coords: Coordinates;
}

const details = ['accuracy', 'speed', 'heading', 'altitude', 'altitudeAccuracy'] as const;

/** The position as a plain record: phones give objects of their own, which can't travel. */
export function reportOf(position: Coordinates): PositionReport {
  const coords: Coordinates = { latitude: position.latitude, longitude: position.longitude };
  for (const detail of details) {
    const value = position[detail];
    if (typeof value === 'number') coords[detail] = value;
  }
  return { coords };
}
