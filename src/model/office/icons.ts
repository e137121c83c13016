import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { address, record, type Shape } from '#platform/shared/shapes.ts';

/** A picture of a game type, trigger, property, player marker, Location or group. */
export interface Icon extends Document {
  url: string;
  /** Width and height in pixels. */
  size?: [number, number];
  /** The game types whose editors may use it. */
  gameTypeIds?: string[];
  gameId?: string;
  groupId?: string;
  /** The partition of whoever added it, which nobody else needs to know. Older ones lack it. */
  customer?: string;
}

const sizeShape: Shape<[number, number]> = {
  read: value =>
    Array.isArray(value) && value.length === 2 && value.every(Number.isFinite)
      ? (value as [number, number])
      : undefined,
  none: [0, 0],
};

export const Icons = collection<Icon>('Icons', {
  indexes: ['url', 'gameTypeIds[]', 'customer'],
  shape: record<Icon>({ url: address }, { size: sizeShape }),
});
