import type { Document, Draft, Fields, Filter, FindOptions, Fresh } from './documents.ts';
import { newId, running, type UpdateOptions } from './running.ts';
import { onceEach, type Shape } from './shapes.ts';

export interface CollectionOptions {
  /** Documents belong to customers: they carry `_groupId`, and a bound partition sees only its own. */
  partitioned?: boolean;
  /** Paths by which documents are looked up often. `_id` and, if partitioned, `_groupId` always are. */
  indexes?: readonly string[];
  /**
   * Paths that are compared among the documents that an index finds. They have no index of their own, which would make each
   * change dearer.
   */
  compared?: readonly string[];
  /** Paths, or sets of paths joined by a comma, of which no two documents may hold the same values. */
  unique?: readonly string[];
  /** Paths of large branches: stored apart, and written only when they changed. */
  heavy?: readonly string[];
  /**
   * Paths of long lists of which a reader gets those fields alone that it asks for. Their records have to be readable
   * without any other field.
   */
  inParts?: readonly string[];
  /** The server knows how long documents are without reading them. Not together with `heavy`. */
  measured?: boolean;
  /** Whoever changes a document holds the lock named by its value at this path, which never changes: the store takes it. */
  lock?: { path: string; name: (value: string) => string };
  /** The documents exist in replicas alone: a publication makes them. */
  unstored?: boolean;
  /** How the server reads documents, whatever is stored. */
  shape?: Shape;
}

type Hook<Args extends unknown[]> = (...args: Args) => unknown;

/** Hooks run on the server alone, inside the transaction of the change, once for each document unless they say more. */
export interface Hooks<T = Document> {
  /** May change the document, which is not stored yet. */
  beforeInsert: Hook<[document: Draft<T>]>[];
  /** Runs once for all that were stored together. */
  afterInsert: Hook<[documents: readonly T[]]>[];
  /** Runs at once after the update's own function, on the same draft; it can't wait for anything. */
  beforeUpdate: Hook<[draft: Draft<T>, before: T, options: UpdateOptions]>[];
  afterUpdate: Hook<[after: T, before: T]>[];
  beforeRemove: Hook<[document: T]>[];
  afterRemove: Hook<[document: T]>[];
}

export interface CollectionInfo {
  readonly name: string;
  readonly options: CollectionOptions;
  readonly hooks: Hooks<never>;
}

/** A query that a publication keeps answered: the documents, and the fields of them that its reader may see. */
export interface Query {
  readonly collection: CollectionInfo;
  readonly filter: Filter<Document>;
  readonly fields: Fields;
  readonly sort?: FindOptions<Document>['sort'];
  readonly limit?: number;
  /** Changes are told together, this many milliseconds apart: for what changes all the time and needn't be seen at once. */
  readonly everyMs?: number;
}

/** A field of the documents, or a path that begins with one. */
export type PathIn<T> = (keyof T & string) | `${keyof T & string}${'.' | '['}${string}`;
interface QueryOptions<T> extends Pick<Query, 'limit' | 'everyMs'>, Pick<FindOptions<T>, 'sort'> {
  fields: 'all' | readonly PathIn<T>[] | { without: readonly PathIn<T>[] };
}

/** What a client's replica offers to screens: read at once, and observed. */
export interface LiveDocuments<T extends Document> {
  findOne(which: string | Filter<T> | null | undefined, options?: FindOptions<T>): T | undefined;
  find(filter?: Filter<T>, options?: FindOptions<T>): readonly T[];
  count(filter?: Filter<T>): number;
}

const byName = new Map<string, Collection<never>>();
let liveSource: ((collection: CollectionInfo) => LiveDocuments<never>) | undefined;

/** The page's client gives its replica to `Collection.live`. */
export function provideLive(source: typeof liveSource): void {
  liveSource = source;
}

/** The document as its collection says that it is read. */
export const inShape = <T extends Document>({ options: { shape } }: CollectionInfo, document: T): T =>
  (shape?.read(document) as T | undefined) ?? document;

const filterOf = <T extends Document>(which: string | Filter<T>) =>
  (typeof which === 'string' ? { _id: which } : which) as Filter<Document>;

export class Collection<T extends Document> implements CollectionInfo {
  readonly hooks: Hooks<T> = {
    beforeInsert: [],
    afterInsert: [],
    beforeUpdate: [],
    afterUpdate: [],
    beforeRemove: [],
    afterRemove: [],
  };

  constructor(
    readonly name: string,
    readonly options: CollectionOptions,
  ) {}

  /** The replica of the page's client. */
  get live(): LiveDocuments<T> {
    if (!liveSource) throw new Error('No client runs on this page.');
    return liveSource(this) as unknown as LiveDocuments<T>;
  }

