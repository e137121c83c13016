import { type CollectionInfo, type Hooks, inShape } from '#platform/shared/collection.ts';
import type { Document, Filter } from '#platform/shared/documents.ts';
import { checkFilter, matches, valueAt } from '#platform/shared/filters.ts';
import type { DocumentStore, UpdateOptions } from '#platform/shared/running.ts';
import { transaction as inOwnTransaction } from '../partitions-and-locks.ts';
import { serverRunning } from '../running.ts';
import type { Versioned } from './cache.ts';
import { changeOf, toBeStored } from './new-states.ts';
import { documentKey, ReadingStore, within } from './reading-store.ts';
import { changedColumns, weightOf, withSharedBranches } from './rows.ts';
import { layoutOf } from './schema.ts';
import type { Changed, Transaction } from './transaction.ts';
import { type NextState, type Update, Updates, updateOf } from './updates.ts';
import { Values, where } from './where.ts';

/** Rows written by one statement: more would only make it longer, and each number of rows is a statement of its own. */
const rowsAtOnce = 20;

/** Milliseconds for which changes are gathered that the database gets together. */
const togetherMs = 10;

/** The documents in the database, as calls, jobs and publications reach them through their collections. */
export class ServerStore extends ReadingStore implements DocumentStore {
  /** The letters of all these documents together, for a collection that is `measured`. */
  async letters(collection: CollectionInfo, filter: Filter<Document>): Promise<number> {
    checkFilter(filter);
    const { table } = layoutOf(collection);
    const values = new Values();
    const found = where(layoutOf(collection), within(collection, filter), values);
    return this.inTransaction(async transaction => {
      const database = await transaction.writing();
      const ask = async () => {
        const sql = `SELECT sum(letters) AS letters, bool_or(letters IS NULL) AS unknown FROM ${table} WHERE ${found}`;
        const [row] = await database.query(sql, values.list);
        return row;
      };
      const known = await ask();
      if (!known?.unknown) return Number(known?.letters ?? 0);
      // Documents that an earlier version has stored are measured once.
      const measure = `UPDATE ${table} SET letters = length(doc::text) WHERE letters IS NULL AND ${found}`;
      await database.query(measure, values.list);
      return Number((await ask())?.letters);
    });
  }

  async insert(collection: CollectionInfo, given: readonly Document[]): Promise<void> {
    await this.inTransaction(async transaction => {
      const documents: Document[] = [];
      const layout = layoutOf(collection);
      for (const one of given) documents.push(withSharedBranches(layout, await toBeStored(collection, one)));
      // Nobody else knows a new document's id.
      if (collection.options.lock?.path !== '_id') await holdLocks(transaction, collection, documents);
      for (let i = 0; i < documents.length; i += rowsAtOnce) {
        await this.#insertRows(transaction, collection, documents.slice(i, i + rowsAtOnce));
      }
      const read = documents.map(document => inShape(collection, document));
      for (const hook of collection.hooks.afterInsert as Hooks['afterInsert']) await hook(read);
    });
  }

