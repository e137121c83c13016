import type { Rhythm } from './rhythms.ts';
import type { ServerSettings } from './server.ts';

export interface JobRun {
  name: string;
  /** When the job was to run. It runs later when no server was there, and a repeating one also after failures. */
  due: Date;
  /** 1 at first, more after failures. */
  attempt: number;
}

export interface JobOptions<Data> {
  /** Names the lock that its transaction takes first: the group's, for whatever changes a group or its teams. */
  lock?: (data: Data) => string;
  /**
   * Whom the job asks outside, such as the mail server. Each has places of its own: one who is slow or silent keeps
   * only those jobs waiting that need them. A job that reads much of the database names that, and asks it in steps of
   * its own.
   *
   * Such a job runs without a transaction, and again after a crash: it must be harmless twice. What has to happen once,
   * its body returns as a function: that is done in one transaction with the job's end.
   */
  outside?: string;
  /** The job is given up after so many failures; otherwise it is tried, ever more seldom, until it succeeds. */
  attempts?: number;
  /** After so many failures the job is tried once a day; otherwise the pauses stay below an hour. */
  dailyAfter?: number;
  /** Which instances carry the job out, by their settings; all of them unless it says so. */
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
