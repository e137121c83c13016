import type { LatLng } from '#model/content/triggers.ts';
import { stateKey } from '#platform/client/state.ts';

/** The target position of the back office's map: setting it moves the map there. */
export const currentPos = stateKey<LatLng>('currentPos');
