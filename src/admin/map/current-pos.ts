import { stateKey } from '#platform/client/state.ts';

/** A Location made there keeps what the place search knew beside the position. */
export type TargetPosition = {
  lat: number;
  lng: number;
  /** West, south, east, north. */
  bbox?: [number, number, number, number];
  zoom?: number;
};

/** The target position of the back office's map: setting it moves the map there. */
export const currentPos = stateKey<TargetPosition>('currentPos');

/** The target on the page of the Location that was open last, as it was left. */
export const leftTarget = stateKey<{ locationId: string; target?: TargetPosition }>('leftTarget');
