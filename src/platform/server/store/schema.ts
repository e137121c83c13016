import { setTimeout as sleep } from 'node:timers/promises';
import type { CollectionInfo } from '#platform/shared/collection.ts';
import { valueAt } from '#platform/shared/filters.ts';
import { type Driver, isConflict } from './driver.ts';
import { keyFunctions, keyOf } from './keys.ts';
import { keptUp, keptUpBefore, nameOfColumn, noteKeptUp } from './upkeep.ts';

/** How a collection lies in its table: a column for each path that is searched and for each heavy branch. */
export interface Layout {
  readonly name: string;
  /** The table's name, quoted. */
  readonly table: string;
  /** Column by path; lists have their values' keys in an array. */
  readonly columns: ReadonlyMap<string, { column: string; list: boolean }>;
  /** Paths whose columns have no index. */
  readonly compared: readonly string[];
  /** Paths whose columns don't have all values yet. */
  readonly unfilled: Set<string>;
  readonly heavy: readonly { path: string; keys: readonly string[]; column: string }[];
  /** Paths of lists that are read without the fields that nobody asks for. */
  readonly inParts: readonly string[];
  /** A column holds the length of each document. */
  readonly measured: boolean;
}

export const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`;

export const indexOf = (collection: string, path: string): string => `${collection}_${path}`;

const layouts = new WeakMap<CollectionInfo, Layout>();

export function layoutOf(collection: CollectionInfo): Layout {
  let layout = layouts.get(collection);
  if (!layout) {
    const { indexes = [], compared = [], unique = [], heavy = [], inParts = [] } = collection.options;
    const { partitioned, measured = false } = collection.options;
    const paths = new Set([
      ...(partitioned ? ['_groupId[]'] : []),
      ...indexes,
      ...compared,
      ...unique.flatMap(set => set.split(',')),
    ]);
    layout = {
      name: collection.name,
      table: quoted(collection.name),
      columns: new Map(
        [...paths].map(path => {
          const list = path.endsWith('[]');
          const plain = list ? path.slice(0, -2) : path;
          return [plain, { column: quoted(`k_${plain}`), list }];
        }),
      ),
      compared,
      unfilled: new Set(),
      heavy: heavy.map(path => ({ path, keys: path.split('.'), column: quoted(`h_${path}`) })),
      inParts,
      measured,
    };
    layouts.set(collection, layout);
  }
  return layout;
}

export function columnValue(document: unknown, path: string, list: boolean): unknown {
  const value = valueAt(document, path);
  if (!list) return keyOf(value);
  return Array.isArray(value) ? value.map(keyOf) : [keyOf(value)];
}

// Writing a document takes half the time with lz4, which a few servers are built without.
const compressQuickly = `CREATE OR REPLACE PROCEDURE pg_temp.compress_quickly(tbl text, col text) LANGUAGE plpgsql AS $$
  BEGIN EXECUTE format('ALTER TABLE %s ALTER COLUMN %s SET COMPRESSION lz4', tbl, col);
  EXCEPTION WHEN feature_not_supported THEN NULL; END $$`;

/** A column's value by the rest of its row. */
export const derived = (layout: Layout, path: string): string =>
  `${layout.columns.get(path)?.list ? 'value_keys' : 'value_key'}(${jsonAt(layout, path)})`;

export const fillerName = (collection: string, path: string): string => quoted(`fill ${collection} ${path}`);

/** Fills a column in what servers of the version before write: they don't know it yet. */
const fillByTrigger = (layout: Layout, path: string, column: string) => {
  const name = fillerName(layout.name, path);
  return `CREATE OR REPLACE FUNCTION ${name}() RETURNS trigger LANGUAGE plpgsql AS $fill$ BEGIN
      NEW.${column} := (SELECT ${derived(layout, path)} FROM (SELECT NEW.*) AS written); RETURN NEW; END $fill$;
    CREATE OR REPLACE TRIGGER ${name} BEFORE INSERT OR UPDATE ON ${layout.table} FOR EACH ROW EXECUTE FUNCTION ${name}()`;
};

/** Columns that lack values, and all that an older release may have left as it was (`upkeep.ts`). */
const lists = `
  CREATE TABLE IF NOT EXISTS filling (collection text, path text, reached text NOT NULL DEFAULT '',
    filled timestamptz, PRIMARY KEY (collection, path));
  CREATE TABLE IF NOT EXISTS doubtful (name text PRIMARY KEY, since timestamptz NOT NULL DEFAULT now(), done timestamptz)`;

/**
 * Whether all that this statement would make is there. To ask for an index or a column once more waits for all who change
 * the table, and others for that.
 */
function isMade(statement: string, present: ReadonlySet<unknown>): boolean {
  const [, index] = /^\s*CREATE INDEX IF NOT EXISTS (\w+)/.exec(statement) ?? [];
  const [, table] = /^\s*ALTER TABLE (\w+)/.exec(statement) ?? [];
  const added = Array.from(statement.matchAll(/ADD COLUMN IF NOT EXISTS (\w+)/g), ([, column]) => `${table}.${column}`);
  const made = index ? [`index ${index}`] : added;
  return made.length > 0 && made.every(name => present.has(name));
}

/**
 * Brings the tables up to what the collections ask for, and makes the `others` that are missing. Columns for new indexes
 * are filled from the documents: at once where their values have to be unique, else later (`filling.ts`).
 */
export async function prepareTables(
  driver: Driver,
  collections: readonly CollectionInfo[],
  others: readonly string[],
): Promise<void> {
  const stored = collections.filter(collection => !collection.options.unstored);
  const present = new Set(
    (
      await driver.query(`SELECT table_name || '.' || column_name AS name FROM information_schema.columns
      WHERE table_schema = current_schema()
      UNION ALL SELECT 'index ' || indexname FROM pg_indexes WHERE schemaname = current_schema()`)
    ).map(row => row.name),
  );
  const before = await keptUpBefore(driver);
  const kept = keptUp();
  const isOld = stored.some(({ name }) => present.has(`${name}._id`));
  const doubtful = isOld ? kept.filter(name => !before?.has(name)) : [];
  const script = [keyFunctions, compressQuickly, 'CREATE SEQUENCE IF NOT EXISTS versions', lists];
  for (const collection of stored) {
    const layout = layoutOf(collection);
    const { name, table, columns, compared, heavy, measured } = layout;
    const { unique = [] } = collection.options;
    // Only missing tables and columns are asked for: looking at a table in this way waits for its games, and others for
    // that. Another instance that starts just now may make the same first.
    const isNew = !present.has(`${name}._id`);
    const compress = (column: string) => `CALL pg_temp.compress_quickly('${table}', '${column}')`;
    if (isNew) {
      script.push(`CREATE TABLE IF NOT EXISTS ${table} (_id text COLLATE "C" PRIMARY KEY,
        version bigint NOT NULL DEFAULT nextval('versions'), doc json NOT NULL)`);
      script.push(compress('doc'));
    }
    for (const { path, column } of heavy) {
      if (present.has(`${name}.h_${path}`)) continue;
      script.push(`ALTER TABLE ${table} ADD COLUMN IF NOT EXISTS ${column} json`, compress(column));
    }
    if (measured && !present.has(`${name}.letters`)) {
      script.push(`ALTER TABLE ${table} ADD COLUMN IF NOT EXISTS letters int`);
    }
    const index = (indexName: string, on: string, unique = '') => {
      if (present.has(`index ${indexName}`)) return;
      script.push(`CREATE ${unique} INDEX IF NOT EXISTS ${quoted(indexName)} ON ${table} ${on}`);
    };
    for (const [path, { column, list }] of columns) {
      const columnName = nameOfColumn(name, path);
      kept.push(columnName);
      const isThere = present.has(`${name}.k_${path}`);
      const isUnique = unique.some(set => set.split(',').includes(path));
      if (!isThere) {
        script.push(`ALTER TABLE ${table} ADD COLUMN IF NOT EXISTS ${column} ${list ? 'text[]' : 'text COLLATE "C"'}`);
        if (isUnique) script.push(`UPDATE ${table} SET ${column} = ${derived(layout, path)}`);
      }
      const isKeptUp = isNew || (isThere && before?.has(columnName));
      // Where nobody knows which columns an older release has left alone, all go on being searched.
      if (isThere && !isKeptUp && (isUnique || !before)) doubtful.push(columnName);
      else if (!isKeptUp && !isUnique) {
        script.push(
          `INSERT INTO filling VALUES ('${name}', '${path}') ON CONFLICT (collection, path) DO UPDATE SET filled = NULL`,
        );
        if (!driver.embedded) script.push(fillByTrigger(layout, path, column));
      }
      if (!compared.includes(path)) index(indexOf(name, path), list ? `USING gin (${column})` : `(${column})`);
    }
    for (const set of unique) {
      const parts = set.split(',').map(path => columns.get(path)?.column);
      index(`${name}!${set}`, `(${parts.join(', ')})`, 'UNIQUE');
    }
  }
  // Games hold their records when they ask for a job: so what all of them share comes last.
  script.push(...others.flatMap(other => other.split(';')).filter(statement => !isMade(statement, present)));
  const name = (one: string) => `('${one.replaceAll("'", "''")}')`;
  if (doubtful.length) {
    script.push(`INSERT INTO doubtful (name) VALUES ${doubtful.map(name).join()}
      ON CONFLICT (name) DO UPDATE SET since = now(), done = NULL`);
  }
  script.push(noteKeptUp(kept));
  await afterConflicts(() => driver.script(`BEGIN; SELECT pg_advisory_xact_lock(1); ${script.join(';\n')}; COMMIT;`));
}

/** A game and a start may wait for each other: the database ends one of them, which then tries again. */
async function afterConflicts(work: () => Promise<void>): Promise<void> {
  for (let tries = 1; ; tries++) {
    try {
      return await work();
    } catch (error) {
      if (!isConflict(error) || tries === 8) throw error;
      await sleep(Math.random() * 10 * 2 ** tries);
    }
  }
}

/** Where a row has the value at a path, as JSON. */
export function jsonAt(layout: Layout, path: string): string {
  const branch = layout.heavy.find(heavy => path === heavy.path || path.startsWith(`${heavy.path}.`));
  if (!branch) return `(doc #> ${pathLiteral(path)})`;
  const rest = path.slice(branch.path.length + 1);
  const apart = rest ? `${branch.column} #> ${pathLiteral(rest)}` : branch.column;
  // A branch that was stored before it was heavy moves to its column with the next change.
  return `coalesce(${apart}, doc #> ${pathLiteral(path)})`;
}

export const pathLiteral = (path: string) =>
  `'{${path
    .split('.')
    .map(key => JSON.stringify(key))
    .join(',')
    .replaceAll("'", "''")}}'`;
