import { argument, optional, publications } from '#platform/shared/publications.ts';
import type { Team } from './play/teams.ts';

const anId = optional<string>();
const aFlag = optional<boolean>();
const aNumber = optional<number>();
/** Keeps a place among the arguments: pages of earlier versions name a partition there, which says nothing. */
const unread = optional<undefined>();

/** One page of the planning. */
interface Paging {
  itemsPerPage: number;
  page: number;
  /** A tag's id, "untagged" or "all". */
  billingTag: string;
}

/** Parts of a game type that authors read. */
const partsOfGameType = { gameTypeId: anId, partition: anId };

/** The fields of teams that single pages of the console ask for, beside those that all of them get. */
export const teamDetails = [
  ...(['teamPIN', 'teamAccessCode', 'fields', 'properties', 'events', 'stickySteps', 'placeableEvents'] as const),
  ...(['othersVisible', 'showHighscores', 'invisible', 'playerIconId', 'mapOverlay', 'mapGPX', 'archived'] as const),
  ...(['eventSteps', 'reviewSteps'] as const),
] satisfies (keyof Team)[];
export type TeamDetail = (typeof teamDetails)[number];

/**
 * All live data of the model, with what each publication may be asked. Arguments travel in the order in which they
 * stand here, also between a page and a server of different versions: a new one comes last, and older servers refuse it.
 */
export const published = publications({
  // Places
  Games: { locationId: anId, gameTypeId: anId, partition: anId },
  Groups: { locationId: anId, groupId: anId, limit: aNumber, maxDays: aNumber, partition: anId },

  // Content
  GameTypes: { partition: anId },
  GameTypeProperties: partsOfGameType,
  GameTypeEvents: partsOfGameType,
  GameTypeEventActions: partsOfGameType,

  // Play
  /** Of a team, or of all in a group. Game leaders name the fields that they need besides, and for which team alone. */
  Teams: {
    teamOrGroup: anId,
    fields: optional<TeamDetail[]>(),
    inDetail: anId,
    withAnswers: aFlag,
    partition: unread,
  },
  /**
   * The reader's group: `false` gives what a ranking shows, with "values" only the values of its scores. Pages of the
   * version before name a partition there, and its servers refuse a third argument.
   */
  TeamsList: { which: aFlag, scores: optional<'values'>() },
  OpenReviews: { groupId: anId, partition: unread },
  Answers: { groupId: anId },
  Uploads: { groupId: anId },
  /** `teamId` may be "all". */
  LiveLogItems: { groupId: argument<string>(), teamId: argument<string>(), partition: unread },
  Messages: { groupId: anId, teamId: anId, partition: unread },
  'unread-message-count': { teamOrGroup: anId, isGroup: aFlag, forHost: aFlag, partition: unread, ofEachTeam: aFlag },
  Alerts: { teamId: anId },
  Tracks: { groupId: anId, partition: unread, ownTeam: anId },
  Devices: { teams: optional<string | string[]>(), deviceId: anId },

  // The office
  /** Beside those that are the reader's, the icons of the game that a page shows. */
  Icons: { shownId: anId },
  Themes: { themeId: anId, partition: anId },
  ARItems: { partition: anId },
  Users: {},
  Integrations: {},
  GameSettings: {},
  BillingTags: { partition: anId },
  /** `account` may be "all". */
  Transactions: { partition: anId, account: anId, transactionId: anId },
  /** `period` is a month or "planning". */
  GroupStats: { period: optional<string>(), groupId: anId, paging: optional<Paging>(), partition: anId },
  WorkerJobs: { jobId: anId, partition: anId },
});
