import { collection } from '#platform/shared/collection.ts';
import type { PartitionedDocument } from '../partitions.ts';
import type { Texts } from './texts.ts';

export type PropertyType = 'number' | 'boolean' | 'string';
export type PropertyValue = number | boolean | string;

/** A value that a game keeps for each team or for the whole group: a score, a flag, a text. */
export interface Property extends PartitionedDocument {
  gameTypeId: string;
  propertyName: Texts;
  propertyDescription?: Texts;
  propertyType: PropertyType;
  /** "player": one value a team; "game": one for the group. */
  propertyAppliesTo: 'player' | 'game';
  propertyDisplayUser?: boolean;
  propertyAlert?: boolean;
  propertyShowHighscore?: boolean;
  genericProperties: PropertySettings;
  /** The property's place in its list; absent until that was first put in order. */
  seq?: number;
  created: number;
  lastUpdated: number;
  version: number;
}

export interface PropertySettings {
  /** The starting value, of the property's type; empty when the author gave none. */
  propertyDefault?: PropertyValue | null;
  propertyIconId?: string;
}

/** A property in a Location, a group or a team; with a value once a group is made. */
export interface PropertyCopy extends Property {
  value?: PropertyValue;
}

export const GameTypeProperties = collection<Property>('GameTypeProperties', {
  partitioned: true,
  measured: true,
  indexes: ['gameTypeId'],
});
