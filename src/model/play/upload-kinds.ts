import type { FileLimits } from '#platform/shared/file-limits.ts';
import { storageFolders } from '../storage-folders.ts';

export type UploadKind = 'photo' | 'video';

interface KindRules extends FileLimits {
  /** The upload directive. */
  name: string;
  /** Where the storage has them. */
  subDirectory: string;
}

const mebibytes = (count: number) => count * 1024 * 1024;

/** What players and game leaders send. */
export const uploadKinds: Record<UploadKind, KindRules> = {
  photo: {
    name: 'uploadPhoto',
    subDirectory: storageFolders.photos,
    types: ['image/png', 'image/jpeg', 'image/gif'],
    maxBytes: mebibytes(15),
  },
  video: {
    name: 'uploadVideo',
    subDirectory: storageFolders.videos,
    maxBytes: mebibytes(650),
  },
};
