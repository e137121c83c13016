import { lockOnServer } from '#platform/shared/server-step.ts';

export const lockOfGroup = (groupId: string): string => `group ${groupId}`;

/** Whatever changes a group or its teams holds this first, and reads them afterwards. */
export const lockGroup = async (groupId: string): Promise<void> => {
  await lockOnServer(lockOfGroup(groupId));
};
