import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import type { Driver } from './store/driver.ts';

const readName = async (file: string) => (await readFile(file, 'utf8').catch(() => '')).trim();

/**
 * Servers on one database need one folder of files: otherwise each would miss the pictures that the others took in.
 * The first server gives folder and database a common name, and whoever comes with another folder is refused.
 */
export async function requireSharedFolder(driver: Driver, data: string): Promise<void> {
  const file = join(data, 'name');
  const fresh = randomId();
  // The name that the database takes lies ready before: whoever comes next puts it in place, should this server end.
  const readyAs = (name: string) => `${file}.${name}`;
  await mkdir(data, { recursive: true });
  const own = await readName(file);
  if (!own) await writeFile(readyAs(fresh), fresh, { flush: true });
  // Two servers that make the same table at once would get into each other's way.
  await driver.script(`SELECT pg_advisory_xact_lock(1);
    CREATE TABLE IF NOT EXISTS data_folder (is_only bool PRIMARY KEY DEFAULT true, name text)`);
  const [row] = await driver.query(
    'INSERT INTO data_folder (name) VALUES ($1) ON CONFLICT (is_only) DO UPDATE SET is_only = true RETURNING name',
    [own || fresh],
  );
  const name = row?.name as string;
  if (name === own) return;
  await rename(readyAs(name), file).catch(() => {});
  await rm(readyAs(fresh), { force: true });
  // Another server may have put the name there just now, and shared folders tell such things late.
  for (let tries = 1; (await readName(file)) !== name; tries++) {
    if (own || tries === 25) throw new Failure('other-folder', refusal(resolve(data), resolve(file), name));
    await sleep(200);
  }
}

const refusal = (folder: string, file: string, name: string) =>
  `The files of this database are not in ${folder}: let all servers share one folder, or set S3_BUCKET. ` +
  `If this folder is to take its place, write ${name} into ${file}`;
