import { setTimeout as sleep } from 'node:timers/promises';
import { repeatingJob } from './jobs.ts';
import { logFault } from './log.ts';
import { every, everyNight } from './rhythms.ts';
import { serverRunning } from './running.ts';
import type { Server } from './server.ts';
import { serverPart } from './server-parts.ts';
import type { Driver, Row } from './store/driver.ts';

// A PostgreSQL server frees space and counts its rows by itself. The embedded one would grow with each change, and plan
// by tables long gone. While it looks through a table everybody waits: so it is given little at once, and often.

/** Bytes of new, changed and removed rows after which a table is looked through. That takes some 0.05 s. */
const mostWaiting = 10_000_000;

/** Seconds between looks: a busy server writes some 5 MB in this time, and 40 MB while it fills a new column. */
const secondsBetweenLooks = 10;

/** Runs one step, then lets others have their turn: an answer takes several questions to the database. */
async function inTurn(driver: Driver, step: string): Promise<void> {
  const start = performance.now();
  await driver.script(step);
  await sleep(performance.now() - start);
}

const nameAndSize = 'relid::regclass::text AS name, pg_relation_size(relid) AS size';

/** Frees what a table no longer needs. Long values lie in a table of their own, which has its own turn. */
async function reclaim(driver: Driver, { name, size }: Row): Promise<void> {
  await inTurn(driver, `VACUUM (PROCESS_TOAST false) ${name}`);
  // Each long table goes to the disk by itself: all of them together would take longer than anybody likes to wait.
  if ((size as number) > 1_000_000) await inTurn(driver, 'CHECKPOINT');
}

/**
 * Transactions after which old rows are marked as such, also where nothing changes: their numbers come round one day.
 */
const mostTransactions = 50_000_000;

/** Frees space at night also in tables where little has changed, and renews the numbers by which the database plans. */
export async function reclaimSpace(): Promise<void> {
  const { driver } = serverRunning().server;
  if (!driver.embedded) return;
  await driver.query('SELECT pg_stat_force_next_flush()');
  const tables = await driver.query(
    `SELECT ${nameAndSize}, relkind <> 't' AND n_mod_since_analyze > 0 AS is_planned_anew
     FROM pg_stat_all_tables JOIN pg_class ON oid = relid
     WHERE n_dead_tup + n_ins_since_vacuum + n_mod_since_analyze > 0 OR age(relfrozenxid) > ${mostTransactions}`,
  );
  for (const table of tables) {
    await reclaim(driver, table);
    if (table.is_planned_anew) await inTurn(driver, `ANALYZE ${table.name}`);
  }
}

repeatingJob('reclaim space', everyNight, reclaimSpace, { outside: 'database' });

export async function reclaimMuch({ driver }: Server): Promise<void> {
  const tables = await driver.query(
    `SELECT ${nameAndSize} FROM pg_stat_all_tables
     WHERE pg_relation_size(relid)::float * (n_dead_tup + n_ins_since_vacuum) > ${mostWaiting}::float * (n_dead_tup + n_live_tup)`,
  );
  for (const table of tables) await reclaim(driver, table);
}

// This is no job: each run of one is written down, on an idle server, too.
async function keepLooking(server: Server, signal: AbortSignal): Promise<void> {
  while (!signal.aborted) {
    await sleep(secondsBetweenLooks * 1000, undefined, { signal, ref: false }).catch(() => {});
    if (signal.aborted) return;
    await reclaimMuch(server).catch(error => logFault('Space could not be reclaimed', error));
  }
}

const looking = new WeakMap<Server, { end: AbortController; ended: Promise<void> }>();
serverPart({
  name: 'reclaim space',
  start(server) {
    if (!server.driver.embedded) return;
    const end = new AbortController();
    looking.set(server, { end, ended: keepLooking(server, end.signal) });
  },
  stop(server) {
    const { end, ended } = looking.get(server) ?? {};
    end?.abort();
    return ended;
  },
});

/**
 * Looks anew at tables that were almost empty at night. They are searched row by row, and prepared statements keep to
 * that when thousands of rows have come, until the database looks at them again.
 */
export async function planAnew(): Promise<void> {
  const { driver } = serverRunning().server;
  if (!driver.embedded) return;
  const grown = await driver.query(
    `SELECT oid::regclass::text AS name FROM pg_class
     WHERE relkind = 'r' AND relpages BETWEEN 1 AND 9 AND pg_relation_size(oid) > 20 * 8192`,
  );
  for (const { name } of grown) await driver.script(`ANALYZE ${name}`);
}

repeatingJob('plan anew', every(60), planAnew, { outside: 'database' });
