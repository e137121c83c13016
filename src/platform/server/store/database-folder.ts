import { accessSync, chmodSync, constants, existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { PGlite } from '@electric-sql/pglite';
import { Failure, reasonOf } from '#platform/shared/failures.ts';
import { flush, flushFolder } from '../whole-file.ts';
import { FlushedFiles } from './flushed-files.ts';

/** Files of a new database fail with the bare number that the database's own system has for this. */
const noSpace = 51;

interface Opened {
  database: PGlite;
  /** Ends when all that was committed before would outlive a power cut. */
  flushed(): Promise<void>;
}

const settings = {
  wal_sync_method: 'fsync',
  // Everybody waits while the database looks at samples of a table, to plan by.
  default_statistics_target: 10,
};
const startParams = [
  ...PGlite.defaultStartParams.filter(param => param !== '-F'),
  ...Object.entries(settings).flatMap(([name, value]) => ['-c', `${name}=${value}`]),
];

/**
 * Opens the database in a folder, or makes a new one where there is none. What is left of a database is never written
 * over; a new one that was broken off begins again. `onEnd` is told when it gives up.
 */
export async function openFolder(folder: string, onEnd: (reason: string) => void): Promise<Opened> {
  const unfinished = `${folder}.unfinished`;
  if (existsSync(unfinished)) rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  closeToOthers(folder);
  if (existsSync(join(folder, 'PG_VERSION'))) {
    // A crash leaves it behind, and a power cut may leave it empty; who else uses the folder is known by its lock.
    rmSync(join(folder, 'postmaster.pid'), { force: true });
    requireAccess(folder);
    return open(folder, onEnd);
  }
  if (readdirSync(folder).length) throw unusable(folder, 'parts of the database are missing');
  writeFileSync(unfinished, '', { flush: true });
  await flushFolder(dirname(folder));
  const opened = await open(folder, onEnd);
  await flushAll(folder);
  rmSync(unfinished);
  await flushFolder(dirname(folder));
  return opened;
}

async function open(folder: string, onEnd: (reason: string) => void): Promise<Opened> {
  let reason: string | undefined;
  let isOpen = false;
  const files = new FlushedFiles(folder, () => {
    if (isOpen) onEnd(reason ?? 'unknown');
  });
  const onStderr = (line: string) => {
    reason = /(?:ERROR|FATAL|PANIC): +(.*)/.exec(line)?.[1] ?? reason;
    return false;
  };
  try {
    const database = await PGlite.create({ fs: files, startParams, onStderr });
    isOpen = true;
    const flushed = () =>
      files.flushed().catch(error => {
        // What a disk tells after a failed flush can't be trusted.
        onEnd(error.message);
        throw error;
      });
    return { database, flushed };
  } catch (error) {
    // The error itself names places in the database's machine code.
    const isNoSpace = (error as { errno?: number }).errno === noSpace;
    throw unusable(folder, reason ?? (isNoSpace ? 'no space left on device' : reasonOf(error)));
  }
}

/** Names, positions and passwords' digests of thousands of people are no other user's business on this machine. */
function closeToOthers(folder: string): void {
  try {
    chmodSync(folder, 0o700);
  } catch {
    // Shared disks may not have such rights, or give them to somebody else.
  }
}

/** Refuses a folder that another user's server has made: the database would fail in its midst, and not say why. */
function requireAccess(folder: string): void {
  for (const path of ['', ...readdirSync(folder, { encoding: 'utf8', recursive: true })]) {
    accessSync(join(folder, path), constants.R_OK | constants.W_OK);
  }
}

const noSpaceLeft = /no space left/i;

const advice: [when: RegExp, what: string][] = [
  [noSpaceLeft, 'Make room on the disk.'],
  [/denied|not permitted|read-only/i, 'Give this user the right to write there, or name another folder in DATA.'],
  [/./, 'Put back the last whole copy of the data folder, or move it away to begin with an empty system.'],
];

/** What whoever starts the server reads about a folder that it can't use. */
export function unusable(folder: string, reason: string): Failure {
  const [, what] = advice.find(([when]) => when.test(reason)) ?? [];
  return new Failure('data-folder', `The folder ${resolve(folder)} can't be used: ${reason}. ${what}`);
}

/** Whether something failed because a disk is full: it works again when there is room. */
export const isFull = (reason: string): boolean => noSpaceLeft.test(reason);

async function flushAll(folder: string): Promise<void> {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name);
    await (entry.isDirectory() ? flushAll(path) : flush(path));
  }
  await flushFolder(folder);
}
