import { collection } from '#platform/shared/collection.ts';
import type { Action } from '../content/actions.ts';
import type { GameTypeSettings } from '../content/game-types.ts';
import type { GPXRoute } from '../content/media.ts';
import type { PropertyCopy } from '../content/properties.ts';
import type { LinkEntry, Texts } from '../content/texts.ts';
import type { LatLng, TriggerCopy } from '../content/triggers.ts';
import type { PartitionedDocument } from '../partitions.ts';

/** A game type placed in the world: a full copy of it, with its own texts and places on the map. */
export interface Location extends PartitionedDocument {
  gameTypeId: string;
  gameName: Texts;
  gameDescription?: Texts;
  gameCenterLatLng?: LatLng;
  gameIconId?: string | null;
  gameLanguages: string[];
  gameLinks?: LinkEntry[];
  gameGPX?: GPXRoute | null;
  gameBillingTag?: string;
  lobbySupport?: boolean;
  apiSettings?: Record<string, unknown>;
  archived?: boolean;
  /** The game type's `version` and `contentUpdated` when it was copied. */
  gameTypeVersion: number;
  gameTypeContentUpdated?: number;
  genericProperties: GameTypeSettings;
  properties: PropertyCopy[];
  events: TriggerCopy[];
  actions: Action[];
  /** The owner. */
  user: string;
  created: number;
  lastUpdated: number;
}

export const Games = collection<Location>('Games', {
  partitioned: true,
  indexes: ['gameTypeId', 'genericProperties.gameTypeTheme'],
  heavy: ['actions', 'events'],
});
