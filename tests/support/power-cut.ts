import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';

interface Flushed {
  bytes: Buffer;
  /** The number of flushes that had begun: one that began earlier may end later. */
  begun: number;
}

/** The content of each file that is on the disk for certain, by the file's number. */
const held = new Map<number, Flushed>();
let flushes = 0;

/** Notes from now on each file that this process flushes to the disk. */
export async function watchFlushes(): Promise<void> {
  const { fsync, fsyncSync } = fs;
  const begin = (file: number) => {
    const found = fs.fstatSync(file);
    // Bytes that are written while the flush runs may come too late for it.
    const bytes = Buffer.alloc(found.isFile() ? found.size : 0);
    if (bytes.length) fs.readSync(file, bytes, 0, bytes.length, 0);
    const begun = ++flushes;
    return () => {
      if ((held.get(found.ino)?.begun ?? 0) < begun) held.set(found.ino, { bytes, begun });
    };
  };
  fs.fsyncSync = file => {
    const end = begin(file);
    fsyncSync(file);
    end();
  };
  fs.fsync = ((file: number, done: (error: Error | null) => void) => {
    const end = begin(file);
    fsync(file, error => {
      if (!error) end();
      done(error);
    });
  }) as typeof fsync;
  syncBuiltinESMExports();
  const file = await fs.promises.open('.');
  const files = Object.getPrototypeOf(file) as typeof file;
  const { sync } = files;
  files.sync = async function () {
    const end = begin(this.fd);
    await sync.call(this);
    end();
  };
  await file.close();
}

/**
 * Copies a folder as a power cut right now may leave it: of the files for which `isLate` is true only what was flushed,
 * of the others everything.
 */
export function copyAfterPowerCut(from: string, to: string, isLate: (path: string) => boolean): void {
  fs.mkdirSync(to, { recursive: true });
  for (const entry of fs.readdirSync(from, { withFileTypes: true })) {
    const source = join(from, entry.name);
    const target = join(to, entry.name);
    if (entry.isDirectory()) copyAfterPowerCut(source, target, isLate);
    else if (isLate(source)) fs.writeFileSync(target, held.get(fs.statSync(source).ino)?.bytes ?? '');
    else fs.copyFileSync(source, target);
  }
}
