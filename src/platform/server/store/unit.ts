import type { CollectionInfo } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { News } from '../bus.ts';
import type { Connection, Driver, OpenTransaction, Row, Statement } from './driver.ts';

/** A document's state after a change: `document` is absent when it was removed. */
export interface Changed {
  collection: CollectionInfo;
  id: string;
  version: number;
  document?: Document;
  size: number;
}

/** Changes of one transaction that may be on their way at once. */
const mostWaiting = 100;

/** Who of this process waits for which lock: the end of each line. */
export type LockLines = Map<string, Promise<void>>;

/**
 * One piece of work that happens whole or not at all. The database's transaction begins with the first change or
 * lock, so that work which only reads costs none.
 */
export class Unit {
  readonly changes = new Map<string, Changed>();
  /** What other instances hear with the commit. */
  readonly news: News[] = [];
  readonly afterCommit: (() => unknown)[] = [];
  readonly #locks = new Set<string>();
  #transaction?: Promise<OpenTransaction>;
  #isOver = false;
  #sent = 0;
  #leaveLine = () => {};

  constructor(
    readonly driver: Driver,
    readonly lines: LockLines,
  ) {}

  get begun(): boolean {
    return this.#transaction !== undefined;
  }

  async reading(): Promise<Connection> {
    return (await this.#transaction) ?? this.driver;
  }

  writing(): Promise<OpenTransaction> {
    this.#transaction ??= this.#begin();
    return this.#transaction;
  }

  /** What goes on after the end, because nobody waited for it, would else slip into somebody else's transaction. */
  async #begin(): Promise<OpenTransaction> {
    this.#requireOpen();
    const transaction = await this.driver.begin();
    return {
      ...transaction,
      query: async (sql, values) => {
        this.#requireOpen();
        return transaction.query(sql, values);
      },
      send: (statement, received) => {
        this.#requireOpen();
        transaction.send(statement, received);
      },
    };
  }

  /** Sends a change without waiting for its answer. Now and then somebody has to: what waits fills the memory. */
  async send(statement: Statement, received: (rows: Row[]) => void): Promise<void> {
    const transaction = await this.writing();
    transaction.send(statement, received);
    if (++this.#sent % mostWaiting === 0) await transaction.query('SELECT 1');
  }

  #requireOpen(): void {
    if (this.#isOver) throw new Error('This work went on after its transaction had ended.');
  }

  /** Holds the name until the end; asking again for a held one is free. */
  async lock(name: string): Promise<void> {
    if (this.#locks.has(name)) return;
    this.#transaction ??= this.driver.embedded ? this.#begin() : this.#beginInLine(name);
    const transaction = await this.writing();
    // The embedded store runs one transaction at a time: whoever has begun holds every lock.
    if (!this.driver.embedded) await transaction.query('SELECT pg_advisory_xact_lock(hashtextextended($1, 0))', [name]);
    this.#locks.add(name);
  }

  /**
   * Each place in the database's own line costs a connection, and a group whose phones all wait would take them from
   * everybody. Who holds nothing yet can wait here without blocking anybody.
   */
  async #beginInLine(name: string): Promise<OpenTransaction> {
    const before = this.lines.get(name);
    const turn = new Promise<void>(resolve => {
      this.#leaveLine = () => {
        if (this.lines.get(name) === turn) this.lines.delete(name);
        resolve();
      };
    });
    this.lines.set(name, turn);
    await before;
    return this.#begin();
  }

  async commit(stored: () => void, last?: readonly Statement[]): Promise<void> {
    const transaction = await this.#transaction;
    this.#isOver = true;
    await transaction?.commit(stored, last);
    this.#leaveLine();
  }

  async rollback(): Promise<void> {
    const transaction = await this.#transaction?.catch(() => undefined);
    this.#isOver = true;
    // A connection that broke has rolled back by itself.
    await transaction?.rollback().catch(() => {});
    this.#leaveLine();
  }
}
