import { createDraft, current, finishDraft, type Draft as ImmerDraft, isDraft } from 'immer';
import { type CollectionInfo, type Hooks, inShape } from '#platform/shared/collection.ts';
import type { Document, Filter, FindOptions } from '#platform/shared/documents.ts';
import { checkFilter, isRecord, matches, order, selection, valueAt } from '#platform/shared/filters.ts';
import type { DocumentStore, UpdateOptions } from '#platform/shared/running.ts';
import { cleaned } from '#platform/shared/wire.ts';
import { transaction as inOwnTransaction } from '../binding.ts';
import { inPortions, partsOf } from '../portions.ts';
import { partitionName, serverRunning } from '../running.ts';
import { DocumentCache, type Versioned } from './cache.ts';
import type { Driver, Row, Statement } from './driver.ts';
import { changedColumns, documentColumns, documentOf, isLeftOut, needsWhole } from './rows.ts';
import { type Layout, layoutOf } from './schema.ts';
import type { Changed, Transaction } from './transaction.ts';
import { orderBy, Values, where } from './where.ts';

/** Rows written by one statement: more would only make it longer, and each number of rows is a statement of its own. */
const rowsAtOnce = 20;

/** Documents that are asked for in one question; on the embedded store others wait for it. */
const documentsAtOnce = 500;

/** Whether all matches are wanted, whatever their place in the order. */
const isWhole = ({ limit, skip }: FindOptions<Document>) => limit === undefined && !skip;

const documentKey = (collection: CollectionInfo, id: string) => `${collection.name}/${id}`;

/** The documents in the database, as calls, jobs and publications reach them through their collections. */
export class ServerStore implements DocumentStore {
  readonly cache = new DocumentCache();

  constructor(readonly driver: Driver) {}

  async find(
    collection: CollectionInfo,
    filter: Filter<Document>,
    options: FindOptions<Document> = {},
  ): Promise<Document[]> {
    const { sort, fields } = options;
    const sortedBy = Object.keys(sort ?? {});
    const read = Array.isArray(fields) ? [...fields, ...sortedBy] : fields;
    // The embedded database reads each document for this, in the same thread.
    const sortsHere =
      this.driver.embedded && !!sort && isWhole(options) && !sortedBy.some(path => isLeftOut(path, read));
    const found = await this.findVersioned(
      collection,
      within(collection, filter),
      sortsHere ? { fields: read } : options,
    );
    if (sortsHere) {
      const inOrder = order(sort);
      found.sort((a, b) => inOrder(a.document, b.document));
    }
    const select = selection(fields);
    const documents: Document[] = [];
    await this.#each(found, ({ document }) => documents.push(select(inShape(collection, document))));
    return documents;
  }

