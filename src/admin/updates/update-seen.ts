import { stateKey } from '#platform/client/state.ts';

/** The build whose release notes were read. */
export const updateSeen = stateKey<number>('updateSeen', { keep: 'login' });

/** Servers without a build number count as the first build. */
export const hasUnseenNotes = (seen: unknown, build = 1): boolean => !(Number(seen) && Number(seen) >= build);
