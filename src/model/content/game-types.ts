import { collection } from '#platform/shared/collection.ts';
import type { PartitionedDocument } from '../partitions.ts';
import type { FileInfo } from './media.ts';
import type { LinkEntry, Texts } from './texts.ts';

/** The authored template of a game. Its properties, triggers and actions stand in collections of their own. */
export interface GameType extends PartitionedDocument {
  gameTypeName: Texts;
  gameTypeDescription?: Texts;
  gameTypeLinks?: LinkEntry[];
  gameTypePublic?: boolean;
  /** The admins with whose partitions the operator shares the game type. */
  gameTypePublicUsers?: string[];
  gameTypePushToAll?: boolean;
  genericProperties: GameTypeSettings;
  /** The owner. */
  user: string;
  created: number;
  lastUpdated: number;
  /** Counts the changes; Locations keep the one that they copied. */
  version: number;
  /** When what Locations may have of their own last changed, such as texts. */
  contentUpdated?: number;
}

/** The game-wide settings, copied into every Location and group. */
export interface GameTypeSettings extends EndOfGameEmailSettings {
  gameTypeIconId?: string;
  gameTypePlayerIconId?: string | null;
  /** Pixels. */
  gameTypePlayerIconSize?: number | null;
  gameTypeMinPlayers?: number;
  gameTypeMaxPlayers?: number;
  gameTypeAccountCreation?: 'admin';
  /** "two-way": teams may write to the host. */
  gameTypeMessageMode?: string;
  gameTypeTheme?: string;
  gameTypeLanguages?: string[];
  /** Played without the players' positions, on the overlay image. */
  gameTypeNoGps?: boolean;
  gameTypeOverlayImage?: FileInfo;
  gameTypeHideCamera?: boolean;
  gameTypeSwitchInbox?: boolean;
  gameTypeChatButton?: Texts;
  gameTypeAssignmentButton?: Texts;
  gameTypeBillingTag?: string;
}

export interface EndOfGameEmailSettings {
  gameTypeSendEndEmail?: boolean;
  /** "none", "all" teams', or any other text for the own. */
  gameTypeSendScores?: string;
  gameTypeSendPhotos?: string;
  /** "game-end", "archive-group", or any other text for both. */
  gameTypeSendScoresOn?: string;
  gameTypeSendScoresFromEmail?: string;
  gameTypeSendScoresFromName?: string;
  gameTypeSendScoresBcc?: string;
  gameTypeSendScoresSubject?: Texts;
  gameTypeSendScoresBody?: Texts;
  gameTypeSendScoresCTA?: Texts;
  gameTypeSendScoresLink?: Texts;
  gameTypeSendScoresLinkText?: Texts;
  gameTypeSendScoresOnboardingText?: Texts | null;
  gameTypeSendScoresTo?: 'fixed' | 'participants';
  gameTypeSendScoresToAddress?: Texts | null;
}

export const GameTypes = collection<GameType>('GameTypes', {
  partitioned: true,
  indexes: ['genericProperties.gameTypeTheme'],
});

/** The longest name that menus have room for. */
export const mostLetters = 20;
