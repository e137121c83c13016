import { createWriteStream } from 'node:fs';
import { mkdir, open, rename, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

export async function flush(path: string, mode = 'r+'): Promise<void> {
  const file = await open(path, mode);
  try {
    await file.sync();
  } finally {
    await file.close();
  }
}

/** Flushes the names in a folder to the disk. Windows knows no such thing. */
export async function flushFolder(folder: string): Promise<void> {
  if (process.platform !== 'win32') await flush(folder, 'r');
}

/** Writes a file that is there whole, also after a power cut, or not at all. `half` is its place until then. */
export async function writeWhole(path: string, body: Uint8Array | string | Readable, half: string): Promise<void> {
  try {
    const source = body instanceof Readable ? body : Readable.from([body], { objectMode: false });
    await pipeline(source, createWriteStream(half, { flush: true }));
    await mkdir(dirname(path), { recursive: true });
    await rename(half, path);
    await flushFolder(dirname(path));
  } finally {
    await rm(half, { force: true });
  }
}
