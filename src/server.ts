import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import '#model/all.server.ts';
import { exampleAddress } from '#model/example/example-customer.server.ts';
import '#model/first-start.server.ts';
import '#platform/server/client-files.ts';
import { lockFolder } from '#platform/server/folder-lock.ts';
import { log, logFault } from '#platform/server/log.ts';
import { Server } from '#platform/server/server.ts';
import { readDeployment } from '#platform/server/settings.ts';
import '#platform/server/reclaim-space.ts';
import { requireSharedFolder } from '#platform/server/shared-folder.ts';
import { isFull } from '#platform/server/store/database-folder.ts';
import type { Driver } from '#platform/server/store/driver.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { Failure, reasonOf } from '#platform/shared/failures.ts';

/** Tells whoever started this process that a new one may do better. */
const tryAgain = 75;

/** Running work gets this long to end. */
const patience = 8000;

async function start(): Promise<Server> {
  const { settings, databaseUrl, data, host, port } = readDeployment(process.env);
  const driver = databaseUrl ? await openPostgres(databaseUrl) : await openOwnDatabase(data);
  if (databaseUrl && !settings.private.S3_BUCKET) await requireSharedFolder(driver, data);
  const server = await new Server({ driver, settings, data }).start({ host, port });
  const site = `http://localhost:${new URL(server.url).port}`;
  log(`Ready at ${site}`, databaseUrl ? {} : { data: resolve(data) });
  const example = await exampleAddress(server, site);
  if (example) console.log(`Play the example game: ${example}`);
  return server;
}

/** Two servers on the same files would lose changes without a word. */
async function openOwnDatabase(data: string): Promise<Driver> {
  await lockFolder(data);
  const folder = join(data, 'database');
  if (!existsSync(folder) && existsSync(join(data, 'files'))) {
    throw new Failure(
      'incomplete-data',
      `The data folder ${resolve(data)} has files and no database, as after a copy that broke off. Copy it again, name the database in DATABASE_URL, or move the folder away to begin with an empty system.`,
    );
  }
  return openEmbedded({
    folder,
    onEnd(reason) {
      console.error(`The database gave up, and the server ends: ${reason}`);
      process.exit(tryAgain);
    },
  });
}

// One forgotten promise must not end everybody's game.
process.on('unhandledRejection', error => logFault('Work that nobody waited for failed', error));

// Whoever started this process would start the next one on the same port and folder.
process.on('disconnect', () => process.exit(1));

const starting = start();

let isStopping = false;
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, async () => {
    // Whoever asks twice doesn't want to wait.
    if (isStopping) process.exit(1);
    isStopping = true;
    setTimeout(() => process.exit(1), patience);
    await (await starting).close();
    process.exit();
  });
}

try {
  await starting;
} catch (error) {
  // Whoever starts the server can mend what has a code: settings, a port or a folder in use, a missing database.
  const { code, reason, message } = error as Partial<Failure>;
  console.error(code ? (reason ?? message) : error);
  process.exit(isFull(reasonOf(error)) ? tryAgain : 1);
}
