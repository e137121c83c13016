import type { CollectionInfo } from '#platform/shared/collection.ts';
import { valueAt } from '#platform/shared/filters.ts';
import type { Driver } from './driver.ts';
import { keyFunctions, keyOf } from './keys.ts';

/** How a collection lies in its table: a column for each indexed path and for each heavy branch. */
export interface Layout {
  readonly name: string;
  /** The table's name, quoted. */
  readonly table: string;
  /** Column by path; lists have their values' keys in an array. */
  readonly columns: ReadonlyMap<string, { column: string; list: boolean }>;
  readonly heavy: readonly { path: string; keys: readonly string[]; column: string }[];
}

const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`;

const layouts = new WeakMap<CollectionInfo, Layout>();

export function layoutOf(collection: CollectionInfo): Layout {
  let layout = layouts.get(collection);
  if (!layout) {
    const { indexes = [], unique = [], heavy = [], partitioned } = collection.options;
    const paths = new Set([
      ...(partitioned ? ['_groupId[]'] : []),
      ...indexes,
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
      heavy: heavy.map(path => ({ path, keys: path.split('.'), column: quoted(`h_${path}`) })),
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

/**
 * Brings the tables up to what the collections ask for, and makes the `others` that are missing. Columns for new indexes
 * are filled from the documents.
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
      WHERE table_schema = current_schema()`)
    ).map(row => row.name),
  );
  const script = [keyFunctions, compressQuickly, 'CREATE SEQUENCE IF NOT EXISTS versions', ...others];
  for (const collection of stored) {
    const { name, table, columns, heavy } = layoutOf(collection);
    script.push(`CREATE TABLE IF NOT EXISTS ${table} (_id text COLLATE "C" PRIMARY KEY,
      version bigint NOT NULL DEFAULT nextval('versions'), doc json NOT NULL)`);
    for (const { column } of heavy) script.push(`ALTER TABLE ${table} ADD COLUMN IF NOT EXISTS ${column} json`);
    for (const column of ['doc', ...heavy.map(branch => branch.column)]) {
      script.push(`CALL pg_temp.compress_quickly('${table}', '${column}')`);
    }
    for (const [path, { column, list }] of columns) {
      // Another instance that starts just now may do the same first.
      if (!present.has(`${name}.k_${path}`)) {
        script.push(
          `ALTER TABLE ${table} ADD COLUMN IF NOT EXISTS ${column} ${list ? 'text[]' : 'text COLLATE "C"'}`,
          `UPDATE ${table} SET ${column} = ${list ? 'value_keys' : 'value_key'}(doc #> ${pathLiteral(path)})`,
        );
      }
      const using = list ? `USING gin (${column})` : `(${column})`;
      script.push(`CREATE INDEX IF NOT EXISTS ${quoted(`${name}_${path}`)} ON ${table} ${using}`);
    }
    for (const set of collection.options.unique ?? []) {
      const parts = set.split(',').map(path => columns.get(path)?.column);
      script.push(`CREATE UNIQUE INDEX IF NOT EXISTS ${quoted(`${name}!${set}`)} ON ${table} (${parts.join(', ')})`);
    }
  }
  await driver.script(`BEGIN; SELECT pg_advisory_xact_lock(1); ${script.join(';\n')}; COMMIT;`);
}

export const pathLiteral = (path: string) =>
  `'{${path
    .split('.')
    .map(key => JSON.stringify(key))
    .join(',')
    .replaceAll("'", "''")}}'`;
