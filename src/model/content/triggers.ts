import type { Position } from '#core/geometry.ts';
import { collection } from '#platform/shared/collection.ts';
import type { PartitionedDocument } from '../partitions.ts';
import type { Texts } from './texts.ts';

/** A point on the map. */
export type LatLng = Position;

/**
 * What fires triggers: a place on the map, a code, a countdown, actions, the game leader, a button, a team's creation.
 */
export const triggerKinds = ['latlng', 'qrcode', 'timer', 'blank', 'manual', 'user', 'login'] as const;
export type TriggerKind = (typeof triggerKinds)[number];

export type TimerUnits = 'minutes' | 'seconds';

/** What starts a chain of actions during play; `event` in stored names. */
export interface Trigger extends PartitionedDocument {
  gameTypeId: string;
  eventType: TriggerKind;
  eventName: Texts;
  eventDescription?: Texts;
  /** Metres, of a trigger on the map; empty for the default. */
  eventRadius?: number | null;
  genericProperties: TriggerSettings;
  /** The trigger's place in its list; absent until that was first put in order. */
  seq?: number;
  created: number;
  lastUpdated: number;
  version: number;
  /** When what Locations may have of their own last changed, such as texts. */
  contentUpdated?: number;
}

export interface TriggerSettings extends TriggerPlay {
  eventPlacement?: 'manual' | 'random_login' | 'user';
  /** Metres between which a random spot is chosen. */
  eventPlacementDistanceMin?: number;
  eventPlacementDistance?: number;
  eventActive?: boolean;
  eventVisible?: boolean;
  eventAnnotationVisible?: boolean;
  eventManualTriggerAllowed?: boolean;
  eventIconId?: string;
  eventIconSize?: number;
  eventFaIcon?: string;
  /** The blank trigger that fires when a team places this one. */
  blankEventUponPlacement?: string;
  /** Marks the blank trigger that belongs to a trigger placed by the players. */
  tied?: boolean;
  eventTimerTimeout?: number;
  eventTimerUnits?: TimerUnits;
  eventMultiUse?: boolean;
  eventQuizMode?: boolean;
  eventQuizModeProperties?: string[];
  /** Any text of a printed code that fires the trigger, beside the system's own codes. */
  eventCustomQRId?: string;
}

/** The fields of a trigger that actions change while a game is played. */
export interface TriggerPlay {
  eventActiveTimeout?: ActiveTimeout;
  /** When something opened the place at once: a team that waits there may use it anew. Milliseconds. */
  openedAt?: number;
  compassActive?: boolean;
  compassTitle?: Texts;
}

/** The state after a time-out. `eventActive` holds it already; until the time-out has passed, the opposite counts. */
export interface ActiveTimeout {
  timestamp: Date;
  /** Seconds. */
  duration: number;
}

/** A trigger in a Location, a group or a team. */
export interface TriggerCopy extends Trigger {
  /** Absent while it isn't placed. */
  latlng?: LatLng;
  /** The edition of its group's game in which it was last put somewhere for all teams. */
  placedIn?: number;
  hidden?: boolean;
  /** State that play gave to the copy in older versions: it counts before the settings. */
  active?: boolean | null;
  visible?: boolean | null;
  activeTimeout?: ActiveTimeout | null;
  /** Tells apart the copies of one trigger that teams placed. */
  placementId?: string;
}

export const GameTypeEvents = collection<Trigger>('GameTypeEvents', {
  partitioned: true,
  measured: true,
  indexes: ['gameTypeId'],
});
