import { setTimeout as sleep } from 'node:timers/promises';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import {
  brokenRuns,
  type Claimed,
  claimed,
  isBrokenOff,
  isFree,
  type JobRunner,
  mostBrokenRuns,
  putOff,
} from './job-runner.ts';
import { log, logFault } from './log.ts';
import { atMost } from './patience.ts';
import type { Server } from './server.ts';

const lookEveryMs = 5000;
/** Milliseconds for which lone runs and all others wait for each other: the timers of games have to ring. */
const quietMs = 1000;
const aloneMs = 3000;
/**
 * Milliseconds for which a lone run, which may go on beside others by then, counts as the cause of the server's end.
 */
const suspectedMs = 60_000;

/**
 * Jobs during which the server has ended twice. Each may be why, or only have run beside the one that is, so each runs
 * while no other does. If the server ends again, the job is laid aside: it would end every server that takes it.
 */
export class LoneRuns {
  #isStopped = false;

  constructor(
    readonly server: Server,
    readonly runners: ReadonlyMap<string | undefined, JobRunner>,
  ) {}

  /** Runs these jobs one by one. All other jobs go on as soon as none of these is left from before the start. */
  async start(): Promise<void> {
    while (!this.#isStopped) {
      const ranOne = await this.#runNext().catch(error => {
        if (!this.#isStopped) logFault('Jobs that were broken off could not be looked for', error);
      });
      for (const runner of this.runners.values()) runner.goOn();
      await sleep(ranOne ? aloneMs : lookEveryMs, undefined, { ref: false });
    }
  }

  stop(): void {
    this.#isStopped = true;
  }

  /** Runs the next job that has to run alone, and gives whether there was one. */
  async #runNext(): Promise<boolean> {
    await this.#layAside();
    const job = await this.#claim();
    if (!job) return false;
    const all = [...this.runners.values()];
    await atMost(quietMs, Promise.all(all.map(runner => runner.rest())));
    const runner = this.runners.get(job.kind.outside);
    if (!runner) return false;
    let isOver = false;
    const end = runner.start(job).then(() => {
      isOver = true;
    });
    await atMost(aloneMs, end);
    for (const one of all) one.goOn();
    await atMost(suspectedMs, end);
    if (!isOver) await runner.forgive([job.id]);
    return true;
  }

  get #kinds(): string[] {
    return [...this.runners.values()].flatMap(({ kinds }) => kinds);
  }

  /** Takes the next job that has to run alone. The timers of games come first: they are over in a moment. */
  async #claim(): Promise<Claimed | undefined> {
    const [row] = await this.server.driver.query(
      `UPDATE jobs SET leased = now() + interval '30 seconds', ends = ${brokenRuns}
       WHERE name IN (SELECT name FROM jobs
                      WHERE ends > 0 AND ${isFree} AND ${brokenRuns} = ${mostBrokenRuns} AND kind = ANY($2)
                      ORDER BY kind = ANY($3) DESC, due LIMIT 1 FOR UPDATE SKIP LOCKED)
       RETURNING *`,
      [serverNow(), this.#kinds, this.runners.get(undefined)?.kinds],
    );
    return row && claimed(row);
  }

  async #layAside(): Promise<void> {
    const rows = await this.server.driver.query(
      `UPDATE jobs SET leased = NULL, ends = ${brokenRuns}
       WHERE ends > 0 AND ${isBrokenOff} AND ${brokenRuns} > ${mostBrokenRuns} AND kind = ANY($1) RETURNING *`,
      [this.#kinds],
    );
    for (const job of rows.map(claimed)) {
      // Each night and each month need their repeating jobs, so one that ends the server gets another try each day.
      const next = job.kind.rhythm?.(new Date(serverNow() + dayMs));
      if (next) await putOff(this.server.driver, job, next.getTime(), mostBrokenRuns);
      log('A job is laid aside: the server ended each time while it ran', {
        job: job.name,
        ...(next && { until: next }),
      });
    }
  }
}
