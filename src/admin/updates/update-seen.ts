import { stateKey } from '#platform/client/state.ts';

/** The build whose release notes were read. */
export const updateSeen = stateKey<number>('updateSeen', { keep: 'login' });
