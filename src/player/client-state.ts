import { stateKey } from '#platform/client/state.ts';
import type { PositionReport } from './map/positions.ts';

// State of the player interface alone, beside the keys that it shares with others.

/** The phone's video recorder is open: a sound would end up in the video, or stop it. */
export const recordingVideo = stateKey<boolean>('recordingVideo');

/** The id of the alert that opened something for this team last. */
export const latestAlert = (teamId: string) => stateKey<string>(`latestAlert-${teamId}`, { keep: 'device' });

/** The triggers in whose areas the team's main device was last; nothing when it was in none. */
export const atEventIds = stateKey<readonly string[]>('atEventIds');

/** The triggers in whose areas this phone was at its last position, whatever its player has looked at since. */
export const lastEventIds = stateKey<readonly string[]>('lastEventIds', { keep: 'login', initial: [] });

/** When this phone knew its position last, in milliseconds of its own clock and to some seconds. */
export const lastPositionAt = stateKey<number>('lastPositionAt', { keep: 'login', initial: 0 });

/** The name by which places tell this phone from the others of its team: its page may end on the way, and come back. */
export const visitorName = stateKey<string>('visitorName', { keep: 'login' });

/** The last position that the server has taken from this phone. */
export const lastKnownLocation = stateKey<PositionReport>('lastKnownLocation');

/** This phone can't hand over its videos: its players answer with photos. */
export const noVideo = stateKey<boolean>('noVideo', { keep: 'login' });
