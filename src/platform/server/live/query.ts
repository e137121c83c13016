import { inShape, type Query } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { compareValues, matches, selection, valueAt } from '#platform/shared/filters.ts';
import { inPortions, partsOf } from '../portions.ts';
import type { Changed } from '../store/transaction.ts';
import type { NewestVersions } from './newest.ts';
import { documentsAtOnce, LiveResult } from './result.ts';

interface Found {
  version: number;
  document: Document;
}

/** Committed changes that were told together. */
interface News {
  readonly changes: Changed[];
  readonly shown: Promise<void>;
  readonly show: (applied: Promise<void>) => void;
}

function someNews(): News {
  let show: News['show'] = () => {};
  const shown = new Promise<void>(resolve => {
    show = resolve;
  });
  // Whoever tells hears of a failure, maybe a moment later.
  shown.catch(() => {});
  return { changes: [], shown, show };
}

export type Ask = (query: Query) => Promise<Found[]>;

/** By the id of a document, the queries whose present answer holds it. */
export type Holders = Map<string, Set<LiveQuery>>;

/** A query on a stored collection. One with a limit is asked again when a change may move documents across the limit. */
export class LiveQuery extends LiveResult {
  readonly loaded: Promise<void>;
  readonly #select: <T extends Document>(document: T) => T;
  /** The query is at the database, and may have to go there once more afterwards. */
  #asking?: Promise<void>;
  #next?: Promise<void>;
  #behind?: Promise<void>;
  /** Changes that were told and don't show yet. */
  #news?: News;
  /** The changes that wait for the answer that is on its way: the newest version of each document. */
  readonly #waiting = new Map<string, number>();
  /** How many changes had been told when the database was asked last. */
  #told = 0;

  constructor(
    key: string,
    readonly query: Query,
    readonly ask: Ask,
    readonly holders: Holders,
    readonly newest: NewestVersions,
  ) {
    super(key, query.collection);
    const select = selection(query.fields);
    this.#select = document => select(inShape(query.collection, document));
    this.loaded = this.refresh();
  }

  get filter() {
    return this.query.filter;
  }

  catchUp(): Promise<void> | undefined {
    this.apply();
    return this.#behind;
  }

  protected override holds(id: string, held: boolean): void {
    const queries = this.holders.get(id) ?? new Set();
    if (held) queries.add(this);
    else queries.delete(this);
    if (queries.size) this.holders.set(id, queries);
    else this.holders.delete(id);
  }

  /** Ends the query when its last subscriber has left. */
  end(): void {
    for (const id of this.entries.keys()) this.holds(id, false);
    this.entries.clear();
  }

  /** Notes a committed change for the next `apply`; the promise ends when it shows. */
  tell(change: Changed): Promise<void> {
    // The answer that is on its way may be older than this change.
    if (this.#asking) this.#waiting.set(change.id, change.version);
    this.#news ??= someNews();
    this.#news.changes.push(change);
    return this.#news.shown;
  }

  /** Shows the changes that were told by now. */
  apply(): void {
    const news = this.#news;
    if (!news) return;
    this.#news = undefined;
    // A document that has changed again since, and left this query's sight, must not come in.
    const isPassed = ({ id, version }: Changed) => this.newest.toldAfter(0, this.collection, id) > version;
    news.show(this.#apply(news.changes.filter(change => !isPassed(change))));
  }

  #apply(changes: readonly Changed[]): Promise<void> {
    if (!this.#asking) return this.#follow(changes);
    const applied = this.#asking
      .catch(() => {})
      .then(() => this.#follow(changes.filter(one => !this.#hasLeft(one.id, one.version))));
    return this.#note(applied);
  }

  /** Holds back whoever wants to see what is current. */
  #note(applied: Promise<void>): Promise<void> {
    const behind = applied
      .catch(() => {})
      .then(() => {
        if (this.#behind === behind) this.#behind = undefined;
      });
    this.#behind = behind;
    return applied;
  }

  /** Asks the database again. Calls that come while it is being asked share one further question. */
  refresh(): Promise<void> {
    if (!this.#asking && !this.#next) return this.#ask();
    this.#next ??= Promise.resolve(this.#asking)
      .catch(() => {})
      .then(() => {
        this.#next = undefined;
        return this.#ask();
      });
    return this.#next;
  }

  #ask(): Promise<void> {
    this.#waiting.clear();
    this.#told = this.newest.count;
    const asking = this.ask(this.query)
      .then(found => this.#replace(found))
      .finally(() => {
        this.#asking = undefined;
      });
    this.#asking = asking;
    return asking;
  }

  /**
   * Whether the document left the query's sight while the database was being asked: a newer change was told, but not
   * here. The answer may still hold the document, and nothing would take it out again.
   */
  #hasLeft(id: string, version: number): boolean {
    const newest = this.newest.toldAfter(this.#told, this.collection, id);
    return newest > version && newest > (this.#waiting.get(id) ?? 0);
  }

  async #replace(found: readonly Found[]): Promise<void> {
    const ids = new Set(found.map(({ document }) => document._id));
    const gone = [...this.entries]
      .filter(([id]) => !ids.has(id))
      .map(([id, { version }]) => ({ id, version: version + 1, document: undefined }));
    const kept = found.map(({ version, document }) => ({ id: document._id, version, document }));
    await inPortions(partsOf([...gone, ...kept], documentsAtOnce), part => {
      if (this.isOver) return;
      const present = part.filter(({ id, version, document }) => !document || !this.#hasLeft(id, version));
      this.take(present.map(one => ({ ...one, document: one.document && this.#select(one.document) })));
    });
  }

  async #follow(changes: readonly Changed[]): Promise<void> {
    if (this.isOver) return;
    if (this.query.limit !== undefined && changes.some(change => this.#mayMove(change))) {
      return this.#note(this.refresh());
    }
    this.take(changes.map(change => this.#stateOf(change)));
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
