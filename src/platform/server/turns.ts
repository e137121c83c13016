import { setTimeout as sleep } from 'node:timers/promises';
import { randomId } from '#platform/shared/ids.ts';
import { serverPart } from './parts.ts';
import { serverRunning } from './running.ts';
import type { Driver } from './store/driver.ts';

/** Whoever has the turn renews this; others take it when nobody does. */
const lease = `now() + interval '30 seconds'`;
const renewalMs = 10_000;

/**
 * Runs work that waits for the outside, which no lock may cover: one at a time under this name, over all instances.
 * Others wait for their turn.
 */
export async function inTurn<T>(name: string, work: () => Promise<T>): Promise<T> {
  const { unit, server } = serverRunning();
  if (unit) throw new Error('A transaction never waits for a turn: take a lock.');
  const holder = randomId();
  while (!(await takeTurn(server.driver, name, holder))) await sleep(100);
  const renewing = setInterval(() => takeTurn(server.driver, name, holder).catch(() => {}), renewalMs);
  try {
    return await work();
  } finally {
    clearInterval(renewing);
    await server.driver.query('DELETE FROM turns WHERE name = $1 AND holder = $2', [name, holder]);
  }
}

async function takeTurn(driver: Driver, name: string, holder: string): Promise<boolean> {
  const taken = await driver.query(
    `INSERT INTO turns (name, holder, until) VALUES ($1, $2, ${lease})
     ON CONFLICT (name) DO UPDATE SET holder = $2, until = excluded.until WHERE turns.holder = $2 OR turns.until < now()
     RETURNING name`,
    [name, holder],
  );
  return taken.length > 0;
}

serverPart({
  name: 'turns',
  tables: `CREATE TABLE IF NOT EXISTS turns (name text PRIMARY KEY, holder text NOT NULL, until timestamptz NOT NULL)`,
  async start({ driver }) {
    // Nobody else uses the embedded store: whoever had a turn is dead.
    if (driver.embedded) await driver.query('DELETE FROM turns');
  },
});
