import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { Failure } from '#platform/shared/failures.ts';
import type { StoredFile } from './file-storage.ts';
import type { FolderStorage } from './folder-storage.ts';
import type { S3Storage } from './s3-storage.ts';

const atOnce = 8;

/** Milliseconds by which the clocks of this machine and the storage may differ. */
const clockDifferenceMs = 600_000;

/**
 * Copies all files of the folder into the bucket, under the same keys. Those that the bucket has already since they last
 * changed stay as they are there, so a second run only takes what is new. Nothing is removed from the folder.
 */
export async function copyFolder(
  folder: FolderStorage,
  bucket: S3Storage,
): Promise<{ copied: number; present: number }> {
  const opened = await bucket.openedPrefixes();
  if (opened.length) {
    const reason = `Anybody could read what lies below ${opened.join(', ')} in the bucket. "Files in S3" in docs/operating.md says how they stay closed`;
    throw new Failure('open-bucket', reason);
  }
  const there = new Map((await bucket.list('')).map(file => [file.key, file]));
  const files = await folder.list('');
  const count = { copied: 0, present: 0 };
  const copyNext = async () => {
    for (let file = files.pop(); file; file = files.pop()) {
      if (await isPresent(folder, file, there.get(file.key))) {
        count.present++;
        continue;
      }
      const content = await folder.read(file.key);
      if (!content) continue;
      await bucket.put(file.key, content, undefined, file.length);
      count.copied++;
    }
  };
  await Promise.all(Array.from({ length: atOnce }, copyNext));
  return count;
}

async function isPresent({ folder }: FolderStorage, { key }: StoredFile, there?: StoredFile): Promise<boolean> {
  if (!there?.storedAt) return false;
  const { mtimeMs } = await stat(join(folder, key));
  return there.storedAt - clockDifferenceMs > mtimeMs;
}
