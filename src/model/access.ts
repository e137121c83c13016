import { refused, type Told } from '#core/i18n/refusals.ts';
import { Failure } from '#platform/shared/failures.ts';
import { matches } from '#platform/shared/filters.ts';
import type { Call } from '#platform/shared/operation.ts';
import { hasRole, hasRoleAnywhere, type User } from '#platform/shared/users.ts';
import { type PartitionedDocument, TrovelRoot } from './partitions.ts';
import { lockGroup } from './places/group-lock.ts';
import type { Group } from './places/groups.ts';
import { Groups } from './places/groups.ts';
import { isOwnPhone } from './play/team-logins.ts';
import { type Team, Teams } from './play/teams.ts';

/** Who may reach what, for every operation, publication and download. */
export type Role = 'root' | 'admin' | 'gameleader' | 'group' | 'api';

type Person = User | null | undefined;
type GroupIdentity = Pick<Group, '_id' | '_groupId'> & Partial<Pick<Group, 'user'>>;

/** Whether the document belongs to the user's customer: the staff see those of all. */
function inOwnPartition(user: Person, document: Pick<PartitionedDocument, '_groupId'>): boolean {
  const own = visibleRecords(user);
  return hasRole(user, 'root') || (!!own && matches(document, own));
}

const coverage: Record<Role, (user: NonNullable<Person>, group: GroupIdentity) => boolean> = {
  root: user => hasRole(user, 'root'),
  admin: (user, group) => hasRole(user, 'admin') && inOwnPartition(user, group),
  gameleader: (user, group) =>
    (user.roles ?? []).some(
      ({ role, scope }) => role === 'gameleader' && (scope === undefined || scope === group._id),
    ) && inOwnPartition(user, group),
  group: (user, group) => hasRole(user, 'group') && user.groupId === group._id,
  // The operator's programs make groups for all customers.
  api: (user, group) => hasRole(user, 'api') && group.user === user._id,
};

/** Whether one of these roles of the user reaches the group: players their own, game leaders those that the role covers, programs those that they made. */
export const reaches = (user: Person, group: GroupIdentity | undefined, ...roles: Role[]): boolean =>
  !!user && !!group && roles.some(role => coverage[role](user, group));

/** Refuses with the operation's own words; with a text where honest people may read it. */
export function refuseUnless(allowed: boolean, code: number, why: string | Told): asserts allowed {
  if (!allowed) throw refused(code, why);
}

/** The caller, who has to hold one of the roles for the whole system. */
export async function requireRole(call: Call, roles: readonly Role[], code: number, reason: string): Promise<User> {
  const user = await call.user();
  if (!user || !hasRole(user, ...roles)) throw new Failure(code, reason);
  return user;
}

/** The group, when one of the caller's roles reaches it; to others it doesn't exist any more than a wrong id does. */
export async function requireGroup(
  call: Call,
  groupId: string,
  roles: readonly Role[],
  code: number,
  reason: string,
): Promise<Group> {
  const [user, group] = [await call.user(), await Groups.findOne(groupId)];
  if (!group || !reaches(user, group, ...roles)) throw new Failure(code, reason);
  return group;
}

/** The team, when it belongs to the group. */
export async function teamOfGroup(groupId: string, teamId: string): Promise<Team | undefined> {
  const team = await Teams.findOne(teamId);
  return team?.groupId === groupId ? team : undefined;
}

/** Whether the caller may act for the team: all players of a group share its account, and each acts for the own team. */
export async function actsFor(call: Call, group: GroupIdentity, team: Team): Promise<boolean> {
  const user = await call.user();
  const isPlayer = reaches(user, group, 'group') && !reaches(user, group, 'gameleader');
  return !isPlayer || (await isOwnPhone(team, call.server)) !== false;
}

/** The team, when one of the caller's roles reaches its group, and of players when it is their own. */
export async function requireTeam(
  call: Call,
  teamId: string,
  roles: readonly Role[],
  code: number,
  reason: string,
): Promise<Team> {
  const team = await Teams.findOne(teamId);
  if (!team) throw new Failure(code, reason);
  const group = await requireGroup(call, team.groupId, roles, code, reason);
  refuseUnless(await actsFor(call, group, team), code, reason);
  return team;
}

/** Like `requireTeam`, for calls that may come after the team was removed: then it gives nothing and refuses nobody. */
export async function reachTeam(
  call: Call,
  teamId: string,
  roles: readonly Role[],
  code: number,
  reason: string,
): Promise<Team | undefined> {
  if (await Teams.findOne(teamId)) return requireTeam(call, teamId, roles, code, reason);
  const user = await call.user();
  refuseUnless(
    roles.some(role => hasRoleAnywhere(user, role)),
    code,
    reason,
  );
  return undefined;
}

/**
 * Like `requireTeam`, for callers that change the team: they get it under its group's lock, and nobody else changes it.
 */
export async function holdTeam(...[call, teamId, ...rest]: Parameters<typeof reachTeam>): Promise<Team | undefined> {
  const team = await reachTeam(call, teamId, ...rest);
  if (!team) return undefined;
  await lockGroup(team.groupId);
  return Teams.findOne(teamId);
}

/**
 * The partition that a reader sees: the staff any that they name, all others their own whatever they name. Without a
 * partition there is nothing to see.
 */
export function visiblePartition(user: Person, named?: string | null): string | undefined {
  if (hasRole(user, 'root')) return named || user?.group || TrovelRoot;
  return named && named !== user?.group ? undefined : user?.group;
}

/**
 * The records that a reader sees, as a filter; nothing when there are none. The operator's partition holds those of all
 * customers: without the role of the staff an account in it sees those alone that were made there.
 */
export function visibleRecords(user: Person, named?: string | null): VisibleRecords | undefined {
  const partition = visiblePartition(user, named);
  if (!partition) return undefined;
  return { _groupId: partition === TrovelRoot && !hasRole(user, 'root') ? { first: partition } : { has: partition } };
}

export type VisibleRecords = { _groupId: { has: string } | { first: string } };

/** The record without the fields that a client may never set. */
export const withoutProtected = <T extends object>(
  record: T,
): Omit<T, '_id' | '_groupId' | 'user' | 'createdAt' | 'roles'> => {
  const { _id, _groupId, user, createdAt, roles, ...rest } = record as Record<string, unknown>;
  return rest as Omit<T, '_id' | '_groupId' | 'user' | 'createdAt' | 'roles'>;
};
