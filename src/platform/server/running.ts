import { currentRunning, type Running, runWith } from '#platform/shared/running.ts';
import type { Server } from './server.ts';
import type { CallStages } from './stages.ts';
import type { Transaction } from './store/transaction.ts';

/**
 * A customer's data space by its name: with all that it holds, or only with what was made in it, where it also holds
 * what belongs to others.
 */
export type DataSpace = string | { madeIn: string };

export const partitionName = (space: DataSpace | null): string | null =>
  space !== null && typeof space === 'object' ? space.madeIn : space;

/** The state that follows a piece of server work through every `await`. */
export interface ServerRunning extends Running {
  readonly onServer: true;
  readonly server: Server;
  /** Absent where each change commits by itself. */
  readonly transaction?: Transaction;
  /** The transaction that waits for this work, although the work is no part of it. */
  readonly waiting?: Transaction;
  /** The customer's data space to which the work is bound; null sees everything. */
  readonly partition: DataSpace | null;
  /** For whom the work is done, also while it sees everything. */
  readonly customer: string | null;
  /** Who called, when a client did. */
  readonly userId?: string | null;
  /** Counts the letters that a transaction adds to the database, and may refuse it for them. */
  readonly meter?: (letters: number) => Promise<void>;
  /** Given in a call whose stages commit alone. */
  readonly stages?: CallStages;
}

export function serverRunning(): ServerRunning {
  const running = currentRunning();
  if (!running?.onServer)
    throw new Error('This needs to run inside a server: in a call, a job, a route or `server.run`.');
  return running as ServerRunning;
}

/** Whether the running work, or whoever waits for it, holds a transaction that has begun. */
export function holdsTransaction(): boolean {
  const { transaction, waiting } = (currentRunning() ?? {}) as Partial<ServerRunning>;
  return Boolean(transaction?.isUnderWay || waiting?.isUnderWay);
}

export const rebound = <T>(change: Partial<ServerRunning>, work: () => T): T =>
  runWith({ ...serverRunning(), ...change } as ServerRunning, work);
