// Copies the records of the embedded database into the empty one that DATABASE_URL names, while the server is stopped.
import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import '#model/all.server.ts';
import { lockFolder } from '#platform/server/folder-lock.ts';
import { readDeployment } from '#platform/server/settings.ts';
import { copyRecords } from '#platform/server/store/copy-records.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { Failure, reasonOf } from '#platform/shared/failures.ts';

// Set before the databases are opened, so that local times in this process are UTC while records
// are read and written.
process.env.TZ = 'UTC';

try {
  const { data, databaseUrl } = readDeployment(process.env);
  if (!databaseUrl) throw new Failure('settings', 'DATABASE_URL has to name an empty PostgreSQL database');
  const folder = join(data, 'database');
  // PostgreSQL keeps this file at the top of each data directory, so its absence shows that the
  // folder holds no database to copy.
  if (!existsSync(join(folder, 'PG_VERSION')))
    throw new Failure('settings', `There is no database in ${resolve(data)}`);
  // The lock comes before either database is opened: if it can't be had, the copy ends with
  // neither touched.
  await lockFolder(data);
  const [from, to] = [await openEmbedded({ folder }), await openPostgres(databaseUrl)];
  const { copied, left } = await copyRecords(from, to);
  for (const [table, count] of left)
    console.log(`${count} records of ${table} stay behind: this version has no use for them`);
  console.log(`${copied} records copied. The folder stays as it is.`);
  await Promise.all([from.close(), to.close()]);
} catch (error) {
  console.error(`The records could not be copied: ${reasonOf(error)}`);
  // Only sets the code, which the exit below then uses. That exit also ends the process when a
  // failure has left a connection open.
  process.exitCode = 1;
}
process.exit();