  async #insertRows(
    transaction: Transaction,
    collection: CollectionInfo,
    documents: readonly Document[],
  ): Promise<void> {
    const layout = layoutOf(collection);
    const rows = documents.map(document => ({ document, ...changedColumns(layout, document) }));
    const values = new Values();
    const lines = rows.map(({ document, columns }) => {
      const placeholders = columns.map(({ value, type }) => values.add(value, type));
      return `(${[values.add(document._id, 'text'), ...placeholders].join(', ')})`;
    });
    const names = rows[0]?.columns.map(({ column }) => column) ?? [];
    const growth = rows.reduce((sum, row) => sum + row.growth, 0);
    const sql = `INSERT INTO ${layout.table} (${['_id', ...names].join(', ')}) VALUES ${lines.join(', ')} RETURNING _id, version`;
    await this.#store(transaction, collection, documents, [{ statement: { sql, values: values.list }, growth }]);
  }

  async update(
    collection: CollectionInfo,
    filter: Filter<Document>,
    recipe: (draft: Document) => unknown,
    options: UpdateOptions & { many: boolean },
  ): Promise<unknown[]> {
    return this.inTransaction(async transaction => {
      await this.#hold(transaction, collection, filter);
      const known = options.many ? undefined : this.#guess(transaction, collection, filter);
      const changed = known && (await this.#changeKnown(transaction, collection, known, recipe, options));
      if (changed) {
        await tellUpdated(collection, changed);
        return [changed.result];
      }
      const results: unknown[] = [];
      for await (const found of this.locked(transaction, collection, filter, options.many)) {
        while (found.length) results.push(...(await this.#changeNext(transaction, collection, found, recipe, options)));
      }
      return results;
    });
  }

  async remove(collection: CollectionInfo, filter: Filter<Document>): Promise<number> {
    return this.inTransaction(async transaction => {
      await this.#hold(transaction, collection, filter);
      const layout = layoutOf(collection);
      const hooks = collection.hooks as unknown as Hooks;
      if (!hooks.beforeRemove.length && !hooks.afterRemove.length)
        return this.#removeUnseen(transaction, collection, filter);
      const found: Versioned[] = [];
      for await (const some of this.locked(transaction, collection, filter, true)) {
        found.push(...some.flatMap(take => take() ?? []));
      }
      for (const { document: stored } of found) {
        const document = inShape(collection, stored);
        for (const hook of hooks.beforeRemove) await hook(document);
        const database = await transaction.writing();
        const [row] = await database.query(
          `DELETE FROM ${layout.table} WHERE _id = $1 RETURNING nextval('versions') AS version`,
          [document._id],
        );
        // One of the collection's own hooks may have removed the document already.
        if (!row) continue;
        this.#note(transaction, { collection, id: document._id, version: row.version as number });
        for (const hook of hooks.afterRemove) await hook(document);
      }
      return found.length;
    });
  }

  /** Removes documents that no hook needs: thousands leave in one statement. */
  async #removeUnseen(transaction: Transaction, collection: CollectionInfo, filter: Filter<Document>): Promise<number> {
    checkFilter(filter);
    const layout = layoutOf(collection);
    const values = new Values();
    const condition = where(layout, within(collection, filter), values);
    const rows = await (await transaction.writing()).query(
      `DELETE FROM ${layout.table} WHERE ${condition} RETURNING _id, nextval('versions') AS version`,
      values.list,
    );
    for (const { _id, version } of rows) {
      this.#note(transaction, { collection, id: _id as string, version: version as number });
    }
    return rows.length;
  }

  /** Takes the locks of the matches, which come before their rows: in another order two changes would wait for each other. */
  async #hold(transaction: Transaction, collection: CollectionInfo, filter: Filter<Document>): Promise<void> {
    const { lock } = collection.options;
    if (!lock) return;
    const named = Reflect.get(filter, lock.path);
    if (typeof named === 'string') return transaction.lock(lock.name(named));
    const known = typeof filter._id === 'string' && this.known(transaction, collection, filter._id);
    const found = known
      ? [known]
      : await this.findVersioned(collection, within(collection, filter), { fields: [lock.path] });
    await holdLocks(
      transaction,
      collection,
      found.map(({ document }) => document),
    );
  }

  /** Joins the running transaction, or makes one for this work alone. */
  async inTransaction<T>(work: (transaction: Transaction) => Promise<T>): Promise<T> {
    const { transaction } = serverRunning();
    if (transaction) return work(transaction);
    return inOwnTransaction(() => work(serverRunning().transaction as Transaction));
  }

  /** The committed states of a transaction's changes become the newest known. */
  remember(changes: Iterable<Changed>): void {
    for (const { collection, id, version, document } of changes) {
      const key = documentKey(collection, id);
      this.cache.outdate(key, version);
      if (document) this.cache.put(key, version, document, weightOf(layoutOf(collection), document));
      else this.cache.remove(key);
    }
  }

  /** The document as it was last known here, for a first try; nothing when the present one is known for certain. */
  #guess(transaction: Transaction, collection: CollectionInfo, filter: Filter<Document>): Versioned | undefined {
    if (typeof filter._id !== 'string' || this.certain(transaction, collection, filter._id)) return undefined;
    const key = documentKey(collection, filter._id);
    const known = transaction.undecided.has(key) ? undefined : this.cache.get(key);
    return known && matches(known.document, within(collection, filter)) ? known : undefined;
  }

  /**
   * Changes the document as this process knows it, without reading and locking it first: the statement changes nothing
   * when the stored one is newer. Gives nothing then, and when the recipe refuses or changes nothing: the caller does it
   * again with the stored document.
   */
  async #changeKnown(
    transaction: Transaction,
    collection: CollectionInfo,
    { version, document: before }: Versioned,
    recipe: (draft: Document) => unknown,
    options: UpdateOptions,
  ): Promise<(NextState & { result: unknown }) | undefined> {
    let change: ReturnType<typeof changeOf>;
    try {
      change = nextStateOf(collection, before, recipe, options);
    } catch {
      return undefined;
    }
    const { after, result } = change;
    if (after === before) return undefined;
    const { statement, growth } = updateOf(layoutOf(collection), { before, after }, version);
    const store = async () => {
      const [row] = await (await transaction.writing()).query(statement.sql, statement.values);
      if (!row) return undefined;
      transaction.growth += growth;
      this.#note(transaction, { collection, id: after._id, version: row.version as number, document: after });
      return { before, after, result };
    };
    const key = documentKey(collection, after._id);
    const stored = store().finally(() => transaction.undecided.delete(key));
    transaction.undecided.set(key, stored);
    return stored;
  }

  /**
   * Takes the next documents from those that were found and changes them together: as many as keep nobody waiting, and one
   * at a time where hooks hear of each. Gives what the recipe gave.
   */
  async #changeNext(
    transaction: Transaction,
    collection: CollectionInfo,
    found: (() => Versioned | undefined)[],
    recipe: (draft: Document) => unknown,
    options: UpdateOptions,
  ): Promise<unknown[]> {
    while (transaction.undecided.size) await Promise.allSettled(transaction.undecided.values());
    const results: unknown[] = [];
    const states: NextState[] = [];
    const isAlone = found.length === 1 || collection.hooks.afterUpdate.length > 0;
    const updates = new Updates(layoutOf(collection), !this.driver.embedded && !isAlone);
    const end = performance.now() + (isAlone ? 0 : togetherMs);
    do {
      const document = found.shift()?.()?.document;
      if (!document) continue;
      // Work on others, or side by side in this transaction, may have changed the document since, or removed it.
      const own = transaction.changes.get(documentKey(collection, document._id));
      if (own && !own.document) continue;
      const before = own?.document ?? document;
      const { after, result } = nextStateOf(collection, before, recipe, options);
      results.push(result);
      if (after === before) continue;
      updates.add({ before, after });
      states.push({ before, after });
    } while (found.length && performance.now() < end);
    if (!states.length) return results;
    const documents = states.map(({ after }) => after);
    await this.#store(transaction, collection, documents, updates.all());
    for (const state of states) await tellUpdated(collection, state);
    return results;
  }

  /** Sends what stores these documents. They count at once; the database tells their versions later. */
  async #store(
    transaction: Transaction,
    collection: CollectionInfo,
    documents: readonly Document[],
    updates: readonly Update[],
  ): Promise<void> {
    const changes = new Map<unknown, Changed>();
    for (const document of documents) changes.set(document._id, { collection, id: document._id, version: 0, document });
    for (const changed of changes.values()) this.#note(transaction, changed);
    for (const { growth } of updates) transaction.growth += growth;
    const statements = updates.map(({ statement }) => statement);
    await transaction.send(statements, rows => {
      for (const { _id, version } of rows) Object.assign(changes.get(_id) ?? {}, { version });
    });
  }

  #note(transaction: Transaction, changed: Changed): void {
    transaction.changes.set(documentKey(changed.collection, changed.id), changed);
  }
}

function nextStateOf(
  collection: CollectionInfo,
  before: Document,
  recipe: (draft: Document) => unknown,
  options: UpdateOptions,
): ReturnType<typeof changeOf> {
  const { after, result } = changeOf(collection, before, recipe, options);
  return { after: after === before ? after : withSharedBranches(layoutOf(collection), after, before), result };
}

async function holdLocks(
  transaction: Transaction,
  { options: { lock } }: CollectionInfo,
  documents: readonly Document[],
): Promise<void> {
  if (!lock) return;
  const names = documents.map(document => lock.name(String(valueAt(document, lock.path))));
  for (const name of [...new Set(names)].toSorted()) await transaction.lock(name);
}

async function tellUpdated(collection: CollectionInfo, { before, after }: NextState): Promise<void> {
  const states = [inShape(collection, after), inShape(collection, before)] as const;
  for (const hook of collection.hooks.afterUpdate as Hooks['afterUpdate']) await hook(...states);
}
