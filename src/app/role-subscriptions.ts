import type { Group } from '#model/places/groups.ts';
import type { Visit } from '#platform/client/router.ts';
import type { Wanted } from '#platform/client/subscriptions.ts';
import { hasRole, hasRoleFor, type User } from '#platform/shared/users.ts';

/** What decides about the data that a page receives for as long as it runs. */
export interface Viewer {
  user: Pick<User, 'username' | 'group' | 'roles'> | undefined;
  page: Pick<Visit, 'name' | 'params'>;
  /** The customer whose data the operator's staff look at. */
  selectedAdminGroup?: string;
  gameTypeFilter?: string;
  groupsLimit: number;
  maxDays: number;
  activeTeam?: string;
  /** A group as far as it has arrived. */
  findGroup(which: string | { groupName: string }): Pick<Group, '_id' | 'game'> | undefined;
}

type Partition = string | null;

const themeOf = (group: Pick<Group, 'game'> | undefined) => group?.game?.genericProperties?.gameTypeTheme ?? null;

function forAdmins({ page, gameTypeFilter }: Viewer, partition: Partition): Wanted[] {
  const locationId = page.name === 'game.rollout.edit' ? (page.params._id ?? null) : null;
  // The booking settings name Locations of every game type.
  const isFiltered = page.name !== 'gametype.api' && gameTypeFilter && gameTypeFilter !== 'all';
  const shownId = page.params._id;
  return [
    ['Icons'],
    ...(shownId ? [['Icons', shownId] as const] : []),
    ['Themes', null, partition],
    ['Users'],
    ['Games', locationId, isFiltered ? gameTypeFilter : null, partition],
    ['GameTypes', partition],
    ['ARItems', partition],
    ['Transactions', partition],
    ['Integrations'],
    ['GameSettings'],
    ['BillingTags', partition],
  ];
}

function forGameLeaders({ page, groupsLimit, maxDays, findGroup }: Viewer, partition: Partition): Wanted[] {
  const groupId = page.params._id ?? null;
  return [
    ['Groups', null, groupId, groupsLimit, maxDays, partition],
    ['Teams', groupId, null, null, null, partition],
    ['OpenReviews', groupId, partition],
    ['Icons', groupId],
    ['Themes', themeOf(groupId ? findGroup(groupId) : undefined)],
    ['Answers', groupId],
    ['Messages', groupId],
    ['Uploads', groupId],
    ['unread-message-count', groupId, true, true],
  ];
}

function forPlayers({ user, activeTeam, findGroup }: Viewer, partition: Partition): Wanted[] {
  const team = activeTeam ?? null;
  const group = user?.username ? findGroup({ groupName: user.username }) : undefined;
  return [
    ['Groups', null, null, null, null, partition],
    ['Teams', team, null, null, null, partition],
    ['TeamsList', partition],
    ['Icons'],
    ['Themes', themeOf(group), partition],
    ['Alerts', team],
    ['unread-message-count', team],
    ['Messages', group?._id ?? null, team, partition],
  ];
}

/** The data sets on which every page of a role relies. Screens that need more subscribe to it themselves. */
export function wantedSubscriptions(viewer: Viewer): Wanted[] {
  const { user, page, selectedAdminGroup } = viewer;
  const partition = selectedAdminGroup || user?.group || null;
  const leads = hasRoleFor(user, 'gameleader', page.params._id);
  const isOnConsole = page.name.startsWith('gameleader');
  if (hasRole(user, 'admin', 'root') && !(leads && isOnConsole)) return forAdmins(viewer, partition);
  if (leads) return forGameLeaders(viewer, partition);
  if (hasRole(user, 'group')) return forPlayers(viewer, partition);
  return [['Themes', null, partition]];
}
