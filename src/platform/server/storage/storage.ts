import { reasonOf } from '#platform/shared/failures.ts';
import { log, logFault } from '../log.ts';
import { serverRunning } from '../running.ts';
import type { Server } from '../server.ts';
import { serverPart } from '../server-parts.ts';
import type { FileStorage } from './file-storage.ts';
import { leadOn, serveFolder } from './folder-routes.ts';
import { FolderStorage, folderBase } from './folder-storage.ts';
import { S3Storage } from './s3-storage.ts';

const storages = new WeakMap<Server, FileStorage>();

/** The running server's files. */
export function storage(): FileStorage {
  const found = storages.get(serverRunning().server);
  if (!found) throw new Error('This server stores no files.');
  return found;
}

/** Tries the bucket at the start: wrong rights would show only when somebody's photo is lost. */
async function tryOut(files: S3Storage): Promise<void> {
  try {
    await files.tryOpenFile();
  } catch (error) {
    const { cause = error } = error as Error;
    const settings = 'S3_BUCKET, S3_REGION, S3_ENDPOINT, AWS_ACCESS_KEY_ID and AWS_SECRET_ACCESS_KEY';
    log(`Files can't be stored as ${settings} say: ${reasonOf(cause)}`);
    return;
  }
  try {
    const opened = await files.openedPrefixes();
    if (opened.length)
      log('Anybody can read files that have to stay closed: see "Files in S3" in docs/operating.md', { opened });
  } catch (error) {
    logFault('Whether closed files are closed could not be tried', error);
  }
}

/** The address under which everybody finds a file. */
export const fileAddress = (key: string): string => `${storage().base}/${key}`;

/** The addresses at which files are found, and were found before they moved from the folder into a bucket. */
const bases = () => new Set([storage().base, folderBase(serverRunning().server.settings), '/files']);

/** All addresses by which records may name the file. */
export const fileAddresses = (key: string): string[] => Array.from(bases(), base => `${base}/${key}`);

/** The key of one of this system's own files, by any of its addresses. */
export function keyAt(address: string): string | undefined {
  const base = [...bases()].find(one => address.startsWith(`${one}/`));
  return base === undefined ? undefined : address.slice(base.length + 1);
}

serverPart({
  name: 'files',
  async start(server) {
    const { settings } = server;
    let files: FileStorage;
    if (settings.private.S3_BUCKET) {
      const objects = new S3Storage(settings);
      // Nobody waits for this: the storage may take its time.
      void tryOut(objects);
      if (objects.base !== folderBase(settings)) leadOn(server, objects.base);
      files = objects;
    } else {
      const folder = new FolderStorage(server);
      await folder.prepare();
      serveFolder(server, folder);
      files = folder;
    }
    storages.set(server, files);
    // Clients make the addresses of files by themselves, below this one.
    settings.public.S3_BASE_URL = files.base;
  },
});
