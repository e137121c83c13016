import { serverRunning } from '#platform/server/running.ts';
import { selection } from '#platform/shared/filters.ts';
import { hasRole, hasRoleAnywhere, type User } from '#platform/shared/users.ts';
import { playersView } from './groups.server.ts';
import { Groups } from './groups.ts';
import { getGroupForHost, getGroupForUser, getUserRoles, updateRequired } from './own-group.ts';

/** The one group to which a game leader's role is bound. */
const ledGroup = (user: User | undefined): string | undefined =>
  hasRole(user, 'gameleader') ? undefined : user?.roles?.find(({ role }) => role === 'gameleader')?.scope;

getUserRoles.serve(async (call, withScope) => {
  const user = await call.user();
  const roles = [...new Set(user?.roles?.map(({ role }) => role))];
  return withScope ? { roles, isScoped: ledGroup(user) !== undefined } : roles;
});

getGroupForUser.serve(async call => {
  const user = await call.user();
  const group = user?.groupId && hasRoleAnywhere(user, 'group') ? await Groups.findOne(user.groupId) : undefined;
  return group ? selection(playersView)(group) : null;
});

getGroupForHost.serve(async call => ledGroup(await call.user()) ?? null);

updateRequired.serve((_call, build) => {
  const { OLDEST_BUILD = 0 } = serverRunning().server.settings.private;
  return typeof build === 'number' && build < OLDEST_BUILD;
});
