import { lockOnServer } from '#platform/shared/server-work.ts';

export const lockOfGroup = (groupId: string): string => `group ${groupId}`;

/** Holds a group until the transaction ends: whoever changes it or its teams does this first, and then reads them. */
export const lockGroup = async (groupId: string): Promise<void> => {
  await lockOnServer(lockOfGroup(groupId));
};
