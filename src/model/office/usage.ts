import { serverWork } from '#platform/shared/server-work.ts';

/**
 * Notes who pays for a new team: a month's bill, or credits, which the group's owner loses at once. Test groups, and owners
 * who don't play on credits, lose none. Asked again for the same team, it does nothing.
 */
export const addUsageTransaction = serverWork<[groupId: string, teamId: string]>('addUsageTransaction');
