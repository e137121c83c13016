import { publication } from '#platform/server/publications.ts';
import { anyNumber, id, orNothing } from '#platform/shared/arguments.ts';
import type { Filter } from '#platform/shared/documents.ts';
import { hasRole, hasRoleAnywhere, type User } from '#platform/shared/users.ts';
import { type VisibleRecords, visibleRecords } from '../access.ts';
import type { GameTypeSettings } from '../content/game-types.ts';
import { lateGames } from '../play/groups-to-play.server.ts';
import { published } from '../published.ts';
import { comingGroups } from './coming-groups.server.ts';
import { daySeconds, firstOpenDay, nextTurn, today } from './game-day.ts';
import { type Group, Groups, todaysFirst } from './groups.ts';
import type { Location } from './locations.ts';

const ofGroup = (...keys: (keyof Group)[]) => keys;
const ofGame = (...keys: (keyof Location)[]) => keys.map(key => `game.${key}` as const);
const ofSettings = (...keys: (keyof GameTypeSettings)[]) => keys.map(key => `game.genericProperties.${key}` as const);

const everybodysView = [
  ...ofGroup('groupName', 'groupGameDate', 'groupLanguages', 'groupIconId', 'groupGPX', 'groupIsTest', 'letItSnow'),
  ...ofGroup('groupTeamCount', 'groupPlayerCount', 'enforceTeamCount', 'groupFields', 'groupMakeTeamsMode'),
  ...ofGroup('groupMainMode', 'groupIsInstant', 'lobbyGroup', 'locked', 'archived', 'events'),
];

/**
 * The fields that players see of their group. Not the host's code nor the tokens; nor the copied actions, which hold
 * the right answers, and the triggers, of which each team has its own.
 */
export const playersView = [
  ...everybodysView,
  ...ofGame('_id', 'gameName', 'gameDescription', 'gameIconId', 'gameLinks'),
  ...ofGame('gameCenterLatLng', 'gameGPX', 'properties'),
  ...ofSettings('gameTypeTheme', 'gameTypeIconId', 'gameTypePlayerIconId', 'gameTypePlayerIconSize'),
  ...ofSettings('gameTypeNoGps', 'gameTypeOverlayImage', 'gameTypeHideCamera', 'gameTypeMessageMode'),
  ...ofSettings('gameTypeSwitchInbox', 'gameTypeChatButton', 'gameTypeAssignmentButton'),
  ...ofSettings('gameTypeSendEndEmail', 'gameTypeSendScores', 'gameTypeSendPhotos'),
  ...ofSettings('gameTypeSendScoresOnboardingText', 'gameTypeSendScoresLink', 'gameTypeSendScoresLinkText'),
];

/** The fields for the game leader's console: the whole game, and the codes that players ask for. */
const leadersView = [
  ...everybodysView,
  // Without its partitions a group couldn't be locked on the replica first.
  ...ofGroup('_groupId', 'groupGameCode', 'groupAccessCode', 'logToken'),
  ...ofGroup('hasRandomLocations', 'randomLoginEventsPlaced', 'user', 'game'),
];

const inLeadersList = [
  ...ofGroup('groupName', 'groupGameDate', 'bookedDay', 'lobbyGroup'),
  ...ofGame('gameName'),
  ...ofSettings('gameTypeIconId'),
];

/** All that the office sets for a group, but little of its game: a Location may have hundreds of groups. */
const inLocationsList = [
  ...ofGroup('_groupId', 'groupName', 'groupGameDate', 'groupTeamCount', 'groupPlayerCount', 'enforceTeamCount'),
  ...ofGroup('groupLanguages', 'groupIconId', 'groupMakeTeamsMode', 'groupMainMode', 'groupValidity', 'groupGPX'),
  ...ofGroup('groupFields', 'groupIsInstant', 'groupIsTest', 'groupIsReview', 'groupPaymentMethod', 'lobbyGroup'),
  ...ofGroup('groupBillingTag', 'groupAccessCode', 'groupGameCode', 'groupHostCode', 'logToken', 'bokunBookingId'),
  ...ofGroup('activated', 'locked', 'archived', 'logsArchive', 'answersArchived', 'user', 'created', 'lastUpdated'),
  ...ofGame('_id', 'gameTypeId', 'gameName', 'gameIconId', 'gameLanguages', 'gameGPX', 'gameBillingTag'),
  ...ofSettings('gameTypeIconId', 'gameTypeTheme', 'gameTypeBillingTag'),
];

/** The groups that a game leader leads: all of the customer's, or only the one that the role names. */
function ledBy(user: User, own: VisibleRecords): Filter<Group> {
  const scopes = (user.roles ?? []).flatMap(({ role, scope }) => (role === 'gameleader' && scope ? scope : []));
  return { ...own, ...(!hasRole(user, 'gameleader') && { _id: { in: scopes } }) };
}

function comingDays(days: number): Filter<Group> {
  const [gte, lte] = [firstOpenDay(), today() + days * daySeconds];
  // A group that is played for a day is dated the day after its first team, whose own clock may be a day ahead.
  const begun = {
    groupValidity: 'onetime_until',
    activated: true,
    groupGameDate: { gte, lte: lte + daySeconds },
  } as const;
  return { or: [{ groupGameDate: { gte, lte } }, begun, { bookedDay: { gte, lte } }] };
}

const number = orNothing(anyNumber);

publication(
  published.Groups,
  { locationId: orNothing(id), groupId: orNothing(id), limit: number, maxDays: number, partition: orNothing(id) },
  async (reader, { locationId, groupId, limit, maxDays, partition: named }) => {
    const { user } = reader;
    const leads = hasRoleAnywhere(user, 'gameleader');
    // An admin who leads games, too, names a Location in the office and none on the console.
    if (hasRole(user, 'root', 'admin') && (locationId || !leads)) {
      const within = visibleRecords(user, named);
      if (!within) return [];
      return [
        ...(locationId ? [Groups.query({ 'game._id': locationId, ...within }, { fields: inLocationsList })] : []),
        ...(groupId ? [Groups.query({ _id: groupId, ...within }, { fields: 'all' })] : []),
      ];
    }
    const own = visibleRecords(user);
    if (user && own && leads) {
      const led = ledBy(user, own);
      if (groupId) return [Groups.query({ and: [led, { _id: groupId }] }, { fields: leadersView })];
      // The staff may lead games everywhere: the list follows the customer whom they chose in the office.
      const chosen = (hasRole(user, 'root') && visibleRecords(user, named)) || own;
      const those = ledBy(user, chosen);
      reader.holdsUntil(nextTurn());
      // Visitors begin theirs on the day on which they play, and there may be thousands.
      const late = await lateGames({ and: [those, { lobbyGroup: { not: true } }] });
      const listed = {
        and: [those, { or: [comingDays(maxDays ?? 1), { _id: { in: late } }] }, { archived: { not: true } }],
      };
      // What is played stays in a short list, too. The page puts it behind today's.
      const lateOnes = new Set(late);
      const byDay = todaysFirst(firstOpenDay());
      const isLate = ({ _id }: Group) => Number(lateOnes.has(_id));
      const before = (a: Group, b: Group) => isLate(b) - isLate(a) || byDay(a, b);
      return [await comingGroups(reader, listed, { count: limit ?? 50, fields: inLeadersList, before })];
    }
    return user?.groupId ? [Groups.query({ _id: user.groupId }, { fields: playersView })] : [];
  },
);
