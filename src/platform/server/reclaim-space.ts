import { repeatingJob } from './jobs.ts';
import { every, everyNight } from './rhythms.ts';
import { serverRunning } from './running.ts';

/** A PostgreSQL server does this by itself. The embedded one would grow with each change, and plan by tables long gone. */
export async function reclaimSpace(): Promise<void> {
  const { driver } = serverRunning().server;
  if (!driver.embedded) return;
  const tables = await driver.query(`SELECT oid::regclass::text AS name FROM pg_class WHERE relkind IN ('r', 'm')`);
  // Between two tables others have their turn.
  for (const { name } of tables) await driver.script(`VACUUM (ANALYZE) ${name}`);
}

repeatingJob('reclaim space', everyNight, reclaimSpace, { outside: 'database' });

/** Bytes of changed and removed rows that may wait for the night. To reclaim so many keeps others waiting for 0.15 s. */
const mostUntilNight = 30_000_000;

/** Who saves a long record again and again would fill the disk within an hour. */
export async function reclaimMuch(): Promise<void> {
  const { driver } = serverRunning().server;
  if (!driver.embedded) return;
  // Long values lie in a table of their own, which belongs to that of their records.
  const tables = await driver.query(
    `SELECT DISTINCT coalesce(owner.oid, used.relid)::regclass::text AS name FROM pg_stat_all_tables used
     LEFT JOIN pg_class owner ON owner.reltoastrelid = used.relid
     WHERE n_dead_tup > 0 AND pg_relation_size(used.relid) * n_dead_tup / (n_dead_tup + n_live_tup) > ${mostUntilNight}`,
  );
  for (const { name } of tables) await driver.script(`VACUUM ${name}`);
}

repeatingJob('reclaim much', every(60), reclaimMuch, { outside: 'database' });

/**
 * What was almost empty at night is searched row by row, and prepared statements keep to that when thousands of rows have
 * come. Looking at such a table again makes them use its indexes.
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
