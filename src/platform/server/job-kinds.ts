import type { Rhythm } from './rhythms.ts';
import type { ServerSettings } from './server.ts';

export interface JobRun {
  name: string;
  /** When it was to run. It runs later when no server was there, and a repeating one also after failures. */
  due: Date;
  /** 1 at first, more after failures. */
  attempt: number;
}

export interface JobOptions<Data> {
  /** Names the lock that its transaction takes first: the group's, for whatever changes a group or its teams. */
  lock?: (data: Data) => string;
  /**
   * Whom it asks, such as the mail server. Each has places of its own: one who is slow or silent keeps only those waiting
   * who need them. The database is asked so by what reads much of it, in steps of its own.
   *
   * Such a job runs without a transaction, and again after a crash: it must be harmless twice. What has to happen once, its
   * body returns as a function: that is done in one transaction with the job's end.
   */
  outside?: string;
  /** Given up after so many failures; otherwise tried, ever more seldom, until it succeeds. */
  attempts?: number;
  /** Which instances carry it out, by their settings; all of them unless it says so. */
  runsWith?: (settings: ServerSettings) => boolean;
}

export interface JobKind extends JobOptions<never> {
  readonly body: (data: never, run: JobRun) => unknown;
  readonly rhythm?: Rhythm;
}

export const jobKinds = new Map<string, JobKind>();

export function declareJob(kind: string, parts: JobKind): void {
  if (jobKinds.has(kind)) throw new Error(`There are two kinds of job named ${kind}.`);
  jobKinds.set(kind, parts);
}
