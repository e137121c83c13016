import type { Readable } from 'node:stream';

export interface StoredFile {
  key: string;
  length: number;
  /** When the file was stored, where the storage tells that by itself. */
  storedAt?: number;
}

/** Files by key, such as "user-generated/photos/x.jpg". Who knows a file's address can read it, unless it is closed. */
export interface FileStorage {
  /** The base of the files' addresses, without a slash at its end. */
  readonly base: string;
  /**
   * Stores a file whole or not at all, in place of the one with this key. Say how long a stream is, where it is known.
   */
  put(key: string, body: Uint8Array | string | Readable, type?: string, length?: number): Promise<void>;
  /** The file's length in bytes; nothing when there is no such file. */
  length(key: string): Promise<number | undefined>;
  read(key: string): Promise<Readable | undefined>;
  remove(key: string): Promise<void>;
  list(prefix: string): Promise<StoredFile[]>;
  /** Lets a client begin to put one file of this length here, for as long as the ticket holds. */
  ticket(key: string, length: number): { url: string; headers: Record<string, string> };
}

// Letters, digits and signs that mean nothing to paths and addresses; no part begins with a dot.
const part = /^[A-Za-z0-9!_'()-][A-Za-z0-9!_.'()-]{0,200}$/;

export const isKey = (key: string): boolean => key.length <= 900 && key.split('/').every(name => part.test(name));

const closed: string[] = [];

/** Closes the files below this prefix to visitors: no address leads there, however well somebody guesses. */
export function closeToVisitors(prefix: string): void {
  closed.push(prefix.toLowerCase());
}

export const closedPrefixes = (): readonly string[] => closed;

/** Whether a file has an address. Some folders take capital and small letters for the same. */
export const isOpen = (key: string): boolean => !closed.some(prefix => key.toLowerCase().startsWith(prefix));

let isSettled = async (_key: string): Promise<boolean> => false;

/** Names files that somebody counts on as they are: no client may exchange one of them for another any more. */
export function keepContents(rule: typeof isSettled): void {
  isSettled = rule;
}

export const keepsContent = (key: string): Promise<boolean> => isSettled(key);

export function checkKey(key: string): void {
  if (!isKey(key)) throw new Error(`No file can have the key ${JSON.stringify(key)}.`);
}
