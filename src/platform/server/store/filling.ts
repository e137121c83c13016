import { setTimeout as sleep } from 'node:timers/promises';
import { serverNow } from '#platform/shared/clock.ts';
import { allCollections } from '#platform/shared/collection.ts';
import { job } from '../jobs.ts';
import { logFault } from '../log.ts';
import { serverRunning } from '../running.ts';
import { serverPart } from '../server-parts.ts';
import { brokenIndex, type Driver, isConflict } from './driver.ts';
import { derived, fillerName, type Layout, layoutOf } from './schema.ts';

/**
 * A new index on a table that holds documents already gets its column at once and its values in small steps, while games
 * go on. Until it has them all, nobody searches by it.
 */
serverPart({
  name: 'filling',
  async start({ bus, driver }) {
    bus.hear('filled', () => noteUnfilled(driver));
    if (await noteUnfilled(driver)) await fill.schedule('fill columns', new Date(serverNow()), undefined);
    // By now no server is left that doesn't know these columns.
    const old = await driver.query(
      `DELETE FROM filling WHERE filled < now() - interval '1 day' RETURNING collection, path`,
    );
    for (const { collection, path } of old) {
      await driver.script(`DROP FUNCTION IF EXISTS ${fillerName(collection as string, path as string)} CASCADE`);
    }
  },
});

interface Column {
  layout: Layout;
  path: string;
}

interface Filling extends Column {
  /** The next page of the table, and how many are taken at once. */
  page: number;
  pages: number;
  /** Rows that had another value. */
  changed: number;
  /** Where the table lies: when it is written anew as a whole, its rows have other places. */
  file?: number;
}

const layouts = () => allCollections().map(layoutOf);

async function columnsToFill(driver: Driver): Promise<Column[]> {
  const byName = new Map(layouts().map(layout => [layout.name, layout]));
  const rows = await driver.query('SELECT collection, path FROM filling WHERE filled IS NULL');
  return rows.flatMap(({ collection, path }) => {
    const layout = byName.get(collection as string);
    return layout?.columns.has(path as string) ? { layout, path: path as string } : [];
  });
}

/** Notes which columns lack values, and gives whether there are any. */
async function noteUnfilled(driver: Driver): Promise<boolean> {
  const found = await columnsToFill(driver);
  for (const { unfilled } of layouts()) unfilled.clear();
  for (const { layout, path } of found) layout.unfilled.add(path);
  return found.length > 0;
}

/** About so many. */
const rowsAtOnce = 50;
const mostPages = 16;
/** No page holds more rows. */
const mostLines = 291;
const pauseMs = 20;

const fill = job(
  'fill columns',
  async () => {
    const { driver, bus } = serverRunning().server;
    for (const one of await columnsToFill(driver)) {
      await fillColumn(driver, one);
      await driver.query('UPDATE filling SET filled = now() WHERE collection = $1 AND path = $2', [
        one.layout.name,
        one.path,
      ]);
      await noteUnfilled(driver);
      await bus.tell('filled', null);
    }
  },
  { outside: 'database' },
);

/** Sets right what the column holds, while games go on. Gives how many rows had another value. */
export async function fillColumn(driver: Driver, column: Column): Promise<number> {
  const filling: Filling = { ...column, page: 0, pages: 1, changed: 0 };
  while (await fillSome(driver, filling)) await sleep(pauseMs);
  return filling.changed;
}

/** Fills the column row by row, but for records whose value has to be unique and belongs to another one already. */
async function fillEach(driver: Driver, { layout, path, page, pages }: Filling): Promise<void> {
  const column = layout.columns.get(path)?.column;
  const rows = await driver.query(`SELECT _id FROM ${layout.table} WHERE ${isOnPages}`, [page, pages]);
  for (const { _id } of rows) {
    await driver
      .query(`UPDATE ${layout.table} SET ${column} = ${derived(layout, path)} WHERE _id = $1`, [_id])
      .catch(error => {
        if (!brokenIndex(error)) throw error;
        logFault("A record can't be found by a value that another one has", error, { id: _id, path });
      });
  }
}

/** Says that a row lies on one of $2 pages from page $1 on. */
const isOnPages = `ctid = ANY (ARRAY(
  SELECT format('(%s,%s)', page, line)::tid
  FROM generate_series($1::int, $1::int + $2::int - 1) AS page, generate_series(1, ${mostLines}) AS line))`;

/**
 * Fills the column in some pages of the table, and gives whether there may be more. By pages the old rows lie together,
 * and the embedded database reclaims them quickly. A row that moves meanwhile was written with all of its columns.
 */
async function fillSome(driver: Driver, filling: Filling): Promise<boolean> {
  const { layout, path, page, pages } = filling;
  const column = layout.columns.get(path)?.column;
  const value = derived(layout, path);
  // The value is taken from the row as it stands once it is locked: somebody may be changing it.
  try {
    const [row] = await driver.query(
      `WITH batch AS (SELECT _id FROM ${layout.table} WHERE ${isOnPages}),
        filled AS (UPDATE ${layout.table} SET ${column} = ${value}
          WHERE _id = ANY (ARRAY(SELECT _id FROM batch)) AND ${column} IS DISTINCT FROM ${value} RETURNING _id)
      SELECT (SELECT count(*) FROM batch) AS rows, (SELECT count(*) FROM filled) AS changed, pg_relation_filenode($3::regclass)::bigint AS file,
        pg_relation_size($3::regclass) / current_setting('block_size')::int AS length`,
      [page, pages, layout.table],
    );
    const { rows, changed, file, length } = row as { rows: number; changed: number; file: number; length: number };
    const isMoved = filling.file !== undefined && filling.file !== file;
    const fitting = Math.round((pages * rowsAtOnce) / Math.max(rows, 1));
    Object.assign(filling, {
      file,
      changed: filling.changed + changed,
      page: isMoved ? 0 : page + pages,
      pages: Math.max(1, Math.min(fitting, 2 * pages, mostPages)),
    });
    return filling.page < length;
  } catch (error) {
    if (brokenIndex(error)) {
      await fillEach(driver, filling);
      filling.page += pages;
    } else if (!isConflict(error)) throw error;
    // A game that locked the same rows goes first.
  }
  return true;
}
