import { oneFile } from '#allowances.ts';
import type { FileLimits } from '#platform/shared/file-limits.ts';
import { storageFolders } from '../storage-folders.ts';

export type UploadKind = 'photo' | 'video';

interface KindRules extends FileLimits {
  /** The upload directive. */
  name: string;
  /** The folder in the storage. */
  subDirectory: string;
}

/** What players and game leaders send. */
export const uploadKinds: Record<UploadKind, KindRules> = {
  photo: {
    name: 'uploadPhoto',
    subDirectory: storageFolders.photos,
    types: ['image/png', 'image/jpeg', 'image/gif'],
    maxBytes: oneFile.photo,
  },
  video: {
    name: 'uploadVideo',
    subDirectory: storageFolders.videos,
    maxBytes: oneFile.video,
  },
};