  async findOne<F extends keyof T & string>(
    which: string | Filter<T>,
    options: FindOptions<T> & { fields: readonly F[] },
  ): Promise<Pick<T, F | '_id'> | undefined>;
  async findOne(which: string | Filter<T>, options?: FindOptions<T>): Promise<T | undefined>;
  async findOne(which: string | Filter<T>, options: FindOptions<T> = {}): Promise<unknown> {
    // A record may lack a link that its type has: the link leads nowhere.
    if (which === undefined || which === null) return undefined;
    return (await running().store.find(this, filterOf(which), { ...options, limit: 1 } as FindOptions<Document>))[0];
  }

  async find<F extends keyof T & string>(
    filter: Filter<T>,
    options: FindOptions<T> & { fields: readonly F[] },
  ): Promise<Pick<T, F | '_id'>[]>;
  async find(filter: Filter<T>, options?: FindOptions<T>): Promise<T[]>;
  async find(filter: Filter<T>, options: FindOptions<T> = {}): Promise<unknown[]> {
    return running().store.find(this, filter as Filter<Document>, options as FindOptions<Document>);
  }

  async count(filter: Filter<T> = {} as Filter<T>): Promise<number> {
    return running().store.count(this, filter as Filter<Document>);
  }

  /** Stores a new document and gives its id. */
  async insert(document: Fresh<T>): Promise<string> {
    const _id = document._id ?? newId(this.name);
    await running().store.insert(this, [{ ...document, _id }]);
    return _id;
  }

  /** Stores several new documents at once and gives their ids. */
  async insertMany(documents: readonly Fresh<T>[]): Promise<string[]> {
    const fresh = documents.map(document => ({ ...document, _id: document._id ?? newId(this.name) }));
    if (fresh.length) await running().store.insert(this, fresh);
    return fresh.map(({ _id }) => _id);
  }

  /**
   * Changes one document in place, under its lock, and gives what the function returned; nothing when there is none.
   * The function may run again after a deadlock: it changes the draft and nothing else.
   */
  async update<R>(
    which: string | Filter<T>,
    change: (draft: Draft<T>) => R,
    options: UpdateOptions = {},
  ): Promise<R | undefined> {
    const recipe = change as unknown as (draft: Document) => unknown;
    const results = await running().store.update(this, filterOf(which), recipe, { ...options, many: false });
    return results[0] as R | undefined;
  }

  /** Changes every match in place and gives their number. */
  async updateMany(filter: Filter<T>, change: (draft: Draft<T>) => void, options: UpdateOptions = {}): Promise<number> {
    const recipe = change as unknown as (draft: Document) => unknown;
    return (await running().store.update(this, filterOf(filter), recipe, { ...options, many: true })).length;
  }

  /** Removes every match, each with its hooks, and gives their number. */
  async remove(which: string | Filter<T>): Promise<number> {
    return running().store.remove(this, filterOf(which));
  }

  /** Another layer looks these documents up by this path as well: said before the store opens. */
  alsoIndex(path: string): void {
    this.options.indexes = [...(this.options.indexes ?? []), path];
  }

  /** Says in which shape the server reads these documents, whatever is stored. */
  readAs({ read }: Shape<T>): void {
    this.options.shape = { read: onceEach(read) };
  }

  /** For publications: `fields` are what the reader may see. */
  query(filter: Filter<T>, options: QueryOptions<T>): Query {
    return { collection: this, filter: filter as Filter<Document>, ...options } as Query;
  }

  beforeInsert(hook: (document: Draft<T>) => unknown): void {
    this.hooks.beforeInsert.push(hook);
  }
  afterInsert(hook: (documents: readonly T[]) => unknown): void {
    this.hooks.afterInsert.push(hook);
  }
  beforeUpdate(hook: (draft: Draft<T>, before: T, options: UpdateOptions) => void): void {
    this.hooks.beforeUpdate.push(hook);
  }
  afterUpdate(hook: (after: T, before: T) => unknown): void {
    this.hooks.afterUpdate.push(hook);
  }
  beforeRemove(hook: (document: T) => unknown): void {
    this.hooks.beforeRemove.push(hook);
  }
  afterRemove(hook: (document: T) => unknown): void {
    this.hooks.afterRemove.push(hook);
  }
}

export function collection<T extends Document>(name: string, options: CollectionOptions = {}): Collection<T> {
  if (byName.has(name)) throw new Error(`There are two collections named ${name}.`);
  const made = new Collection<T>(name, options);
  byName.set(name, made as unknown as Collection<never>);
  return made;
}

export const collectionNamed = (name: string): CollectionInfo | undefined => byName.get(name);
export const allCollections = (): CollectionInfo[] => [...byName.values()];
