import { collection } from '#platform/shared/collection.ts';
import type { PartitionedDocument } from '../partitions.ts';

/** A picture that augmented-reality content is anchored to. */
export interface ARItem extends PartitionedDocument {
  name: string;
  type: string;
  trackerImage: string;
  trackerThumb?: string;
  trackerImageWidth?: number;
  trackerImageHeight?: number;
  status: 'NEW' | 'PENDING' | 'COMPLETED' | 'FAILED';
  /** The compiled image target. */
  mindFileUrl?: string;
  /** Quality of the tracking, 0 to 3. */
  rating?: number;
  createdAt: Date;
  lastUpdated: Date;
}

export const ARItems = collection<ARItem>('ARItems', { partitioned: true });
