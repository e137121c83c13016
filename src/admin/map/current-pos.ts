import type { Position } from '#core/geometry.ts';
import { stateKey } from '#platform/client/state.ts';

/** What the place search knows beside the position; a Location made there keeps it. */
export interface TargetPosition extends Position {
  /** West, south, east, north. */
  bbox?: [number, number, number, number];
  zoom?: number;
}

/** The target position of the back office's map: setting it moves the map there. */
export const currentPos = stateKey<TargetPosition>('currentPos');
