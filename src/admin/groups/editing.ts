import { stateKey } from '#platform/client/state.ts';

/** The group that the group form changes; without one it makes a new one. */
export const editGroup = stateKey<string | null>('editGroup', { initial: null });
/** The group form makes many groups at once. */
export const groupCreateBatchMode = stateKey<boolean>('groupCreateBatchMode', { initial: false });
