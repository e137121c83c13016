import { allCollections } from '#platform/shared/collection.ts';
import { Failure } from '#platform/shared/failures.ts';
import { serverParts } from '../server-parts.ts';
// The server brings all of its parts, each of which has tables.
import '../server.ts';
import type { Driver, Queryable } from './driver.ts';
import { layoutOf, prepareTables } from './schema.ts';

/** They travel as one text, which so many of the longest records still fit into. */
const rowsAtOnce = 20;

interface Table {
  name: string;
  /** The columns by name, with their types. */
  columns: Record<string, string>;
}

/** The tables of the system, without those of the database itself. */
async function tablesOf(database: Queryable): Promise<Map<string, Table>> {
  const rows = await database.query(
    `SELECT c.oid::regclass::text AS name, json_object_agg(quote_ident(attname), format_type(atttypid, atttypmod)) AS columns
     FROM pg_class c JOIN pg_attribute ON attrelid = c.oid AND attnum > 0 AND NOT attisdropped
     WHERE relkind = 'r' AND relnamespace = current_schema()::regnamespace GROUP BY c.oid`,
  );
  return new Map(
    rows.map(row => [row.name as string, { name: row.name as string, columns: JSON.parse(row.columns as string) }]),
  );
}

/** Copies the rows of one table as texts, which every version reads alike. Gives their number. */
async function copyTable(from: Queryable, to: Queryable, table: Table, cursor: string): Promise<number> {
  const names = Object.keys(table.columns);
  const places = names.map((_, i) => `c${i}`);
  await from.query(
    `DECLARE ${cursor} CURSOR FOR SELECT ${names.map((name, i) => `${name}::text AS c${i}`)} FROM ${table.name}`,
  );
  let count = 0;
  for (;;) {
    const rows = await from.query(`FETCH ${rowsAtOnce} FROM ${cursor}`);
    if (!rows.length) break;
    await to.query(
      `INSERT INTO ${table.name} (${names}) SELECT ${names.map((name, i) => `c${i}::${table.columns[name]}`)}
       FROM unnest(${places.map((_, i) => `$${i + 1}::text[]`)}) AS copied(${places})`,
      places.map(place => rows.map(row => row[place])),
    );
    count += rows.length;
  }
  await from.query(`CLOSE ${cursor}`);
  return count;
}

/**
 * Copies everything that a database holds into an empty one, whole or not at all, and gives the number of records. Tables
 * that this version has no use for are named, with theirs.
 */
export async function copyRecords(from: Driver, to: Driver): Promise<{ copied: number; left: Map<string, number> }> {
  const collections = allCollections();
  const others = serverParts().flatMap(({ tables }) => tables ?? []);
  for (const database of [from, to]) await prepareTables(database, collections, others);
  const wanted = await tablesOf(to);
  for (const collection of collections) {
    if (collection.options.unstored) continue;
    const [row] = await to.query(`SELECT EXISTS (SELECT FROM ${layoutOf(collection).table}) AS holds`);
    if (row?.holds)
      throw new Failure('not-empty', 'The database of DATABASE_URL holds records already: name an empty one');
  }
  const reading = await from.begin();
  const writing = await to.begin();
  const left = new Map<string, number>();
  let copied = 0;
  try {
    // Copying long records one after the other may take its time.
    await writing.query('SET LOCAL idle_in_transaction_session_timeout = 0');
    for (const [i, { name }] of [...(await tablesOf(reading)).values()].entries()) {
      const table = wanted.get(name);
      if (table) {
        await writing.query(`DELETE FROM ${name}`);
        copied += await copyTable(reading, writing, table, `copying${i}`);
        continue;
      }
      const [row] = await reading.query(`SELECT count(*) AS count FROM ${name}`);
      if (row?.count) left.set(name, row.count as number);
    }
    const [versions] = await reading.query('SELECT last_value AS last FROM versions');
    await writing.query(`SELECT setval('versions', $1)`, [versions?.last]);
    await writing.commit(() => {});
  } catch (error) {
    await writing.rollback();
    throw error;
  } finally {
    await reading.rollback();
  }
  await to.script('ANALYZE');
  return { copied, left };
}
