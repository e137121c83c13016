import { setTimeout as sleep } from 'node:timers/promises';
import { randomId } from '#platform/shared/ids.ts';
import { serverRunning } from './running.ts';
import { serverPart } from './server-parts.ts';
import type { Driver } from './store/driver.ts';

/** The holder renews its lease; one that has run out may be taken by another. */
const lease = `now() + interval '30 seconds'`;
const renewalMs = 10_000;

/**
 * Runs work one at a time under this name, over all instances. For work that waits for the outside: a lock would hold its
 * transaction open for as long.
 */
export async function underLease<T>(name: string, work: () => Promise<T>): Promise<T> {
  const { transaction, server } = serverRunning();
  if (transaction) throw new Error('A transaction never waits for a lease: take a lock.');
  const holder = randomId();
  while (!(await takeLease(server.driver, name, holder))) await sleep(100);
  const renewing = setInterval(() => takeLease(server.driver, name, holder).catch(() => {}), renewalMs);
  try {
    return await work();
  } finally {
    clearInterval(renewing);
    await server.driver.query('DELETE FROM turns WHERE name = $1 AND holder = $2', [name, holder]);
  }
}

async function takeLease(driver: Driver, name: string, holder: string): Promise<boolean> {
  const taken = await driver.query(
    `INSERT INTO turns (name, holder, until) VALUES ($1, $2, ${lease})
     ON CONFLICT (name) DO UPDATE SET holder = $2, until = excluded.until WHERE turns.holder = $2 OR turns.until < now()
     RETURNING name`,
    [name, holder],
  );
  return taken.length > 0;
}

serverPart({
  name: 'leases',
  // The table keeps its first name: servers of earlier versions use it too.
  tables: `CREATE TABLE IF NOT EXISTS turns (name text PRIMARY KEY, holder text NOT NULL, until timestamptz NOT NULL)`,
  async start({ driver }) {
    // Nobody else uses the embedded store: the lease's holder was this process before its restart.
    if (driver.embedded) await driver.query('DELETE FROM turns');
  },
});
