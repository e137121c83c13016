import { stateKey } from '#platform/client/state.ts';

// What the screens of the player interface keep beside the keys that it shares with others.

/** The phone's video recorder is open: a sound would end up in the video, or stop it. */
export const recordingVideo = stateKey<boolean>('recordingVideo');

/** The alert that opened something for this team last. */
export const latestAlert = (teamId: string) => stateKey<string>(`latestAlert-${teamId}`, { keep: 'device' });
