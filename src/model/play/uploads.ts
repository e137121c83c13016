import { collection } from '#platform/shared/collection.ts';
import { derivedId } from '#platform/shared/derived-ids.ts';
import type { FileInfo } from '../content/media.ts';
import type { PartitionedDocument } from '../partitions.ts';

/** A photo or video that a team or its game leader sent. */
export interface Upload extends PartitionedDocument {
  fileInfo: FileInfo;
  groupId: string;
  teamId: string;
  /** A game leader sent the file to the team; those of earlier versions don't say: ask `sentUploads`. */
  byLeader?: boolean;
  /** The file isn't in the storage: galleries leave it out. */
  isMissing?: boolean;
  archived?: boolean;
  created: number;
  lastUpdated: number;
}

/** The id of a file's record: a file counts once for a team, however often it is registered. */
export const uploadId = (teamId: string, path: string): string => derivedId(teamId, path);

export const Uploads = collection<Upload>('Uploads', { partitioned: true, indexes: ['groupId', 'teamId'] });
