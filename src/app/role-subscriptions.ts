/*
 * Turns the facts about a viewer into the list of data sets to subscribe to. wantedSubscriptions
 * settles the partition and the role, then hands both on to the builder for admins, game leaders
 * or players. Nothing is kept between calls: when a group arrives, findGroup gives another answer
 * and the next call names its theme.
 */
import type { Group } from '#model/places/groups.ts';
import { published } from '#model/published.ts';
import type { Visit } from '#platform/client/router.ts';
import type { Wanted } from '#platform/shared/publications.ts';
import { hasRole, hasRoleFor, type User } from '#platform/shared/users.ts';

/** The facts that decide about the data that a page receives for as long as it runs. */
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

/**
 * Undefined until the group is here, or when its game names no theme.
 */
const themeOf = (group: Pick<Group, 'game'> | undefined) => group?.game?.genericProperties?.gameTypeTheme;

function forAdmins({ page, gameTypeFilter }: Viewer, partition: Partition): Wanted[] {
  // Only this page narrows the games to one Location. On gametype.edit with type1, locationId
  // stays undefined and type1 serves as shownId alone.
  const locationId = page.name === 'game.rollout.edit' ? page.params._id : undefined;
  // The booking settings name Locations of every game type.
  const isFiltered = page.name !== 'gametype.api' && gameTypeFilter && gameTypeFilter !== 'all';
  const shownId = page.params._id;
  return [
    published.Icons(),
    ...(shownId ? [published.Icons({ shownId })] : []),
    published.Themes({ partition }),
    published.Users(),
    published.Games({ locationId, gameTypeId: isFiltered ? gameTypeFilter : undefined, partition }),
    published.GameTypes({ partition }),
    published.ARItems({ partition }),
    published.Transactions({ partition }),
    published.Integrations(),
    published.GameSettings(),
    published.BillingTags({ partition }),
  ];
}

function forGameLeaders({ page, groupsLimit, maxDays, findGroup }: Viewer, partition: Partition): Wanted[] {
  // Undefined while a game leader still chooses a group; findGroup isn't asked then.
  const groupId = page.params._id;
  return [
    published.Groups({ groupId, limit: groupsLimit, maxDays, partition }),
    published.Teams({ teamOrGroup: groupId }),
    published.OpenReviews({ groupId }),
    published.Icons({ shownId: groupId }),
    published.Themes({ themeId: themeOf(groupId ? findGroup(groupId) : undefined) }),
    published.Answers({ groupId }),
    published.Messages({ groupId }),
    published.Uploads({ groupId }),
    published['unread-message-count']({ teamOrGroup: groupId, isGroup: true, forHost: true }),
  ];
}

function forPlayers({ user, activeTeam: teamId, findGroup }: Viewer, partition: Partition): Wanted[] {
  // Until this group arrives, themes go without a themeId and messages without a groupId.
  const group = user?.username ? findGroup({ groupName: user.username }) : undefined;
  return [
    published.Groups({ partition }),
    published.Teams({ teamOrGroup: teamId }),
    published.TeamsList({ which: true }),
    published.Icons(),
    published.Themes({ themeId: themeOf(group), partition }),
    published.Alerts({ teamId }),
    published['unread-message-count']({ teamOrGroup: teamId }),
    published.Messages({ groupId: group?._id, teamId }),
  ];
}

/** The data sets on which every page of a role relies. Screens that need more subscribe to it themselves. */
export function wantedSubscriptions(viewer: Viewer): Wanted[] {
  const { user, page, selectedAdminGroup } = viewer;
  // A chosen customer comes before the user's own: staff of acme who chose bolt get bolt. An empty
  // string counts as no choice.
  const partition = selectedAdminGroup || user?.group || null;
  const leads = hasRoleFor(user, 'gameleader', page.params._id);
  const isOnConsole = page.name.startsWith('gameleader');
  // Admin comes first, except for somebody who also leads the group shown on a console page. An
  // admin without that role gets the admin's data there too.
  if (hasRole(user, 'admin', 'root') && !(leads && isOnConsole)) return forAdmins(viewer, partition);
  if (leads) return forGameLeaders(viewer, partition);
  if (hasRole(user, 'group')) return forPlayers(viewer, partition);
  return [published.Themes({ partition })];
}
