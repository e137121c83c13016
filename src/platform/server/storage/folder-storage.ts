/*
 * Keeps stored files as ordinary files below one folder, where the key is the path. Keys are
 * checked before they become paths, so none leads out of the folder or into the place for
 * unfinished uploads. A ticket touches no disk: it signs key, length and end, and the upload route
 * verifies these before it calls put. A missing file is an answer and not an error, while other
 * disk errors go on to the caller.
 */
import { createReadStream } from 'node:fs';
import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { join, relative, resolve, sep } from 'node:path';
import type { Readable } from 'node:stream';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import { randomId } from '#platform/shared/ids.ts';
import type { Server, ServerSettings } from '../server.ts';
import { sign } from '../signing.ts';
import { writeWhole } from '../whole-file.ts';
import { checkKey, type FileStorage, isKey, type StoredFile } from './file-storage.ts';
import { fileType } from './file-types.ts';

const ticketSeconds = 60 * 60;

/**
 * Half a file counts as abandoned once nothing has been written to it for this long.
 */
const oldestHalf = dayMs;

/** The address below which the server itself hands files out. */
export const folderBase = (settings: ServerSettings): string => `${settings.public.SERVER_URL ?? ''}/files`;

/** A folder on this machine, or one that all instances share. */
export class FolderStorage implements FileStorage {
  readonly base: string;
  readonly folder: string;
  /** Files that are on their way. No key leads here. */
  readonly #incoming: string;

  constructor({ data, settings }: Pick<Server, 'data' | 'settings'>) {
    this.folder = resolve(data, 'files');
    this.#incoming = join(this.folder, '.incoming');
    this.base = settings.public.S3_BASE_URL ?? folderBase(settings);
  }

  /** Makes the folder, and removes what a crash left half written. */
  async prepare(): Promise<void> {
    await mkdir(this.#incoming, { recursive: true });
    for (const name of await readdir(this.#incoming)) {
      const path = join(this.#incoming, name);
      const found = await statOf(path);
      // Another instance may be writing the file right now.
      if (found && found.mtimeMs < serverNow() - oldestHalf) await rm(path, { force: true });
    }
  }

  async put(key: string, body: Uint8Array | string | Readable): Promise<void> {
    // The random name keeps two uploads for the same key apart while both are on their way.
    await writeWhole(this.#pathOf(key), body, join(this.#incoming, randomId()));
  }

  async length(key: string): Promise<number | undefined> {
    const found = await statOf(this.#pathOf(key));
    // A folder has a size too: with "a/log-1" stored, the key "a" still names no file.
    return found?.isFile() ? found.size : undefined;
  }

  async read(key: string): Promise<Readable | undefined> {
    // Asks first, because createReadStream tells of a missing file only later, by an error event.
    return (await this.length(key)) === undefined ? undefined : createReadStream(this.#pathOf(key));
  }

  async remove(key: string): Promise<void> {
    await rm(this.#pathOf(key), { force: true });
  }

  async list(prefix: string): Promise<StoredFile[]> {
    // A prefix may end within a name: "a/l" reads the folder "a", and the filter below does the
    // rest.
    const parent = prefix.slice(0, prefix.lastIndexOf('/'));
    if (parent) checkKey(parent);
    const options = { recursive: true, withFileTypes: true } as const;
    const entries = await readdir(join(this.folder, parent), options).catch(ifMissing([]));
    const keys = entries
      .filter(entry => entry.isFile())
      .map(entry => relative(this.folder, join(entry.parentPath, entry.name)).replaceAll(sep, '/'))
      .filter(key => key.startsWith(prefix) && isKey(key));
    // A file that was removed since the listing stays in it with length 0.
    return Promise.all(keys.sort().map(async key => ({ key, length: (await this.length(key)) ?? 0 })));
  }

  ticket(key: string, length: number) {
    checkKey(key);
    const until = Math.floor(serverNow() / 1000) + ticketSeconds;
    const query = new URLSearchParams({
      length: String(length),
      until: String(until),
      signature: sign('upload', key, length, until),
    });
    // The upload has to send this very type, or the route refuses it with 415.
    return { url: `/files/${key}?${query}`, headers: { 'content-type': fileType(key).type } };
  }

  #pathOf(key: string): string {
    checkKey(key);
    return join(this.folder, key);
  }
}

const ifMissing =
  <T>(instead: T) =>
  (error: NodeJS.ErrnoException): T => {
    // ENOTDIR comes when a part of the path is itself a file, as in "a/log-1/x".
    if (error.code === 'ENOENT' || error.code === 'ENOTDIR') return instead;
    throw error;
  };

const statOf = (path: string) => stat(path).catch(ifMissing(undefined));