  /**
   * Like `find`, for the live queries: documents with their versions, whatever partition is bound. They may hold more than
   * the fields that were asked for.
   */
  async findVersioned(
    collection: CollectionInfo,
    filter: Filter<Document>,
    options: FindOptions<Document> = {},
  ): Promise<Versioned[]> {
    checkFilter(filter);
    const layout = layoutOf(collection);
    const transaction = serverRunning().transaction;
    const database = transaction ? await transaction.reading() : this.driver;
    const id = typeof filter._id === 'string' ? filter._id : undefined;
    const certain = id === undefined ? undefined : this.#certain(transaction, collection, id);
    if (certain) return certain.filter(({ document }) => matches(document, filter));
    const known = id === undefined ? undefined : this.#known(transaction, collection, id);

    const values = new Values();
    const condition = where(layout, filter, values);
    const fresh = id === undefined ? '' : freshColumns(layout, known?.version ?? 0, values);
    const limit = options.limit === undefined ? '' : ` LIMIT ${Number(options.limit)}`;
    const skip = options.skip ? ` OFFSET ${Number(options.skip)}` : '';
    const rows = await database.query(
      `SELECT _id, version${fresh} FROM ${layout.table} WHERE ${condition}${orderBy(layout, options.sort)}${limit}${skip}`,
      values.list,
    );
    if (id !== undefined) return rows.map(row => this.#take(transaction, collection, layout, row, known));

    const found: Versioned[] = [];
    for (const part of partsOf(rows, documentsAtOnce)) {
      // The documents are held here: those that are read now may push others out of the cache.
      const held = new Map<unknown, Versioned>();
      for (const row of part) {
        const known = this.#known(transaction, collection, row._id as string);
        if (known && known.version === row.version) held.set(row._id, known);
      }
      const missing = part.filter(row => !held.has(row._id)).map(row => row._id);
      const loaded = new Map<unknown, Row>();
      if (missing.length) {
        const sql = `SELECT _id, version, ${documentColumns(layout, options.fields, this.driver.embedded)} FROM ${layout.table} WHERE _id = ANY($1::text[])`;
        for (const row of await database.query(sql, [missing])) loaded.set(row._id, row);
      }
      await this.#each(part, row => {
        const known = held.get(row._id);
        if (known) return found.push(known);
        const newer = loaded.get(row._id);
        if (!newer) return;
        // A list of hundreds leaves their heavy branches in the database. Only whole documents are kept in memory.
        const taken = needsWhole(layout, options.fields)
          ? this.#take(transaction, collection, layout, newer, undefined)
          : { version: newer.version as number, document: documentOf(layout, newer).document };
        // Between the two questions the document may have been changed and no longer match.
        if (taken.version === row.version || matches(taken.document, filter)) found.push(taken);
      });
    }
    return found;
  }

  /**
   * Works through many items. Others have their turns meanwhile, unless they may wait for the end of this transaction.
   */
  async #each<T>(items: readonly T[], work: (item: T) => void): Promise<void> {
    if (serverRunning().transaction?.begun) for (const item of items) work(item);
    else await inPortions(items, work);
  }

  async count(collection: CollectionInfo, filter: Filter<Document>): Promise<number> {
    checkFilter(filter);
    const layout = layoutOf(collection);
    const transaction = serverRunning().transaction;
    const values = new Values();
    const sql = `SELECT count(*) AS count FROM ${layout.table} WHERE ${where(layout, within(collection, filter), values)}`;
    const [row] = await (transaction ? await transaction.reading() : this.driver).query(sql, values.list);
    return Number(row?.count);
  }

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
      for (const one of given) documents.push(await toBeStored(collection, one));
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
    const changes = rows.map(({ document, size }) => ({ collection, id: document._id, version: 0, document, size }));
    for (const { growth } of rows) transaction.growth += growth;
    for (const changed of changes) this.#note(transaction, changed);
    const sql = `INSERT INTO ${layout.table} (${['_id', ...names].join(', ')}) VALUES ${lines.join(', ')} RETURNING _id, version`;
    await transaction.send({ sql, values: values.list }, answers => {
      const versions = new Map(answers.map(row => [row._id, row.version as number]));
      for (const changed of changes) changed.version = versions.get(changed.id) ?? 0;
    });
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
      if (changed) return [changed.result];
      const results: unknown[] = [];
      for (const { document: before } of await this.#locked(transaction, collection, filter, options.many)) {
        results.push(await this.#change(transaction, collection, before, recipe, options));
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
      const found = await this.#locked(transaction, collection, filter, true);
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
        this.#note(transaction, { collection, id: document._id, version: row.version as number, size: 0 });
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
      this.#note(transaction, { collection, id: _id as string, version: version as number, size: 0 });
    }
    return rows.length;
  }

  /** Takes the locks of the matches, which come before their rows: in another order two changes would wait for each other. */
  async #hold(transaction: Transaction, collection: CollectionInfo, filter: Filter<Document>): Promise<void> {
    const { lock } = collection.options;
    if (!lock) return;
    const named = Reflect.get(filter, lock.path);
    if (typeof named === 'string') return transaction.lock(lock.name(named));
    const known = typeof filter._id === 'string' && this.#known(transaction, collection, filter._id);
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
    for (const { collection, id, version, document, size } of changes) {
      const key = documentKey(collection, id);
      this.cache.outdate(key, version);
      if (document) this.cache.put(key, version, document, size);
      else this.cache.remove(key);
    }
  }

  /** The document as it was last known here, for a first try; nothing when the present one is known for certain. */
  #guess(transaction: Transaction, collection: CollectionInfo, filter: Filter<Document>): Versioned | undefined {
    if (typeof filter._id !== 'string' || this.#certain(transaction, collection, filter._id)) return undefined;
    const known = this.cache.get(documentKey(collection, filter._id));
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
  ): Promise<{ result: unknown } | undefined> {
    let change: ReturnType<typeof changeOf>;
    try {
      change = changeOf(collection, before, recipe, options);
    } catch {
      return undefined;
    }
    const { after, result } = change;
    if (after === before) return undefined;
    const { statement, size, growth } = updateOf(collection, before, after, version);
    const [row] = await (await transaction.writing()).query(statement.sql, statement.values);
    if (!row) return undefined;
    transaction.growth += growth;
    this.#note(transaction, { collection, id: after._id, version: row.version as number, document: after, size });
    await tellUpdated(collection, after, before);
    return { result };
  }

  async #change(
    transaction: Transaction,
    collection: CollectionInfo,
    found: Document,
    recipe: (draft: Document) => unknown,
    options: UpdateOptions,
  ): Promise<unknown> {
    const key = documentKey(collection, found._id);
    // Work that runs side by side in one transaction may have changed the document since it was found.
    const before = transaction.changes.get(key)?.document ?? found;
    const { after, result } = changeOf(collection, before, recipe, options);
    if (after === before) return result;
    const { statement, size, growth } = updateOf(collection, before, after);
    transaction.growth += growth;
    const changed = { collection, id: after._id, version: 0, document: after, size };
    this.#note(transaction, changed);
    await transaction.send(statement, ([row]) => {
      changed.version = row?.version as number;
    });
    await tellUpdated(collection, after, before);
    return result;
  }

  /** The matches with their rows locked, in the order of their ids so that two updates of many don't block each other. */
  async #locked(transaction: Transaction, collection: CollectionInfo, filter: Filter<Document>, many: boolean) {
    checkFilter(filter);
    const layout = layoutOf(collection);
    const database = await transaction.writing();
    const bound = within(collection, filter);
    const id = typeof filter._id === 'string' ? filter._id : undefined;
    const certain = id === undefined ? undefined : this.#certain(transaction, collection, id);
    if (certain) return certain.filter(({ document }) => matches(document, bound));
    const known = id === undefined ? undefined : this.#known(transaction, collection, id);
    const values = new Values();
    const condition = where(layout, bound, values);
    const fresh = freshColumns(layout, known?.version ?? 0, values);
    const rows = await database.query(
      `SELECT _id, version${fresh} FROM ${layout.table} WHERE ${condition} ORDER BY _id${many ? '' : ' LIMIT 1'} FOR UPDATE`,
      values.list,
    );
    return rows.map(row => this.#take(transaction, collection, layout, row, known));
  }

  /**
   * The document without asking the database, where that can't be wrong: this transaction changed it and so holds its lock, or
   * the store is embedded and every change goes through the cache.
   */
  #certain(transaction: Transaction | undefined, collection: CollectionInfo, id: string): Versioned[] | undefined {
    const key = documentKey(collection, id);
    const own = transaction?.changes.get(key);
    if (own) return own.document ? [{ version: own.version, document: own.document }] : [];
    const cached = this.driver.embedded ? this.cache.get(key) : undefined;
    return cached && [cached];
  }

  #known(transaction: Transaction | undefined, collection: CollectionInfo, id: string): Versioned | undefined {
    const key = documentKey(collection, id);
    const own = transaction?.changes.get(key);
    return own?.document ? { version: own.version, document: own.document } : this.cache.get(key);
  }

  #take(
    transaction: Transaction | undefined,
    collection: CollectionInfo,
    layout: Layout,
    row: Row,
    known: Versioned | undefined,
  ): Versioned {
    const version = row.version as number;
    if (known && known.version === version) return known;
    const { document, size } = documentOf(layout, row);
    const key = documentKey(collection, document._id);
    // A document that this transaction changed is not committed yet and stays its own.
    if (!transaction?.changes.has(key)) this.cache.put(key, version, document, size);
    return { version, document };
  }

  #note(transaction: Transaction, changed: Changed): void {
    transaction.changes.set(documentKey(changed.collection, changed.id), changed);
  }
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

