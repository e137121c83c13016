import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { GPXRoute } from '../content/media.ts';
import type { LinkEntry, PerLanguage, Texts } from '../content/texts.ts';
import type { ContactField } from '../places/groups.ts';

/** A customer's connection to the booking platform. */
export interface Integration extends Document {
  userId: string;
  /** The state that goes to the platform and has to come back. */
  code: string;
  supplier: 'BOKUN';
  /** The platform has not agreed yet since the customer last asked; an earlier agreement goes on until then. */
  isPending: boolean;
  /** When the customer last asked, in milliseconds since the epoch. */
  started?: number;
  bokun: BokunConnection;
}

export interface BokunConnection {
  domain: string;
  timestamp?: string;
  /** The platform's token, which never leaves the server. */
  access_token?: string;
  [answered: string]: unknown;
}

export const Integrations = collection<Integration>('Integrations', { indexes: ['userId', 'code', 'bokun.domain'] });

/** What becomes of bookings of one product and rate: the Location, and the settings of the groups made for them. */
export interface GameSetting extends Document {
  supplier: 'BOKUN';
  /** The customer whose Location it is. */
  partition: string;
  gameTypeId?: string;
  gameId: string;
  experienceId?: string;
  experienceName?: string;
  experienceRateId?: string;
  experienceRateName?: string;
  /** A duplicate whose form hasn't been saved yet. */
  isDuplicate?: boolean;
  /** When it was made. Those that were stored earlier lack it. */
  created?: number;
  gameSettings?: BookedGroupSettings;
}

export interface BookedGroupSettings {
  groupNamePrefix?: string;
  groupTeamCount?: number;
  /** Days after the booked one on which the group may still play. */
  groupDayCount?: number;
  groupLanguages?: string[];
  groupFields?: ContactField[];
  /** The person who booked gets the code by e-mail. */
  groupSendEmail?: boolean;
  groupGPX?: GPXRoute | null;
  groupMakeTeamsMode?: 'teams' | 'individual';
  groupMainMode?: boolean;
  groupValidity?: 'until' | 'onetime_until';
  enforceTeamCount?: boolean;
  groupGameName?: Texts;
  groupGameDescription?: Texts;
  groupGameLinks?: LinkEntry[];
  /** Templates of the e-mail service; "none" for the system's own mail. */
  groupMailTemplate?: { templateId?: PerLanguage<string | number> };
  groupIconId?: string;
}

/** Of several settings for one rate the eldest holds. */
export const eldestFirst = (one: GameSetting, other: GameSetting): number =>
  (one.created ?? 0) - (other.created ?? 0) || (one._id < other._id ? -1 : 1);

/** All settings for the same rate as this one, in the order in which they count; a copy that isn't saved yet has none. */
export function rivalsOf(settings: readonly GameSetting[], id: string): GameSetting[] {
  const saved = settings.filter(({ isDuplicate }) => !isDuplicate);
  const own = saved.find(({ _id }) => _id === id);
  const fields = ['partition', 'experienceId', 'experienceRateId'] as const;
  return own ? saved.filter(other => fields.every(field => other[field] === own[field])).sort(eldestFirst) : [];
}

export const GameSettings = collection<GameSetting>('GameSettings', { indexes: ['partition', 'gameId'] });

/** One tour of a booking as it came from the platform, without the contact data. */
export interface BokunBooking extends Document {
  /** The customer's domain at the platform. */
  domain: string;
  /** Names the tour; the booking where that was stored when each was taken for one tour. */
  bookingId: string;
  /** The number of the booking at the platform. */
  cartId?: string;
  received: Date;
  /** The group made for the tour. */
  groupId?: string;
  /** A digest of the address that has the code: when another one is booked, that gets it, too. */
  addressee?: string;
  /** Customer and operator have heard that the tour can't have a group. */
  isTold?: boolean;
  /** What was booked when the group last followed it. */
  booking: object;
}

export const BokunBookings = collection<BokunBooking>('BokunBookings', {
  unique: ['domain,bookingId'],
  indexes: ['cartId'],
});
