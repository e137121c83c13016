import type { Document } from '#platform/shared/documents.ts';
import { valueAt } from '#platform/shared/filters.ts';
import { type Written, writeDocument, writeItem } from './documents-written.ts';
import type { Statement } from './driver.ts';
import { changedColumns } from './rows.ts';
import type { Layout } from './schema.ts';
import { Values } from './where.ts';

/** The state of a document that is to be stored, and the one that is there. */
export interface NextState {
  readonly before: Document;
  readonly after: Document;
}

/** A statement that stores documents, and the letters by which these are longer. */
export interface Update {
  readonly statement: Statement;
  readonly growth: number;
}

/**
 * The statement that writes what differs. With an expected version it changes nothing, and gives no row, if that is
 * old.
 */
export function updateOf(layout: Layout, { before, after }: NextState, expected?: number): Update {
  const { columns, growth } = changedColumns(layout, after, before);
  const values = new Values();
  const id = values.add(after._id, 'text');
  const settings = columns.map(({ column, type, value }) => `${column} = ${values.add(value, type)}`).join(', ');
  const guard = expected === undefined ? '' : ` AND version = ${values.add(expected, 'bigint')}`;
  const sql = `UPDATE ${layout.table} SET version = nextval('versions'), ${settings} WHERE _id = ${id}${guard} RETURNING _id, version`;
  return { statement: { sql, values: values.list }, growth };
}

/** The list of the records at these places. */
const listAt = (places: string) => `coalesce((SELECT json_agg(record ORDER BY nth)
  FROM unnest(${places}) WITH ORDINALITY AS wanted (place, nth) JOIN records USING (place)), '[]')`;

type Row = ReturnType<typeof changedColumns> & { id: string };

/** Updates that have most records of their heavy lists in common: each record goes to the database once. */
class Bundle {
  readonly #places = new Map<unknown, number>();
  readonly #rows: Row[] = [];
  readonly #states: NextState[] = [];

  constructor(readonly layout: Layout) {}

  /** Whether most records of the lists that this state changes are here already: others would only make it longer. */
  suits({ before, after }: NextState): boolean {
    const changed = this.layout.heavy.filter(({ path }) => valueAt(after, path) !== valueAt(before, path));
    const records = changed.flatMap(({ path }) => valueAt(after, path) as unknown[]);
    return records.filter(record => this.#places.has(record)).length * 2 >= records.length;
  }

  add(state: NextState): void {
    const { before, after } = state;
    this.#states.push(state);
    this.#rows.push({ id: after._id, ...changedColumns(this.layout, after, before, list => this.#write(list)) });
  }

  /** Writes a list as the places of its records. */
  #write(list: unknown): Written {
    let letters = 0;
    const places = (list as unknown[]).map(record => {
      const { length } = writeItem(record);
      letters += length + ', '.length;
      const known = this.#places.get(record);
      if (known) return known;
      this.#places.set(record, this.#places.size + 1);
      return this.#places.size;
    });
    return { text: `{${places.join()}}`, letters: Math.max(letters, '[]'.length) };
  }

  /** A statement has the same columns for all of its rows. */
  updates(): Update[] {
    const [only, ...others] = this.#states;
    if (only && !others.length) return [updateOf(this.layout, only)];
    const kinds = new Map<string, Row[]>();
    for (const row of this.#rows) {
      const kind = row.columns.map(({ column }) => column).join();
      kinds.set(kind, [...(kinds.get(kind) ?? []), row]);
    }
    const records = writeDocument([...this.#places.keys()], 1).text;
    return [...kinds.values()].map(rows => this.#update(rows, records));
  }

  #update(rows: Row[], records: Written['text']): Update {
    const { table, heavy } = this.layout;
    const isHeavy = (name: string) => heavy.some(({ column }) => column === name);
    const values = new Values();
    const shared = values.add(records, 'json');
    const lines = rows.map(({ id, columns }) => {
      const fields = columns.map(({ column, type, value }) => values.add(value, isHeavy(column) ? 'int[]' : type));
      return `(${[values.add(id, 'text'), ...fields].join(', ')})`;
    });
    const names = rows[0]?.columns.map(({ column }) => column) ?? [];
    const settings = names.map((column, i) => `${column} = ${isHeavy(column) ? listAt(`v${i}`) : `v${i}`}`);
    const sql = `WITH records AS MATERIALIZED
        (SELECT record, place FROM json_array_elements(${shared}) WITH ORDINALITY AS listed (record, place))
      UPDATE ${table} SET version = nextval('versions'), ${settings.join(', ')}
      FROM (VALUES ${lines.join(', ')}) AS next (id, ${names.map((_, i) => `v${i}`).join(', ')})
      WHERE _id = id RETURNING _id, version`;
    return { statement: { sql, values: values.list }, growth: rows.reduce((sum, { growth }) => sum + growth, 0) };
  }
}

/**
 * Writes next states, each at once, for statements that leave together. `bundles` those that may have records in common,
 * such as the triggers of a group's teams.
 */
export class Updates {
  readonly #single: Update[] = [];
  readonly #bundles: Bundle[] = [];

  constructor(
    readonly layout: Layout,
    readonly bundles: boolean,
  ) {}

  add(state: NextState): void {
    const { heavy } = this.layout;
    const hasLists = heavy.length > 0 && heavy.every(({ path }) => Array.isArray(valueAt(state.after, path)));
    if (!this.bundles || !hasLists) {
      this.#single.push(updateOf(this.layout, state));
      return;
    }
    const last = this.#bundles.at(-1);
    const bundle = last?.suits(state) ? last : new Bundle(this.layout);
    if (bundle !== last) this.#bundles.push(bundle);
    bundle.add(state);
  }

  all(): Update[] {
    return [...this.#single, ...this.#bundles.flatMap(bundle => bundle.updates())];
  }
}
