import type { Driver } from '#platform/server/store/driver.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { memoryDatabase } from '#platform/server/testing.ts';
import { type Postgres, postgresProgram, startPostgres } from './postgres.ts';

let postgres: Promise<Postgres> | undefined;

/** The two stores that the system runs on. `open` gives a fresh database; PostgreSQL is left out where it is missing. */
export const stores: { store: string; open: () => Promise<Driver> }[] = [
  { store: 'the embedded store', open: memoryDatabase },
  ...(postgresProgram ? [{ store: 'PostgreSQL', open: async () => openPostgres(await freshDatabase()) }] : []),
];

/** The URL of an empty database on a PostgreSQL server that ends with this process. */
export async function freshDatabase(): Promise<string> {
  postgres ??= startPostgres();
  return (await postgres).createDatabase();
}
