import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import type { Driver } from './store/driver.ts';

/**
 * Servers on one database need one folder of files: otherwise each would miss the pictures that the others took in.
 * The first server gives folder and database a common name, and whoever comes with another folder is refused.
 */
export async function requireSharedFolder(driver: Driver, data: string): Promise<void> {
  const file = join(data, 'name');
  const fresh = randomId();
  await mkdir(data, { recursive: true });
  // Two that make the same table at once would get into each other's way.
  await driver.script(`SELECT pg_advisory_xact_lock(1);
    CREATE TABLE IF NOT EXISTS data_folder (is_only bool PRIMARY KEY DEFAULT true, name text)`);
  for (let tries = 1; ; tries++) {
    // An empty file is one that another server is just writing.
    const own = (await readFile(file, 'utf8').catch(() => '')).trim() || undefined;
    const [row] = await driver.query(
      'INSERT INTO data_folder (name) VALUES ($1) ON CONFLICT (is_only) DO UPDATE SET is_only = true RETURNING name',
      [own ?? fresh],
    );
    const name = row?.name as string;
    if (name === own) return;
    if (name === fresh) return writeFile(file, fresh);
    // Another server may have named the folder just now.
    if (own === undefined && tries < 25) await sleep(200);
    else throw new Failure('other-folder', refusal(resolve(data), resolve(file), name));
  }
}

const refusal = (folder: string, file: string, name: string) =>
  `The files of this database are not in ${folder}: let all servers share one folder, or set S3_BUCKET. ` +
  `If this folder is to take its place, write ${name} into ${file}`;
