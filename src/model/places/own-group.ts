import { anyNumber, flag, orNothing } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import type { Group } from './groups.ts';

/** Where people who have just signed in belong. */

/** With the flag also whether the caller leads one group alone. */
export const getUserRoles = serverOperation(
  'getUserRoles',
  [orNothing(flag)],
  answers<string[] | { roles: string[]; isScoped: boolean }>(),
);

/** The group that plays with the caller's login, as its players see it. */
export const getGroupForUser = serverOperation('getGroupForUser', [], answers<Group | null>());

/** The id of the one group that the caller leads. */
export const getGroupForHost = serverOperation('getGroupForHost', [], answers<string | null>());

/** Whether a phone app of this build is too old to be used. */
export const updateRequired = serverOperation('updateRequired', [orNothing(anyNumber)], answers<boolean>());