async function tellUpdated(collection: CollectionInfo, after: Document, before: Document): Promise<void> {
  const states = [inShape(collection, after), inShape(collection, before)] as const;
  for (const hook of collection.hooks.afterUpdate as Hooks['afterUpdate']) await hook(...states);
}

/** A new document as its collection's hooks and the bound partition make it. */
async function toBeStored(collection: CollectionInfo, given: Document): Promise<Document> {
  const partition = partitionName(serverRunning().partition);
  const hooks = collection.hooks as unknown as Hooks;
  const isBound = collection.options.partitioned && partition !== null && !('_groupId' in given);
  const document = isBound ? { ...given, _groupId: partition } : given;
  if (!hooks.beforeInsert.length) return cleaned(document);
  const draft = createDraft(document);
  for (const hook of hooks.beforeInsert) await hook(draft as Document);
  return cleaned(finishDraft(draft) as Document);
}

function changeOf(
  collection: CollectionInfo,
  stored: Document,
  recipe: (draft: Document) => unknown,
  options: UpdateOptions,
): { after: Document; result: unknown } {
  const before = inShape(collection, stored);
  const draft = createDraft(before) as ImmerDraft<Document>;
  const result = withoutDrafts(recipe(draft));
  for (const hook of collection.hooks.beforeUpdate as Hooks['beforeUpdate']) hook(draft, before, options);
  const after = cleaned(finishDraft(draft) as Document, before);
  if (after._id !== before._id) throw new Error(`An update of ${collection.name} changed the document's id.`);
  return { after: withChanges(stored, before, after), result };
}

