import { mkdirSync } from 'node:fs';
import { PGlite } from '@electric-sql/pglite';
import type { Driver, Row } from './driver.ts';

const asText = (value: string) => value;
// json and jsonb stay text: the store reads them itself.
const parsers = { 114: asText, 3802: asText, 20: Number };

/** PostgreSQL inside this process, with its files in a folder, or in memory (from a dump, which is quicker). */
export async function openEmbedded(
  place: { folder: string } | { dump?: Blob },
): Promise<Driver & { dump(): Promise<Blob> }> {
  if ('folder' in place) mkdirSync(place.folder, { recursive: true });
  const database = await PGlite.create({
    ...('folder' in place ? { dataDir: place.folder } : { loadDataDir: place.dump }),
    parsers,
  });

  // A transaction has the database for itself; whoever comes meanwhile waits in line.
  let last: Promise<void> = Promise.resolve();
  const turn = async (): Promise<() => void> => {
    const before = last;
    let done = () => {};
    last = new Promise(resolve => {
      done = resolve;
    });
    await before;
    return done;
  };
  const run = async (sql: string, values: readonly unknown[] = []) =>
    (await database.query<Row>(sql, values as unknown[])).rows;

  return {
    embedded: true,
    async query(sql, values) {
      const done = await turn();
      try {
        return await run(sql, values);
      } finally {
        done();
      }
    },
    async script(sql) {
      const done = await turn();
      try {
        await database.exec(sql);
      } finally {
        done();
      }
    },
    async begin() {
      const done = await turn();
      const end = async (sql: string) => {
        try {
          await database.exec(sql);
        } finally {
          done();
        }
      };
      try {
        await database.exec('BEGIN');
      } catch (error) {
        done();
        throw error;
      }
      return { query: run, commit: () => end('COMMIT'), rollback: () => end('ROLLBACK') };
    },
    async listen() {},
    async close() {
      const done = await turn();
      await database.close().finally(done);
    },
    dump: () => database.dumpDataDir('none') as Promise<Blob>,
  };
}
