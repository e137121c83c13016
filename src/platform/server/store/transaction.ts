import type { CollectionInfo } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { News } from '../bus.ts';
import type { DatabaseTransaction, Driver, Queryable, Row, Statement } from './driver.ts';

/** A document's state after a change: `document` is absent when it was removed. */
export interface Changed {
  collection: CollectionInfo;
  id: string;
  version: number;
  document?: Document;
}

/** How many changes of one transaction may be sent before their answers are awaited. */
const mostWaiting = 100;

/** Milliseconds of work without a question after which a change waits for its answer: others have their turns then. */
const longestMs = 20;

/** By lock, the last of this process's transactions that wait for it: whoever comes next waits for that one's end. */
export type LockQueues = Map<string, Promise<void>>;

/**
 * One piece of work that happens whole or not at all. The database's transaction begins with the first change or
 * lock, so that work which only reads costs none.
 */
export class Transaction {
  /** In tests, a transaction that has begun and waits for anything but the database fails: it would hold others up. */
  static mayIdle = true;
  readonly changes = new Map<string, Changed>();
  /** Changes of which the database still has to tell whether they count, by document: its next change waits for that. */
  readonly undecided = new Map<string, Promise<unknown>>();
  /** News that other instances hear with the commit. */
  readonly news: News[] = [];
  readonly afterCommit: (() => unknown)[] = [];
  /** Letters by which it has made documents longer; what became shorter doesn't count. */
  growth = 0;
  readonly #locks = new Set<string>();
  #begun?: Promise<DatabaseTransaction>;
  #isOver = false;
  #sent = 0;
  /** When the database answered last. */
  #answeredAt = 0;
  #asked = 0;
  #answered = 0;
  #hasIdled = false;
  #leaveQueue = () => {};

  constructor(
    readonly driver: Driver,
    readonly queues: LockQueues,
  ) {}

  get begun(): boolean {
    return this.#begun !== undefined;
  }

  get isUnderWay(): boolean {
    return this.begun && !this.#isOver;
  }

  /**
   * Asks within the transaction as soon as that has begun, which work side by side may do at any moment: a question beside
   * it would wait for its end in the embedded store, and it for the answer.
   */
  readonly reading: Queryable = {
    query: (sql, values) =>
      this.#begun ? this.#begun.then(open => open.query(sql, values)) : this.driver.query(sql, values),
  };

  writing(): Promise<DatabaseTransaction> {
    this.#begun ??= this.#begin();
    return this.#begun;
  }

  /** Work that nobody awaited may go on after the end: its statements would slip into another transaction. */
  async #begin(): Promise<DatabaseTransaction> {
    this.#requireOpen();
    const open = await this.#ask(() => this.driver.begin());
    return {
      ...open,
      query: async (sql, values) => {
        this.#requireOpen();
        return this.#ask(() => open.query(sql, values));
      },
      send: (statement, received) => {
        this.#requireOpen();
        open.send(statement, received);
      },
      commit: async (stored, last) => {
        this.#requireBusy();
        await open.commit(stored, last);
      },
    };
  }

  async #ask<T>(question: () => Promise<T>): Promise<T> {
    this.#asked++;
    try {
      return await question();
    } finally {
      this.#answered++;
      this.#answeredAt = performance.now();
      if (!Transaction.mayIdle) this.#watch(this.#asked);
    }
  }

  /** Work that goes on with an answer asks the next question, or ends, before the process turns to anything else. */
  #watch(asked: number): void {
    setImmediate(() => {
      this.#hasIdled ||= !this.#isOver && asked === this.#asked && asked === this.#answered;
    });
  }

  #requireBusy(): void {
    if (this.#hasIdled) throw new Error('A transaction that had begun waited for something else than the database.');
  }

  /**
   * Sends changes without waiting for their answers, but after each hundred, as unanswered changes fill the memory, and
   * after long work. They leave together: a newer state, made side by side in this transaction, can't come before one of
   * them.
   */
  async send(statements: readonly Statement[], received: (rows: Row[]) => void): Promise<void> {
    const open = await this.writing();
    for (const statement of statements) open.send(statement, received);
    this.#sent += statements.length;
    if (this.#sent < mostWaiting && performance.now() - this.#answeredAt <= longestMs) return;
    this.#sent = 0;
    await open.query('SELECT 1');
  }

  #requireOpen(): void {
    if (this.#isOver) throw new Error('This work went on after its transaction had ended.');
    this.#requireBusy();
  }

  /** Holds the lock of this name until the transaction ends; taking it again costs nothing. */
  async lock(name: string): Promise<void> {
    if (this.#locks.has(name)) return;
    this.#begun ??= this.driver.embedded ? this.#begin() : this.#beginInQueue(name);
    const open = await this.writing();
    // The embedded store runs one transaction at a time: the one that has begun holds every lock.
    if (!this.driver.embedded) await open.query('SELECT pg_advisory_xact_lock(hashtextextended($1, 0))', [name]);
    this.#locks.add(name);
  }

  /**
   * Begins behind this process's other transactions that wait for the same lock. Waiting inside the database takes a
   * connection, and one group whose phones all wait would take them all. A transaction that holds nothing yet waits
   * here instead: it blocks nobody.
   */
  async #beginInQueue(name: string): Promise<DatabaseTransaction> {
    const before = this.queues.get(name);
    const end = new Promise<void>(resolve => {
      this.#leaveQueue = () => {
        if (this.queues.get(name) === end) this.queues.delete(name);
        resolve();
      };
    });
    this.queues.set(name, end);
    await before;
    return this.#begin();
  }

  async commit(stored: () => void, last?: readonly Statement[]): Promise<void> {
    const open = await this.#begun;
    this.#isOver = true;
    await open?.commit(stored, last);
    this.#leaveQueue();
  }

  async rollback(): Promise<void> {
    const open = await this.#begun?.catch(() => undefined);
    this.#isOver = true;
    // A connection that broke has rolled back by itself.
    await open?.rollback().catch(() => {});
    this.#leaveQueue();
  }
}
