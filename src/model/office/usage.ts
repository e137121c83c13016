import { serverStep } from '#platform/shared/server-step.ts';

/**
 * Counts a new team in what its group used, and charges the group's owner for it. Nothing happens to test groups, nor to
 * owners who don't play on credits. Asked again for the same team, it counts nothing.
 */
export const addUsageTransaction = serverStep<[groupId: string, teamId: string]>('addUsageTransaction');
