import { setTimeout as sleep } from 'node:timers/promises';
import type { CollectionInfo, Query } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { write } from '#platform/shared/wire.ts';
import { logFault } from '../log.ts';
import { inPortions } from '../portions.ts';
import type { Changed } from '../store/transaction.ts';
import { InterestIndex } from './interest.ts';
import { NewestVersions } from './newest.ts';
import { type Ask, type Holders, LiveQuery } from './query.ts';
import { LiveResult, type Watcher } from './result.ts';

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

/** Names a query by what it asks, never by whom or under which publication's name. */
function keyOf(source: Source): string {
  if (isDerived(source)) return `${source.collection.name} ${source.key} ${keyOf(source.from)}`;
  const { collection, filter, fields, sort, limit, everyMs } = source;
  return `${collection.name} ${write([filter, fields, sort ?? null, limit ?? null, everyMs ?? null])}`;
}

/** Follows another result. */
abstract class FollowingResult extends LiveResult implements Watcher {
  readonly loaded: Promise<void>;

  constructor(
    key: string,
    collection: CollectionInfo,
    readonly from: LiveResult,
  ) {
    super(key, collection);
    this.loaded = from.loaded.then(() => {
      if (this.isOver) return;
      from.watchers.add(this);
      this.follow();
    });
  }

  catchUp() {
    return this.from.catchUp();
  }

  protected abstract follow(): void;

  changed(): void {
    this.follow();
  }
}

/** Tells the changes of another result together, from time to time. */
class PacedResult extends FollowingResult {
  #next?: NodeJS.Timeout;

  constructor(
    key: string,
    readonly everyMs: number,
    from: LiveResult,
  ) {
    super(key, from.collection, from);
  }

  protected follow(): void {
    this.takeFrom(this.from);
  }

  override changed(): void {
    this.#next ??= setTimeout(() => {
      this.#next = undefined;
      if (!this.isOver) this.follow();
    }, this.everyMs).unref();
  }
}

class DerivedResult extends FollowingResult {
  #version = 0;

  constructor(
    key: string,
    readonly source: DerivedQuery,
    from: LiveResult,
  ) {
    super(key, source.collection, from);
  }

  protected follow(): void {
    const version = ++this.#version;
    const made = this.source.make(this.from.documents);
    const ids = new Set(made.map(record => record._id));
    const gone = [...this.entries.keys()].filter(id => !ids.has(id)).map(id => ({ id, version }));
    this.take([...gone, ...made.map(document => ({ id: document._id, version, document }))]);
  }
}

/** Milliseconds for which a result is kept after its last user has left: a page that reloads finds it again. */
const graceMs = 5000;

/** Milliseconds to wait before the database is asked again after it gave no answer. */
const pauseMs = 1000;

/** Keeps the answers of all watched questions current, and finds those that a change touches by index. */
export class LiveEngine {
  readonly #results = new Map<string, LiveResult>();
  readonly #endings = new Map<LiveResult, NodeJS.Timeout>();
  readonly #queries = new Map<string, { index: InterestIndex<LiveQuery>; all: Set<LiveQuery>; holders: Holders }>();
  readonly newest = new NewestVersions();
  #isBehind = false;
  #renewing?: Promise<void>;

  constructor(readonly ask: Ask) {}

  /** Whether a change of this collection could matter to anybody here. */
  watches(collection: CollectionInfo): boolean {
    return this.#queries.has(collection.name);
  }

  /** Whether anybody here may want to know of a document's change, as far as these keys tell. */
  cares(collection: CollectionInfo, id: string, keys?: Readonly<Record<string, readonly string[]>>): boolean {
    const queries = this.#queries.get(collection.name);
    if (!queries) return false;
    return !keys || queries.holders.has(id) || queries.index.mayHaveCandidates(keys);
  }

