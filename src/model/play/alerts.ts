import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { NoticeType } from './progress.ts';

/** What the sender gives. */
export interface AlertContent {
  /** A step result code. */
  code?: number;
  /** The text, in the light markup of the player interface. */
  message?: string;
  type?: NoticeType;
  display?: boolean;
  success?: boolean;
  link?: 'open-inbox' | 'open-compass' | 'open-messages';
  /** The trigger key or the message to open. */
  linkId?: string;
  /** Opens its target at once in place of a notice. */
  openDirect?: boolean;
}

/** A short notice for the phones of one team. */
export interface Alert extends AlertContent {
  /** Tells alerts apart; not the id of a stored one. */
  id: string;
  teamId: string;
  groupId: string;
  createdAt: Date;
  delay: number;
  active: boolean;
}

/** The last alert of each team that opened something at once, under the team's id. */
export const Alerts = collection<Alert & Document>('Alerts', { indexes: ['groupId'] });
