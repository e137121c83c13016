import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Texts } from '#core/languages.ts';
import type { GameTypeSettings } from '#model/content/game-types.ts';
import type { GPXRoute } from '#model/content/media.ts';
import { ownToday, readGameDay, writeGameDay } from '#model/places/game-day.ts';
import type { SentGroup } from '#model/places/group-request.ts';
import { type ContactField, type Group, lacksEmail } from '#model/places/groups.ts';
import type { Location } from '#model/places/locations.ts';
import type { User } from '#platform/shared/users.ts';

/** "main": teams in which one phone leads the others. */
export type TeamMaking = 'teams' | 'individual' | 'main';

/** The values for how a group plays: asked for one group, and for all that bookings bring. */
export interface PlayValues {
  /** The number of teams; empty while nothing is typed. */
  groupTeamCount: number | '';
  enforceTeamCount: boolean;
  groupLanguages: string[];
  groupFields: ContactField[];
  teamMaking: TeamMaking;
  groupValidity: 'until' | 'onetime_until';
  groupGPX: GPXRoute | null;
  groupGameName: Texts;
  groupGameDescription: Texts;
}

/** The values in the form of a group, beside its icon. */
export interface GroupValues extends PlayValues {
  /** The name. In a batch the names of all groups begin with it. */
  groupName: string;
  /** "YYYY-MM-DD", as date fields write it. */
  groupGameDate: string;
  groupIsTest: boolean;
  groupIsReview: boolean;
  groupIsInstant: boolean;
  /** A tag's id, or the name of a new one. */
  groupBillingTag: string | undefined;
}

interface StoredMaking {
  groupMakeTeamsMode?: 'teams' | 'individual';
  groupMainMode?: boolean;
}

export const teamMakingOf = ({ groupMakeTeamsMode = 'teams', groupMainMode }: StoredMaking): TeamMaking =>
  groupMainMode ? 'main' : groupMakeTeamsMode;

export const storedMaking = (making: TeamMaking): Required<StoredMaking> => ({
  groupMakeTeamsMode: making === 'main' ? 'teams' : making,
  groupMainMode: making === 'main',
});

/** Whether each team has to give an address, as the end-of-game mail goes to it. */
export const needsEmail = (settings: GameTypeSettings): boolean => lacksEmail({}, settings);

const reversed = (day: string) => day.split('-').reverse().join('-');

type AnyLocation = Omit<Location, 'properties' | 'events' | 'actions'>;

export function newGroupValues(location: AnyLocation): GroupValues {
  return {
    groupName: '',
    groupGameDate: '',
    groupTeamCount: '',
    enforceTeamCount: false,
    groupLanguages: location.gameLanguages,
    groupFields: needsEmail(location.genericProperties) ? ['email'] : [],
    teamMaking: 'teams',
    groupValidity: 'until',
    groupIsTest: false,
    groupIsReview: false,
    groupIsInstant: false,
    groupGPX: location.gameGPX ?? null,
    groupGameName: location.gameName,
    groupGameDescription: location.gameDescription ?? {},
    groupBillingTag: location.gameBillingTag,
  };
}

export function groupValuesOf(group: Group, { genericProperties }: AnyLocation): GroupValues {
  const { game, groupFields = [] } = group;
  return {
    groupName: group.groupName,
    groupGameDate: reversed(writeGameDay(group.groupGameDate)),
    groupTeamCount: group.groupTeamCount ?? '',
    enforceTeamCount: group.enforceTeamCount ?? false,
    groupLanguages: group.groupLanguages,
    groupFields: lacksEmail(group, genericProperties) ? ['email', ...groupFields] : groupFields,
    teamMaking: teamMakingOf(group),
    groupValidity: group.groupValidity ?? 'until',
    groupIsTest: group.groupIsTest ?? false,
    groupIsReview: group.groupIsReview ?? false,
    groupIsInstant: group.groupIsInstant ?? false,
    groupGPX: group.groupGPX ?? game.gameGPX ?? null,
    groupGameName: game.gameName,
    groupGameDescription: game.gameDescription ?? {},
    groupBillingTag: group.groupBillingTag ?? game.gameBillingTag ?? game.genericProperties.gameTypeBillingTag,
  };
}

const written = (texts: Texts): Texts => Object.fromEntries(Object.entries(texts).filter(([, text]) => text));

/** The request that a save sends; `group` is the stored one, when it is changed. */
export const groupRequestOf = (
  { groupTeamCount, groupGameDate, teamMaking, groupGameName, groupGameDescription, ...values }: GroupValues,
  { gameId, groupIconId, group }: { gameId: string; groupIconId?: string; group?: Group },
): SentGroup => ({
  ...values,
  ...storedMaking(teamMaking),
  gameId,
  groupId: group?._id,
  groupIconId,
  groupTeamCount: groupTeamCount || undefined,
  // A group that was paid for by its players refuses a request without their number.
  groupPlayerCount: group?.groupPlayerCount,
  groupGameDate: reversed(groupGameDate),
  groupIsTest: values.groupIsTest || values.groupIsReview,
  groupIsInstant: offersInstantStart(values) && values.groupIsInstant,
  gameName: written(groupGameName),
  gameDescription: written(groupGameDescription),
});

/** The request that would change nothing. Its form may show that teams are asked for an address where they aren't yet. */
export const requestBefore = (values: GroupValues, group: Group, gameId: string): SentGroup => ({
  ...groupRequestOf(values, { gameId, groupIconId: group.groupIconId, group }),
  groupFields: group.groupFields ?? [],
});

/** Why a group can't have this day. One that plays may keep its own, which is over here and not yet everywhere. */
export function dayProblem(typed: string, stored: string): string | undefined {
  if (!typed) return i18n.__('admin_rollout_group_date_error');
  const isOver = (readGameDay(reversed(typed)) ?? 0) < ownToday();
  return typed !== stored && isOver ? i18n.__('groups_date_past_error') : undefined;
}

/** Whether players can start at once: not in groups that ask for contact data. */
export const offersInstantStart = ({ groupFields }: Pick<GroupValues, 'groupFields'>): boolean => !groupFields.length;

export const isLarge = ({ groupTeamCount }: Pick<GroupValues, 'groupTeamCount'>): boolean =>
  Number(groupTeamCount) > 25;

/** Whether the customer's credits don't last for all teams. */
export const exceedsCredits = (
  { groupTeamCount, groupIsTest }: Pick<GroupValues, 'groupTeamCount' | 'groupIsTest'>,
  user: Pick<User, 'useCredits' | 'credits'> | null | undefined,
): boolean => !groupIsTest && !!user?.useCredits && Number(groupTeamCount) > (user.credits ?? 0);

/** Why a batch can't be made. */
export function batchProblem(
  { groupIsTest, groupIsReview }: Pick<GroupValues, 'groupIsTest' | 'groupIsReview'>,
  count: number,
  startAt: number,
): string | undefined {
  if (groupIsTest || groupIsReview) return i18n.__('admin_rollout_group_batch_test');
  if (!(count >= 2 && count <= 25)) return fixed.batchCount;
  if (!(startAt >= 0 && startAt <= 10_000_000)) return fixed.batchStart;
  return undefined;
}