  /** Gives the shared result; whoever took it gives it back with `release`. */
  take(source: Source): LiveResult {
    const key = keyOf(source);
    let result = this.#results.get(key);
    if (!result) {
      const started = this.#start(key, source);
      this.#results.set(key, started);
      // A question that failed is asked anew by the next who wants it.
      started.loaded.catch(() => this.#end(started));
      result = started;
    }
    clearTimeout(this.#endings.get(result));
    this.#endings.delete(result);
    result.users++;
    return result;
  }

  release(result: LiveResult): void {
    if (--result.users > 0 || result.isOver) return;
    this.#endings.set(result, setTimeout(() => this.#end(result), graceMs).unref());
  }

  /** Brings committed changes to all who watch; the promise ends when they have them all. */
  async publish(changes: readonly Changed[]): Promise<void> {
    const touched = new Set<LiveQuery>();
    const shown = new Set<Promise<void>>();
    for (const change of changes) {
      // News from other servers can come late: a document that has gone since must not return.
      if (!this.newest.tell(change.collection, change.id, change.version)) continue;
      const queries = this.#queries.get(change.collection.name);
      if (!queries) continue;
      const concerned = change.document ? queries.index.candidates(change.document) : new Set<LiveQuery>();
      for (const query of queries.holders.get(change.id) ?? []) concerned.add(query);
      for (const query of concerned) {
        touched.add(query);
        shown.add(query.tell(change));
      }
    }
    // What changes hundreds of teams is told to hundreds of phones: others have their turns in between.
    await inPortions(touched, query => query.apply());
    await Promise.all(shown);
  }

  /** Asks every query again, because changes may have been missed, until the database has answered them all. */
  renew(): Promise<void> {
    this.#isBehind = true;
    this.#renewing ??= this.#renew();
    return this.#renewing;
  }

  close(): void {
    this.#isBehind = false;
    for (const ending of this.#endings.values()) clearTimeout(ending);
    this.#endings.clear();
    this.#results.clear();
    this.#queries.clear();
  }

  async #renew(): Promise<void> {
    while (this.#isBehind) {
      this.#isBehind = false;
      const queries = [...this.#queries.values()].flatMap(({ all }) => [...all]);
      const answers = await Promise.allSettled(queries.map(query => query.refresh()));
      const failed = answers.find(answer => answer.status === 'rejected');
      if (!failed) continue;
      logFault('Live queries could not be renewed', failed.reason);
      await sleep(pauseMs, undefined, { ref: false });
      this.#isBehind = this.#queries.size > 0;
    }
    this.#renewing = undefined;
  }

  #start(key: string, source: Source): LiveResult {
    if (isDerived(source)) return this.#follow(source.from, from => new DerivedResult(key, source, from));
    const { everyMs, ...query } = source;
    if (everyMs) return this.#follow(query, from => new PacedResult(key, everyMs, from));
    return this.#query(key, query);
  }

  #query(key: string, query: Query): LiveQuery {
    let queries = this.#queries.get(query.collection.name);
    if (!queries) {
      queries = { index: new InterestIndex(), all: new Set(), holders: new Map() };
      this.#queries.set(query.collection.name, queries);
    }
    const live = new LiveQuery(key, query, this.ask, queries.holders, this.newest);
    queries.index.add(live);
    queries.all.add(live);
    return live;
  }

  #follow(source: Source, make: (from: LiveResult) => FollowingResult): FollowingResult {
    return make(this.take(source));
  }

  #end(result: LiveResult): void {
    if (result.isOver) return;
    result.isOver = true;
    clearTimeout(this.#endings.get(result));
    this.#endings.delete(result);
    this.#results.delete(result.key);
    if (result instanceof FollowingResult) {
      result.from.watchers.delete(result);
      this.release(result.from);
    } else if (result instanceof LiveQuery) {
      const queries = this.#queries.get(result.collection.name);
      queries?.index.remove(result);
      queries?.all.delete(result);
      result.end();
      if (!queries?.all.size) this.#queries.delete(result.collection.name);
    }
  }
}