/**
 * The document to store after an update: fields that this left alone stay as they are stored, however they are read.
 */
function withChanges(stored: Document, before: Document, after: Document): Document {
  if (before === stored) return after;
  if (after === before) return stored;
  const known: Partial<Record<string, unknown>> = { ...before };
  const left = Object.entries(stored).filter(([field]) => !(field in known) || field in after);
  const changed = Object.entries(after).filter(([field, value]) => value !== known[field]);
  const kept = changed.map(([field, value]) => [field, withKept(Reflect.get(stored, field), known[field], value)]);
  return Object.freeze(Object.fromEntries([...left, ...kept])) as Document;
}

/** Does the same within a changed field: in a list a newer version may have stored more than this one reads. */
function withKept(stored: unknown, before: unknown, after: unknown): unknown {
  if (before === stored) return after;
  if (after === before) return stored;
  if (Array.isArray(stored) && Array.isArray(before) && Array.isArray(after)) {
    // Some items can't be read at all, and nobody knows here which ones.
    if (stored.length !== before.length) return after;
    const known = new Map(before.map((item, i) => [item, stored[i]]));
    return Object.freeze(after.map(item => (known.has(item) ? known.get(item) : item)));
  }
  if (!isRecord(stored) || !isRecord(before) || !isRecord(after)) return after;
  const fields = Object.entries(after).map(([name, value]) => [name, withKept(stored[name], before[name], value)]);
  return Object.freeze(Object.fromEntries(fields));
}

/**
 * The statement that writes what differs. With an expected version it changes nothing, and gives no row, if that is
 * old.
 */
function updateOf(
  collection: CollectionInfo,
  before: Document,
  after: Document,
  expected?: number,
): { statement: Statement; size: number; growth: number } {
  const layout = layoutOf(collection);
  const { columns, size, growth } = changedColumns(layout, after, before);
  const settings = columns.map(({ column, type }, i) => `${column} = $${i + 2}::${type}`).join(', ');
  const guard = expected === undefined ? '' : ` AND version = $${columns.length + 2}`;
  return {
    statement: {
      sql: `UPDATE ${layout.table} SET version = nextval('versions'), ${settings} WHERE _id = $1${guard} RETURNING version`,
      values: [after._id, ...columns.map(({ value }) => value), ...(expected === undefined ? [] : [expected])],
    },
    size,
    growth,
  };
}

/** Narrows a filter to the bound partition, which sees its own documents alone. */
function within(collection: CollectionInfo, filter: Filter<Document>): Filter<Document> {
  const { partition } = serverRunning();
  if (!collection.options.partitioned || partition === null) return filter;
  const held = typeof partition === 'string' ? { has: partition } : { first: partition.madeIn };
  return { ...filter, and: [...(filter.and ?? []), { _groupId: held } as Filter<Document>] };
}

/** The document's columns, empty when the row still has the version that is known. */
function freshColumns(layout: Layout, known: number, values: Values): string {
  const version = values.add(known, 'bigint');
  const columns = [['doc', 'doc'], ...layout.heavy.map(({ column }, i) => [column, `heavy${i}`])];
  return columns.map(([column, name]) => `, CASE WHEN version <> ${version} THEN ${column} END AS ${name}`).join('');
}

/** The result of a recipe without parts of its draft, which ends with the update. */
function withoutDrafts(value: unknown): unknown {
  if (isDraft(value)) return current(value);
  if (Array.isArray(value)) return value.map(withoutDrafts);
  if (!isRecord(value) || Object.getPrototypeOf(value) !== Object.prototype) return value;
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, withoutDrafts(item)]));
}
