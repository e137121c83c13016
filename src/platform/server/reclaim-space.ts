import { repeatingJob } from './jobs.ts';
import { everyNight } from './rhythms.ts';
import { serverRunning } from './running.ts';

/** A PostgreSQL server does this by itself. The embedded one would grow with each change, and plan by tables long gone. */
export async function reclaimSpace(): Promise<void> {
  const { driver } = serverRunning().server;
  if (!driver.embedded) return;
  const tables = await driver.query(`SELECT oid::regclass::text AS name FROM pg_class WHERE relkind IN ('r', 'm')`);
  // Between two tables others have their turn.
  for (const { name } of tables) await driver.script(`VACUUM (ANALYZE) ${name}`);
}

repeatingJob('reclaim space', everyNight, reclaimSpace, { outside: true });
