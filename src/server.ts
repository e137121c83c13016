import { existsSync, readdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import '#model/all.server.ts';
import { exampleAddress } from '#model/example/example-customer.server.ts';
import { knownSettings } from '#model/known-settings.server.ts';
import { homeAddresses } from '#platform/server/addresses.ts';
import '#platform/server/client-files.ts';
import { lockFolder } from '#platform/server/folder-lock.ts';
import { log, logFault } from '#platform/server/log.ts';
import { checkMailServer } from '#platform/server/mail-check.ts';
import { Server } from '#platform/server/server.ts';
import { readDeployment } from '#platform/server/settings.ts';
import '#platform/server/reclaim-space.ts';
import { requireSharedFolder } from '#platform/server/shared-folder.ts';
import { keepTime } from '#platform/server/steady-clock.ts';
import { isFull, unusable } from '#platform/server/store/database-folder.ts';
import { DatabaseAway, type Driver } from '#platform/server/store/driver.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { nameOfDatabase, openPostgres } from '#platform/server/store/driver-postgres.ts';
import { Failure, reasonOf } from '#platform/shared/failures.ts';

/** The exit code by which the starter of this process knows that a new one may do better. */
const tryAgain = 75;

/** Milliseconds that running work gets to end. */
const patience = 8000;

async function start(): Promise<Server> {
  const { settings: given, databaseUrl, data, host, port } = readDeployment(process.env);
  const settings = knownSettings(given);
  const driver = databaseUrl ? await openSharedDatabase(databaseUrl) : await openOwnDatabase(data);
  if (databaseUrl && !settings.private.S3_BUCKET) await requireSharedFolder(driver, data);
  const server = new Server({ driver, settings, data });
  await keepTime(driver, () => server.sendAway());
  await server.start({ host, port });
  const here = `http://localhost:${new URL(server.url).port}`;
  // People who come back from a mail or a payment are signed in at this address, and not at one of numbers.
  server.url = here;
  log(`Ready at ${here}`, databaseUrl ? { database: nameOfDatabase(databaseUrl) } : { data: resolve(data) });
  server.runAside(() => checkMailServer(server));
  const { SERVER_URL = '' } = settings.public;
  const site = URL.canParse(SERVER_URL) ? SERVER_URL : here;
  console.log(`Manage games at ${site}/admin/login`);
  const example = await exampleAddress(server, site);
  if (example) console.log(`Play the example game: ${example}`);
  for (const address of SERVER_URL ? [] : homeAddresses(host)) {
    const nearby = `http://${address}:${new URL(here).port}`;
    console.log(`Phones and other computers in this network: ${nearby}/admin/login`);
    if (example) console.log(`  and the example game: ${await exampleAddress(server, nearby)}`);
  }
  return server;
}

async function openSharedDatabase(url: string): Promise<Driver> {
  try {
    return await openPostgres(url);
  } catch (error) {
    if (error instanceof Failure) throw error;
    const reason = reasonOf(error instanceof DatabaseAway ? error.cause : error);
    const example = 'postgres://user:password@host:5432/name';
    throw new Failure(
      'database',
      `DATABASE_URL leads to no database: ${reason}. Such an address looks like ${example}`,
    );
  }
}

const holdsAny = (folder: string) => existsSync(folder) && readdirSync(folder).length > 0;

async function openOwnDatabase(data: string): Promise<Driver> {
  const folder = join(data, 'database');
  try {
    // Two servers on the same files would lose changes without a word.
    await lockFolder(data);
    if (!holdsAny(folder) && holdsAny(join(data, 'files'))) throw unusable(data, 'it has files and no database');
    return await openEmbedded({
      folder,
      onEnd(reason) {
        console.error(`The database gave up, and the server ends: ${reason}`);
        process.exit(tryAgain);
      },
    });
  } catch (error) {
    throw error instanceof Failure ? error : unusable(data, reasonOf(error));
  }
}

// One forgotten promise must not end everybody's game.
process.on('unhandledRejection', error => logFault('Work that nobody waited for failed', error));

// Unfinished work may stand half done in memory. Stored records are whole, and a new server goes on with them.
process.on('uncaughtException', error => {
  logFault('The server ends by a fault', error);
  process.exit(tryAgain);
});

// The starter of this process would start the next one on the same port and folder.
process.on('disconnect', () => {
  log('The server ends: the process that started it has gone');
  process.exit(1);
});

const starting = start();

let isStopping = false;
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, async () => {
    // A second signal means that somebody doesn't want to wait.
    if (isStopping) process.exit(1);
    isStopping = true;
    log(`The server ends: ${signal}`);
    setTimeout(() => {
      log('It ends although some work still went on');
      process.exit(1);
    }, patience);
    await (await starting).close();
    process.exit();
  });
}

try {
  await starting;
} catch (error) {
  // Whoever starts the server can mend a failure with a code: settings, a port or a folder in use, a missing database.
  const { code, reason, message } = error as Partial<Failure>;
  console.error(code ? (reason ?? message) : error);
  process.exit(isFull(reasonOf(error)) ? tryAgain : 1);
}
