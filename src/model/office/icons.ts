import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';

/** A picture of a game type, trigger, property, player marker, Location or group. */
export interface Icon extends Document {
  url: string;
  /** Width and height in pixels. */
  size?: [number, number];
  /** The game types whose editors may use it. */
  gameTypeIds?: string[];
  gameId?: string;
  groupId?: string;
  /** The partition of whoever added the icon, which nobody else needs to know. Older ones lack it. */
  customer?: string;
}

/** The picture with which new places on the map begin. It comes with the application. */
export const pin = { url: '/images/pin.svg', size: [48, 48] } as const satisfies Partial<Icon>;

export const Icons = collection<Icon>('Icons', { indexes: ['url', 'gameTypeIds[]', 'customer'] });
