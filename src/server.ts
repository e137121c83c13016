import { join, resolve } from 'node:path';
import '#model/all.server.ts';
import { exampleAddress } from '#model/example/example-customer.server.ts';
import '#model/first-start.server.ts';
import '#platform/server/client-files.ts';
import { lockFolder } from '#platform/server/folder-lock.ts';
import { log, logFault } from '#platform/server/log.ts';
import { Server } from '#platform/server/server.ts';
import { readDeployment } from '#platform/server/settings.ts';
import { requireSharedFolder } from '#platform/server/shared-folder.ts';
import type { Driver } from '#platform/server/store/driver.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import type { Failure } from '#platform/shared/failures.ts';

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
  return openEmbedded({ folder: join(data, 'database') });
}

// One forgotten promise must not end everybody's game.
process.on('unhandledRejection', error => logFault('Work that nobody waited for failed', error));

const starting = start();

let isStopping = false;
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, async () => {
    // Whoever asks twice doesn't want to wait.
    if (isStopping) process.exit(1);
    isStopping = true;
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
  process.exit(1);
}
