import type { CollectionInfo } from './collection.ts';
import type { Document, Filter, FindOptions } from './documents.ts';
import { randomId } from './ids.ts';
import type { PublicSettings } from './settings.ts';

/** Where the running code reads and writes: the server's store, or a client's replica in a provisional run. */
export interface DocumentStore {
  find(collection: CollectionInfo, filter: Filter<Document>, options: FindOptions<Document>): Promise<Document[]>;
  count(collection: CollectionInfo, filter: Filter<Document>): Promise<number>;
  insert(collection: CollectionInfo, documents: readonly Document[]): Promise<void>;
  /** Runs the recipe on each match (the first alone unless `many`) and gives what it returned for each. */
  update(
    collection: CollectionInfo,
    filter: Filter<Document>,
    recipe: (draft: Document) => unknown,
    options: UpdateOptions & { many: boolean },
  ): Promise<unknown[]>;
  remove(collection: CollectionInfo, filter: Filter<Document>): Promise<number>;
}

export interface UpdateOptions {
  /** Tells the hooks that the change is worth a new date. */
  dated?: boolean;
}

/** What belongs to the running call, job or provisional run and follows it through every `await`. */
export interface Running {
  readonly store: DocumentStore;
  readonly onServer: boolean;
  /** The public settings, on the server, where several servers may run in one process. */
  readonly settings?: PublicSettings;
  /** Draws ids for a call: both of its runs then get the same ones. */
  readonly newId?: (collection: string) => string;
}

export interface Carrier {
  run<T>(running: Running, work: () => T): T;
  current(): Running | undefined;
}

// A browser runs one provisional run at a time, so a variable is enough there.
let present: Running | undefined;
let carrier: Carrier = {
  run(running, work) {
    const before = present;
    present = running;
    const restore = () => {
      present = before;
    };
    let result: ReturnType<typeof work>;
    try {
      result = work();
    } catch (error) {
      restore();
      throw error;
    }
    if (result instanceof Promise) return result.finally(restore) as typeof result;
    restore();
    return result;
  },
  current: () => present,
};

/** Node.js brings a carrier that keeps many runs apart (`platform/shared/running-node.ts`). */
export function installCarrier(better: Carrier): void {
  carrier = better;
}

export const runWith = <T>(running: Running, work: () => T): T => carrier.run(running, work);
export const currentRunning = (): Running | undefined => carrier.current();

export function running(): Running {
  const found = carrier.current();
  if (!found) throw new Error('Documents are reached inside a call, a job, a publication or `inServer` alone.');
  return found;
}

/** A fresh document id: the same in the provisional run and in the server's run of one call. */
export const newId = (collection: string): string => carrier.current()?.newId?.(collection) ?? randomId();
