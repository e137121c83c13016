import { type CollectionInfo, inShape } from '#platform/shared/collection.ts';
import type { Document, Fields, Filter, FindOptions } from '#platform/shared/documents.ts';
import { checkFilter, matches, order, selection } from '#platform/shared/filters.ts';
import { inPortions, partsOf } from '../portions.ts';
import { serverRunning } from '../running.ts';
import { DocumentCache, type Versioned } from './cache.ts';
import type { Driver, Queryable, Row } from './driver.ts';
import { documentColumns, documentOf, isLeftOut, needsWhole, weightOf } from './rows.ts';
import { type Layout, layoutOf } from './schema.ts';
import type { Transaction } from './transaction.ts';
import { orderBy, Values, where } from './where.ts';

/** Documents that are asked for in one question; on the embedded store others wait for it. */
const documentsAtOnce = 500;

/** Documents that are read together while they are changed one after the other. */
const lockedAtOnce = 20;

/** Whether all matches are wanted, whatever their place in the order. */
const isWhole = ({ limit, skip }: FindOptions<Document>) => limit === undefined && !skip;

export const documentKey = (collection: CollectionInfo, id: string) => `${collection.name}/${id}`;

/** Reads the documents in the database, and knows those that were read or written last. */
export abstract class ReadingStore {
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
    const database = transaction ? transaction.reading : this.driver;
    // Who waits for a lock reads what those before have left, not what was known before their end.
    if (transaction?.begun) await transaction.writing();
    const id = typeof filter._id === 'string' ? filter._id : undefined;
    const certain = id === undefined ? undefined : this.certain(transaction, collection, id);
    if (certain) return certain.filter(({ document }) => matches(document, filter));
    const known = id === undefined ? undefined : this.known(transaction, collection, id);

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
      const read = await this.#ask(database, transaction, collection, part, options.fields);
      await this.#each(part, row => {
        const taken = read(row);
        // Between the two questions the document may have been changed and no longer match.
        if (taken && (taken.version === row.version || matches(taken.document, filter))) found.push(taken);
      });
    }
    return found;
  }

  /** Asks for the documents of these rows that aren't known in the same version. Each is read when its turn comes. */
  async #ask(
    database: Queryable,
    transaction: Transaction | undefined,
    collection: CollectionInfo,
    rows: readonly Row[],
    fields?: Fields,
  ): Promise<(row: Row) => Versioned | undefined> {
    const layout = layoutOf(collection);
    // The documents are held here: those that are read now may push others out of the cache.
    const held = new Map<unknown, Versioned>();
    for (const row of rows) {
      const known = this.known(transaction, collection, row._id as string);
      if (known && known.version === row.version) held.set(row._id, known);
    }
    const missing = rows.filter(row => !held.has(row._id)).map(row => row._id);
    const loaded = new Map<unknown, Row>();
    if (missing.length) {
      const sql = `SELECT _id, version, ${documentColumns(layout, fields, this.driver.embedded)} FROM ${layout.table} WHERE _id = ANY($1::text[])`;
      for (const row of await database.query(sql, [missing])) loaded.set(row._id, row);
    }
    return ({ _id }) => {
      const newer = loaded.get(_id);
      if (!newer) return held.get(_id);
      // A list of hundreds leaves their heavy branches in the database. Only whole documents are kept in memory.
      return needsWhole(layout, fields)
        ? this.#take(transaction, collection, layout, newer, undefined)
        : { version: newer.version as number, document: documentOf(layout, newer) };
    };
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
    const [row] = await (transaction ? transaction.reading : this.driver).query(sql, values.list);
    return Number(row?.count);
  }

  /**
   * The matches with their rows locked, in the order of their ids so that two updates of many don't block each other. Of
   * many, some are asked for at a time, and each is read when its turn comes. Work on those before may have removed one,
   * which others still know.
   */
  protected async *locked(
    transaction: Transaction,
    collection: CollectionInfo,
    filter: Filter<Document>,
    many: boolean,
  ): AsyncGenerator<(() => Versioned | undefined)[]> {
    checkFilter(filter);
    const layout = layoutOf(collection);
    const database = await transaction.writing();
    const bound = within(collection, filter);
    const id = typeof filter._id === 'string' ? filter._id : undefined;
    const certain = id === undefined ? undefined : this.certain(transaction, collection, id);
    if (certain) return yield certain.filter(({ document }) => matches(document, bound)).map(one => () => one);
    const values = new Values();
    const condition = where(layout, bound, values);
    const lock = (columns: string, limit = '') =>
      database.query(
        `SELECT _id, version${columns} FROM ${layout.table} WHERE ${condition} ORDER BY _id${limit} FOR UPDATE`,
        values.list,
      );
    if (many && id === undefined) {
      for (const part of partsOf(await lock(''), lockedAtOnce)) {
        const read = await this.#ask(database, transaction, collection, part);
        yield part.map(row => () => read(row));
      }
      return;
    }
    const known = id === undefined ? undefined : this.known(transaction, collection, id);
    const [row] = await lock(freshColumns(layout, known?.version ?? 0, values), ' LIMIT 1');
    if (row) yield [() => this.#take(transaction, collection, layout, row, known)];
  }

  /**
   * The document without asking the database, where that can't be wrong: this transaction changed it and so holds its lock, or
   * the store is embedded and every change goes through the cache.
   */
  protected certain(
    transaction: Transaction | undefined,
    collection: CollectionInfo,
    id: string,
  ): Versioned[] | undefined {
    const key = documentKey(collection, id);
    const own = transaction?.changes.get(key);
    if (own) return own.document ? [{ version: own.version, document: own.document }] : [];
    const cached = this.driver.embedded ? this.cache.get(key) : undefined;
    return cached && [cached];
  }

  protected known(transaction: Transaction | undefined, collection: CollectionInfo, id: string): Versioned | undefined {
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
    const document = documentOf(layout, row);
    const key = documentKey(collection, document._id);
    // A document that this transaction changed is not committed yet and stays its own.
    if (!transaction?.changes.has(key)) this.cache.put(key, version, document, weightOf(layout, document));
    return { version, document };
  }
}

/** Narrows a filter to the bound partition, which sees its own documents alone. */
export function within(collection: CollectionInfo, filter: Filter<Document>): Filter<Document> {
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
