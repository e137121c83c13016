import { createWriteStream } from 'node:fs';
import { mkdir, rename, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

/** Writes a file that is there whole, also after a power cut, or not at all. `half` is its place until then. */
export async function writeWhole(path: string, body: Uint8Array | string | Readable, half: string): Promise<void> {
  try {
    const source = body instanceof Readable ? body : Readable.from([body], { objectMode: false });
    await pipeline(source, createWriteStream(half, { flush: true }));
    await mkdir(dirname(path), { recursive: true });
    await rename(half, path);
  } finally {
    await rm(half, { force: true });
  }
}
