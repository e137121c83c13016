/** The little that the store asks of a PostgreSQL, embedded or not. JSON comes as text, whole numbers as numbers. */
export type Row = Record<string, unknown>;

export interface Statement {
  sql: string;
  values: readonly unknown[];
}

export interface Queryable {
  query(sql: string, values?: readonly unknown[]): Promise<Row[]>;
}

export interface DatabaseTransaction extends Queryable {
  /**
   * Sends a change without waiting for its answer, which `received` gets before anything that is asked later, and before
   * `stored`. If it fails, whatever is asked next fails with its error, the commit at the latest.
   */
  send(statement: Statement, received: (rows: Row[]) => void): void;
  /**
   * `stored` runs when the changes stand and before the next transaction can begin; `last` is part of them. After a
   * commit that failed comes a rollback.
   */
  commit(stored: () => void, last?: readonly Statement[]): Promise<void>;
  rollback(): Promise<void>;
}

export interface Driver extends Queryable {
  /** The database is inside this process: transactions run one at a time, and there are no other servers to tell. */
  readonly embedded: boolean;
  /** Runs several statements without values. */
  script(sql: string): Promise<void>;
  begin(): Promise<DatabaseTransaction>;
  /** `renewed` runs each time after notices may have been lost. */
  listen(channel: string, listener: (payload: string) => void, renewed: () => void): Promise<void>;
  close(): Promise<void>;
}

/** The database can't be reached for the moment. Its last statement may have been carried out or not. */
export class DatabaseAway extends Error {
  readonly code = 'database-away';
  constructor(cause: unknown) {
    const { message, code } = cause as { message: string; code?: string };
    super(`The database fails for the moment: ${message || code}`, { cause });
  }
}

/** The database ended a transaction because this process said nothing in it for too long: it computed, or was frozen. */
export const isCut = (error: unknown): boolean => error instanceof DatabaseAway && codeOf(error.cause) === '25P03';

interface DatabaseError {
  code?: string;
  constraint?: string;
}

const codeOf = (error: unknown) => (error as DatabaseError | null)?.code;

/** A deadlock or a serialization failure: the transaction succeeds when it runs again. */
export const isConflict = (error: unknown): boolean => ['40P01', '40001'].includes(codeOf(error) ?? '');

/** The unique index that a change ran into. */
export const brokenIndex = (error: unknown): string | undefined =>
  codeOf(error) === '23505' ? ((error as DatabaseError).constraint ?? 'unknown') : undefined;
