import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { FileInfo, GPXRoute, MediaValue } from '../content/media.ts';
import type { PropertyCopy } from '../content/properties.ts';
import type { Texts } from '../content/texts.ts';
import type { TriggerCopy, TriggerSettings } from '../content/triggers.ts';
import { lockOfGroup } from '../places/group-lock.ts';
import type { DeviceRecord } from './devices.ts';
import type { StepEntry } from './progress.ts';

/** The unit that plays: its own copy of the group's triggers and per-team properties, and its progress. */
export interface Team extends Document {
  groupId: string;
  teamName: string;
  /** The name by which teams are compared: no two of a group have the same. The night gives it to older teams. */
  comparedName?: string;
  /** How many players the team has; a text in teams that were made earlier. */
  teamPlayerCount?: number | string;
  /** Four digits with which further phones join. */
  teamPIN?: string;
  teamAccessCode?: string;
  fields?: TeamContact | null;
  consentGiven?: boolean;
  /** The language of all that the server writes for the team. */
  teamLanguage?: string;
  mainMode?: boolean;
  /** The main device; an empty record when there is none. */
  currentMain?: Partial<DeviceRecord>;
  properties: PropertyCopy[];
  events: TriggerCopy[];
  /** The edition of the group's game that the team plays: one that is behind takes over the newest first. */
  edition?: number;
  eventSteps?: StepEntry[];
  reviewSteps?: StepEntry[];
  stickySteps?: StepEntry[];
  /** Triggers that the team may place, oldest first. */
  placeableEvents?: TriggerCopy[];
  /** Placed triggers that this team's own chains have changed. */
  placedEvents?: TriggerCopy[];
  /** The placement ids of the triggers that this team put on the map. Teams that play since an earlier version lack those. */
  placements?: string[];
  /** The state of all places after the end of the team's game, also of those that players place later. */
  placesAtEnd?: Partial<TriggerSettings>;
  /** The triggers that ended the team's game and mailed it the results: each does so once. */
  mailedEnds?: string[];
  mapOverlay?: MapOverlay;
  mapGPX?: { gpx?: GPXRoute; visible: boolean };
  othersVisible?: { visible: boolean };
  showHighscores?: { visible: boolean };
  /** Hidden from the other teams. */
  invisible?: boolean;
  playerIconId?: string;
  /** Pixels, where an action chose them for the icon; else the game's own size counts. */
  playerIconSize?: number;
  /** A game leader made the team in advance: its game begins when its first phone comes in, and this becomes false. */
  awaitsPlayers?: boolean;
  /** A game leader has fired something for this team alone while it awaited its players: it counts in the ranking. */
  isLed?: boolean;
  hasRandomLocations?: boolean;
  randomLoginEventsPlaced?: boolean;
  /**
   * Whether the month's bill counts the team: its customer had a contract when it was made, and hadn't paid for the group in
   * advance. Otherwise credits paid for it, or it is free. Nobody noted that for older teams.
   */
  isBilledByMonth?: boolean;
  /** The team's first phone told its browser: all that join it are known again, and nobody else acts for the team. */
  knowsPhones?: boolean;
  archived?: boolean;
  created: number;
  /** When the team last played, until which it is billed: its first position and changes made `asPlay` date it. */
  lastUpdated: number;
  /** `lastUpdated` as the team's first position left it: while that is the same, nobody has played. */
  firstSeen?: number;
  /** When the team's play began, which may be days after somebody made the team or looked at its game. */
  playsSince?: number;
}

export interface TeamContact {
  email?: string;
  hasEmail?: boolean;
  phone?: string;
  hasPhone?: boolean;
}

export interface MapOverlay {
  image?: MediaValue<FileInfo>;
  visible: boolean;
  closeInfo?: { closeable?: boolean; closeButtonText?: Texts };
}

export const Teams = collection<Team>('Teams', {
  indexes: ['groupId', 'comparedName'],
  compared: ['lastUpdated', 'edition'],
  heavy: ['events'],
  lock: { path: 'groupId', name: lockOfGroup },
});

/** The name by which a team is compared: two whose names read the same would be taken for each other. */
export const comparedName = (teamName: string): string => teamName.trim().toLowerCase();

/** Whether a team has done more than get its welcome and say where it is: some look at their game days before it. */
export const hasPlayed = ({ created, lastUpdated, firstSeen }: Pick<Team, 'created' | 'lastUpdated' | 'firstSeen'>) =>
  lastUpdated !== created && lastUpdated !== firstSeen;

/** When the latest of these teams played; 0 when there is none. */
export const lastPlayOf = (teams: readonly Pick<Team, 'lastUpdated'>[]): number =>
  teams.reduce((latest, { lastUpdated = 0 }) => Math.max(latest, lastUpdated), 0);

/** Whether a game leader made the team. Its players come by its code or its PIN, also where others start without any. */
export const isMadeInAdvance = ({ awaitsPlayers }: Pick<Team, 'awaitsPlayers'>): boolean => awaitsPlayers !== undefined;

/** Marks a change of a team as its own players' doing, for which it is billed. */
export const asPlay = { dated: true } as const;
