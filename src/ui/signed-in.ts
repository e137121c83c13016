import type { getGroupForUser as groupForUser, getUserRoles as userRoles } from '#model/places/own-group.ts';
import { remote } from '#platform/client/remote.ts';

// Operations that tell of the signed-in person.

const askRoles = remote<typeof userRoles>('getUserRoles');

/** The roles, and whether one of them is bound to a single group or customer. */
export async function getUserRoles(): Promise<{ roles: readonly string[]; isScoped: boolean }> {
  const answer = await askRoles(true);
  return Array.isArray(answer) ? { roles: answer, isScoped: false } : answer;
}

/** The group that plays with this login. */
export const getGroupForUser = remote<typeof groupForUser>('getGroupForUser');
