import type { CollectionInfo, Query } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { compareValues, matches, selection, valueAt } from '#platform/shared/filters.ts';
import { write } from '#platform/shared/wire.ts';
import type { Changed } from '../store/unit.ts';
import { InterestIndex } from './interest.ts';
import { LiveResult, type Watcher } from './result.ts';

type Ask = (query: Query) => Promise<{ version: number; document: Document }[]>;

/** Records without a stored collection, made from documents that are watched: unread counts, for example. */
export interface DerivedQuery {
  collection: CollectionInfo;
  /** Names the records, so that equal ones are made once. */
  key: string;
  from: Query;
  make(documents: Document[]): Document[];
}

export type Source = Query | DerivedQuery;

const isDerived = (source: Source): source is DerivedQuery => 'from' in source;

/** What is asked, never by whom or under which publication's name. */
function keyOf(source: Source): string {
  if (isDerived(source)) return `${source.collection.name} ${source.key} ${keyOf(source.from)}`;
  const { collection, filter, fields, sort, limit } = source;
  return `${collection.name} ${write([filter, fields, sort ?? null, limit ?? null])}`;
}

/** The questions whose present answer holds a document, by its id. */
type Holders = Map<string, Set<LiveQuery>>;

/** A stored question. With a limit its answer is asked again when something in it may have changed. */
class LiveQuery extends LiveResult {
  readonly loaded: Promise<void>;
  readonly #select: <T extends Document>(document: T) => T;
  #missed: Changed[] | undefined = [];
  #asking: Promise<void> = Promise.resolve();

  constructor(
    readonly query: Query,
    readonly ask: Ask,
    readonly holders: Holders,
  ) {
    super(query.collection);
    this.#select = selection(query.fields);
    this.loaded = this.#load();
  }

  get filter() {
    return this.query.filter;
  }

  protected override holds(id: string, held: boolean): void {
    const queries = this.holders.get(id) ?? new Set();
    if (held) queries.add(this);
    else queries.delete(this);
    if (queries.size) this.holders.set(id, queries);
    else this.holders.delete(id);
  }

  /** Nobody asks any more. */
  end(): void {
    for (const id of this.entries.keys()) this.holds(id, false);
    this.entries.clear();
  }

  /** Applies committed changes; the promise ends when all of them show. */
  apply(changes: Changed[]): Promise<void> {
    // Listening begins before the first reading: what changed meanwhile counts by its version.
    if (this.#missed) {
      this.#missed.push(...changes);
      return this.loaded;
    }
    if (this.query.limit !== undefined && changes.some(change => this.#mayMove(change))) return this.refresh();
    this.take(changes.map(change => this.#stateOf(change)));
    return Promise.resolve();
  }

  /** Asks the whole question again. */
  refresh(): Promise<void> {
    this.#asking = this.#asking.then(async () => {
      const found = await this.ask(this.query);
      const ids = new Set(found.map(({ document }) => document._id));
      const gone = [...this.entries]
        .filter(([id]) => !ids.has(id))
        .map(([id, { version }]) => ({ id, version: version + 1 }));
      const kept = found.map(({ version, document }) => ({
        id: document._id,
        version,
        document: this.#select(document),
      }));
      this.take([...gone, ...kept]);
    });
    return this.#asking;
  }

  async #load(): Promise<void> {
    await this.refresh();
    const missed = this.#missed ?? [];
    this.#missed = undefined;
    if (missed.length) await this.apply(missed);
  }

  #stateOf({ id, version, document }: Changed) {
    const belongs = document && matches(document, this.query.filter);
    return { id, version, document: belongs ? this.#select(document) : undefined };
  }

  /** Whether a change may alter which documents are inside the limit, not only what they hold. */
  #mayMove({ id, document }: Changed): boolean {
    const present = this.entries.get(id)?.document;
    const belongs = document !== undefined && matches(document, this.query.filter);
    if (!present || !belongs) return belongs || present !== undefined;
    return Object.keys(this.query.sort ?? {}).some(
      path => valueAt(present, path) === undefined || compareValues(valueAt(present, path), valueAt(document, path)),
    );
  }
}

class DerivedResult extends LiveResult implements Watcher {
  readonly loaded: Promise<void>;
  #version = 0;

  constructor(
    readonly source: DerivedQuery,
    readonly from: LiveResult,
  ) {
    super(source.collection);
    this.loaded = from.loaded.then(() => this.changed());
  }

