import { collection } from '#platform/shared/collection.ts';
import type { PartitionedDocument } from '../partitions.ts';

/** A position as the phone reports it, in degrees, metres and metres a second. */
export interface Coordinates {
  latitude: number;
  longitude: number;
  accuracy?: number;
  speed?: number | null;
  heading?: number | null;
  altitude?: number | null;
  altitudeAccuracy?: number | null;
}

/** The last position of a team. */
export interface Track extends PartitionedDocument {
  /** The team. */
  team: string;
  groupId: string;
  userId: string;
  coords: Coordinates;
  createdAt: Date;
  phone?: string;
  /** Where the team was before this phone reported. */
  before?: Pick<Track, 'coords' | 'createdAt'>;
}

export const Tracks = collection<Track>('Tracks', {
  partitioned: true,
  indexes: ['groupId'],
  unique: ['team,groupId,userId'],
});
