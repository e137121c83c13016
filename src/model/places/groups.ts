import { collection } from '#platform/shared/collection.ts';
import type { GameTypeSettings } from '../content/game-types.ts';
import type { GPXRoute } from '../content/media.ts';
import type { TriggerCopy } from '../content/triggers.ts';
import type { PartitionedDocument } from '../partitions.ts';
import { lockOfGroup } from './group-lock.ts';
import type { Location } from './locations.ts';

/** One played occasion of a Location, with a full copy of its game. */
export interface Group extends PartitionedDocument {
  groupName: string;
  groupPlayerCount?: number;
  groupTeamCount?: number;
  /** No more teams than `groupTeamCount`. */
  enforceTeamCount?: boolean;
  /** Seconds since the epoch of 00:00 UTC of the game day. */
  groupGameDate: number;
  groupLanguages: string[];
  groupIconId?: string;
  groupMakeTeamsMode?: 'teams' | 'individual';
  groupValidity?: 'until' | 'onetime_until';
  groupGPX?: GPXRoute | null;
  /** The contact data that each team is asked for. */
  groupFields?: ContactField[];
  /** One phone of each team leads, the others follow. */
  groupMainMode?: boolean;
  groupIsInstant?: boolean;
  groupIsTest?: boolean;
  groupIsReview?: boolean;
  groupPaymentMethod?: 'prepaid';
  groupBillingTag?: string;
  letItSnow?: boolean;
  lobbyGroup?: boolean;
  /** The copy of the Location, under the Location's id. */
  game: Location;
  /** Copies of triggers that teams placed: on the map of every team. */
  events?: TriggerCopy[];
  /** Actions that a trigger fired for all teams has shown to all of them lately. */
  toldToAll?: string[];
  /** Counts the corrections of the game, which its teams take over. */
  edition?: number;
  /** The actions that have gone since teams play, each with the next one that was left behind it. */
  nextOfRemoved?: Record<string, string | null>;
  hasRandomLocations?: boolean;
  randomLoginEventsPlaced?: boolean;
  /** The players' code, also the password of the group's login. */
  groupAccessCode: string;
  groupGameCode: string;
  groupHostCode?: string;
  /** Open the downloads and the public results without a login. */
  logToken?: string;
  publicToken?: string;
  bokunBookingId?: string;
  /** The day on which guests who booked are awaited. They may play until the game day. */
  bookedDay?: number;
  activated?: boolean;
  /** Players can't make teams. */
  locked?: boolean;
  archived?: boolean;
  /** When the mails that wait for the archiving left: teams that have played since lack theirs. */
  resultsMailed?: number;
  /** Nothing names the players of teams that last played before this time any more. */
  forgottenUntil?: number;
  logsArchive?: boolean;
  answersArchived?: boolean;
  user?: string;
  /** Where the request came from. */
  createdBy?: string;
  created: number;
  lastUpdated: number;
}

export type ContactField = 'email' | 'phone';

/** The end-of-game mail goes to the teams themselves, and none has been asked for its address. */
export const lacksEmail = (
  { groupFields = [] }: Pick<Group, 'groupFields'>,
  { gameTypeSendEndEmail, gameTypeSendScoresTo }: GameTypeSettings,
): boolean => !!gameTypeSendEndEmail && gameTypeSendScoresTo !== 'fixed' && !groupFields.includes('email');

/** The number for which the group was planned. Where that is a number of players, each may come as a team. */
export const plannedTeams = ({
  groupTeamCount,
  groupPlayerCount,
}: Pick<Group, 'groupTeamCount' | 'groupPlayerCount'>) => groupTeamCount || groupPlayerCount || 0;

/** Whether no further team may join. A group that was paid for by its players has no more teams than players. */
export const isFull = (
  { enforceTeamCount, ...planned }: Pick<Group, 'enforceTeamCount' | 'groupTeamCount' | 'groupPlayerCount'>,
  teams: number,
): boolean => !!enforceTeamCount && teams >= (plannedTeams(planned) || Number.POSITIVE_INFINITY);

/** Puts the games that visitors have started behind the customer's own: there may be hundreds of them a day. */
export const visitorsLast = (a: Pick<Group, 'lobbyGroup'>, b: Pick<Group, 'lobbyGroup'>): number =>
  Number(!!a.lobbyGroup) - Number(!!b.lobbyGroup);

/** The day on which a game leader awaits the group. */
export const awaitedOn = ({ groupGameDate, bookedDay }: Pick<Group, 'groupGameDate' | 'bookedDay'>): number =>
  bookedDay ?? groupGameDate;

type Listed = Pick<Group, 'groupGameDate' | 'bookedDay' | 'lobbyGroup'>;

/** The order of game leaders' lists: groups of earlier days may still play, but stand behind those of today. */
export function todaysFirst(today: number): (a: Listed, b: Listed) => number {
  const isEarlier = (group: Listed) => Number(awaitedOn(group) < today);
  return (a, b) => visitorsLast(a, b) || isEarlier(a) - isEarlier(b) || awaitedOn(a) - awaitedOn(b);
}

// Two customers may hold the same name, one of them in an archived group: the login's user name keeps live ones apart.
export const Groups = collection<Group>('Groups', {
  partitioned: true,
  indexes: [
    ...['groupName', 'groupGameDate', 'bookedDay', 'publicToken', 'user', 'groupIconId', 'bokunBookingId'],
    ...['game._id', 'game.genericProperties.gameTypeTheme'],
  ],
  heavy: ['game.actions', 'game.events'],
  lock: { path: '_id', name: lockOfGroup },
});