  changed(): void {
    const version = ++this.#version;
    const made = this.source.make(this.from.documents);
    const ids = new Set(made.map(record => record._id));
    const gone = [...this.entries.keys()].filter(id => !ids.has(id)).map(id => ({ id, version }));
    this.take([...gone, ...made.map(document => ({ id: document._id, version, document }))]);
  }
}

/** How long a result that nobody watches is kept: a page that reloads finds it again. */
const graceMs = 5000;

/** Keeps the answers of all watched questions current, and finds those that a change touches by index. */
export class LiveEngine {
  readonly #results = new Map<string, { result: LiveResult; users: number; ending?: NodeJS.Timeout }>();
  readonly #queries = new Map<string, { index: InterestIndex<LiveQuery>; all: Set<LiveQuery>; holders: Holders }>();
  /** The newest version of each document that changed lately, in the order of the changes. */
  readonly #newest = new Map<string, number>();

  constructor(readonly ask: Ask) {}

  /** Whether a change of this collection could matter to anybody here. */
  watches(collection: CollectionInfo): boolean {
    return this.#queries.has(collection.name);
  }

  /** Gives the shared result; whoever took it gives it back with `release`. */
  take(source: Source): LiveResult {
    const key = keyOf(source);
    let entry = this.#results.get(key);
    if (!entry) {
      entry = { result: isDerived(source) ? this.#derive(source) : this.#start(source), users: 0 };
      this.#results.set(key, entry);
      // A question that failed is asked anew by the next who wants it.
      entry.result.loaded.catch(() => this.#end(key));
    }
    clearTimeout(entry.ending);
    entry.users++;
    return entry.result;
  }

  release(source: Source): void {
    const key = keyOf(source);
    const entry = this.#results.get(key);
    if (!entry || --entry.users > 0) return;
    entry.ending = setTimeout(() => this.#end(key), graceMs).unref();
  }

  /** Brings committed changes to all who watch; the promise ends when they have them all. */
  async publish(changes: readonly Changed[]): Promise<void> {
    const touched = new Map<LiveQuery, Changed[]>();
    for (const change of changes) {
      if (this.#isOld(change)) continue;
      const queries = this.#queries.get(change.collection.name);
      if (!queries) continue;
      const concerned = change.document ? queries.index.candidates(change.document) : new Set<LiveQuery>();
      for (const query of queries.holders.get(change.id) ?? []) concerned.add(query);
      for (const query of concerned) touched.set(query, [...(touched.get(query) ?? []), change]);
    }
    await Promise.all([...touched].map(([query, own]) => query.apply(own)));
  }

  /** After notices may have been lost. */
  async refresh(): Promise<void> {
    await Promise.all([...this.#queries.values()].flatMap(({ all }) => [...all].map(query => query.refresh())));
  }

  close(): void {
    for (const { ending } of this.#results.values()) clearTimeout(ending);
    this.#results.clear();
    this.#queries.clear();
  }

  /** News from other instances can come late: a document that has gone since must not return. */
  #isOld({ collection, id, version }: Changed): boolean {
    const place = `${collection.name}/${id}`;
    if ((this.#newest.get(place) ?? 0) > version) return true;
    this.#newest.delete(place);
    this.#newest.set(place, version);
    if (this.#newest.size > 50_000) this.#newest.delete(this.#newest.keys().next().value as string);
    return false;
  }

  #start(query: Query): LiveQuery {
    let queries = this.#queries.get(query.collection.name);
    if (!queries) {
      queries = { index: new InterestIndex(), all: new Set(), holders: new Map() };
      this.#queries.set(query.collection.name, queries);
    }
    const live = new LiveQuery(query, this.ask, queries.holders);
    queries.index.add(live);
    queries.all.add(live);
    return live;
  }

  #derive(source: DerivedQuery): DerivedResult {
    const from = this.take(source.from);
    const derived = new DerivedResult(source, from);
    from.watchers.add(derived);
    return derived;
  }

  #end(key: string): void {
    const entry = this.#results.get(key);
    if (!entry) return;
    clearTimeout(entry.ending);
    this.#results.delete(key);
    const { result } = entry;
    if (result instanceof DerivedResult) {
      result.from.watchers.delete(result);
      this.release(result.source.from);
    } else if (result instanceof LiveQuery) {
      const queries = this.#queries.get(result.collection.name);
      queries?.index.remove(result);
      queries?.all.delete(result);
      result.end();
      if (!queries?.all.size) this.#queries.delete(result.collection.name);
    }
  }
}
