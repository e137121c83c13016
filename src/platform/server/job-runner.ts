import { serverNow } from '#platform/shared/clock.ts';
import { randomId } from '#platform/shared/ids.ts';
import { read, write } from '#platform/shared/wire.ts';
import { lock } from './binding.ts';
import { bundled } from './bundled.ts';
import { type JobKind, type JobRun, jobKinds } from './job-kinds.ts';
import { log, logFault } from './log.ts';
import { atMost } from './patience.ts';
import { type DataSpace, serverRunning } from './running.ts';
import type { Server } from './server.ts';
import { passed } from './steady-clock.ts';
import { DatabaseAway, type Queryable, type Row } from './store/driver.ts';

export interface Claimed extends JobRun {
  kind: JobKind;
  /** The job's own id, drawn anew each time its name is scheduled: a run that ends never removes its successor. */
  id: string;
  data: never;
  partition: DataSpace | null;
  customer: string | null;
}

/** Milliseconds between two looks for jobs: they mend a lost notice, a clock that was set, an instance that died. */
const longestSleep = 10_000;
/**
 * For so long a job is leased by the server that has taken it, which renews the lease at every look; others take the
 * job when nobody does. Two that carry out the same transaction do no harm, so after a crash a game's timers needn't
 * wait as long as a mail that may be on its way.
 */
const leaseSeconds = { outside: 30, inside: 3 };
/** A lease that seems longer than any that is given comes from a clock that was set back, and doesn't count. */
const isLeased = `leased BETWEEN now() AND now() + interval '1 minute'`;
/** A lease that nobody renews belongs to a run during which its server ended. */
export const isBrokenOff = `leased IS NOT NULL AND NOT ${isLeased}`;
/** How often in a row the server has ended while the job ran. */
export const brokenRuns = '(ends + (leased IS NOT NULL)::int)';
/** After so many broken runs in a row a job runs alone (`lone-runs.ts`). */
export const mostBrokenRuns = 2;

/** The pause after a look for jobs leaves the database to others. */
const restAfterLook = { times: 6, longestMs: 100 };
/** Milliseconds between looks for the jobs of other customers, while some customers have to wait. */
const lookForOthers = 200;

export const isFree = `due <= $1 AND (leased IS NULL OR ${isBrokenOff})`;
/**
 * The first jobs of a queue, by an index that has them in this order: a look costs what it gives, however many wait.
 */
const firstOf = (queue: string) =>
  `LATERAL (SELECT name, due FROM jobs WHERE ${queue} AND ${isFree} AND ${brokenRuns} < ${mostBrokenRuns}
    ORDER BY due LIMIT $3 FOR UPDATE SKIP LOCKED) AS first`;
const firstOfKinds = `SELECT first.name FROM unnest($2::text[]) AS mine(kind), ${firstOf('jobs.kind = mine.kind')}`;
/** The customer to whom a job belongs, as the index has it. */
const owner = `coalesce(jobs.customer, jobs.partition, '')`;
/** The first jobs of each customer but those who have to wait. */
const firstOfOthers = `
  WITH RECURSIVE queues(kind, owner) AS (
    SELECT kind, '' FROM unnest($2::text[]) AS mine(kind)
    UNION ALL
    SELECT kind, (SELECT ${owner} FROM jobs WHERE jobs.kind = queues.kind AND ${owner} > queues.owner
                  ORDER BY ${owner} LIMIT 1)
    FROM queues WHERE owner IS NOT NULL)
  SELECT first.name FROM queues, ${firstOf(`jobs.kind = queues.kind AND ${owner} = queues.owner`)}
  WHERE owner <> ALL($4)`;

const secondsToWait = (attempt: number) => Math.min(2 ** attempt, 3600) * (1 + Math.random() / 10);

/** Takes due jobs of some kinds and carries them out. It sleeps until the next one, however many there are. */
export class JobRunner {
  readonly #running = new Map<string, { customer: string | null; end: Promise<void> }>();
  readonly #leaseSeconds: number;
  /** Runs that have ended while the database could not be told. */
  readonly #untold = new Set<string>();
  #next = Number.POSITIVE_INFINITY;
  #timer?: NodeJS.Timeout;
  #looking = Promise.resolve();
  /** Looks for jobs one after the other: two looks at once would take more jobs than there is room for. */
  readonly #lookInTurn = bundled(async () => {
    if (!this.#isStopped) this.#looking = this.#look();
    await this.#looking;
  }, restAfterLook);
  #someWait = false;
  #othersHadNoneAt = Number.NEGATIVE_INFINITY;
  #isStopped = false;
  #rests = true;

  constructor(
    readonly server: Server,
    readonly options: { outside: string | undefined; atOnce: number },
  ) {
    this.#leaseSeconds = leaseSeconds[options.outside ? 'outside' : 'inside'];
  }

  /** Whether other instances may sleep past the time of this job. */
  isNews(due: number): boolean {
    return due < this.#next;
  }

  /** Looks for jobs at this time, or earlier. */
  expect(due: number): void {
    if (this.#isStopped || due >= this.#next) return;
    this.#next = due;
    clearTimeout(this.#timer);
    const wait = Math.min(Math.max(due - serverNow(), 0), longestSleep);
    this.#timer = setTimeout(this.#lookInTurn, wait);
  }

  get #lease(): string {
    return `now() + interval '${this.#leaseSeconds} seconds'`;
  }

  /** Takes no more jobs from now on. Ends when the running ones have ended. */
  async rest(): Promise<void> {
    this.#rests = true;
    await this.#looking;
    await Promise.all(this.#ends);
  }

  /** Takes jobs again, or for the first time. */
  goOn(): void {
    if (!this.#rests) return;
    this.#rests = false;
    this.expect(0);
  }

  get #ends(): Promise<void>[] {
    return Array.from(this.#running.values(), ({ end }) => end);
  }

  /** Waits a few seconds for running jobs. Longer ones run again on another instance, or after the next start. */
  async stop(): Promise<void> {
    this.#isStopped = true;
    clearTimeout(this.#timer);
    await atMost(5000, Promise.all([this.#looking, ...this.#ends]));
    // The database may be silent, and the server ends all the same.
    await atMost(1000, this.forgive([...this.#running.keys()]));
  }

  async #look(): Promise<void> {
    this.#next = Number.POSITIVE_INFINITY;
    let next = serverNow() + longestSleep;
    try {
      await this.#renew();
      const untold = [...this.#untold];
      await this.forgive(untold);
      for (const run of untold) this.#untold.delete(run);
      const isFull = await this.#fill();
      this.#someWait = isFull || this.#haveToWait.length > 0;
      if (!this.#someWait) {
        const due = await this.#nextDue();
        // Jobs that are due and could not be taken are running on other instances.
        next = Math.min(next, due > serverNow() ? due : serverNow() + 50);
      } else if (!isFull) {
        next = serverNow() + lookForOthers;
      }
    } catch (error) {
      if (!this.#isStopped) logFault('Jobs could not be looked for', error);
      next = serverNow() + 1000;
    }
    // Looks again long before the leases run out: then the runs would count as broken off.
    if (this.#running.size) next = Math.min(next, serverNow() + this.#leaseSeconds * 300);
    this.expect(next);
  }

  get kinds(): string[] {
    return [...jobKinds]
      .filter(([, { outside }]) => outside === this.options.outside)
      .filter(([, { runsWith }]) => runsWith?.(this.server.settings) ?? true)
      .map(([name]) => name);
  }

  async #renew(): Promise<void> {
    if (!this.#running.size) return;
    // A job whose transaction is ending has locked its row and needs no renewal: waiting for it would hold up others.
    await this.server.driver.query(
      `UPDATE jobs SET leased = ${this.#lease} WHERE name IN (
         SELECT name FROM jobs WHERE leased IS NOT NULL AND run = ANY($1) FOR UPDATE SKIP LOCKED)`,
      [[...this.#running.keys()]],
    );
  }

  /** Notes that the end of these runs is the server's doing, not theirs. */
  async forgive(runs: readonly string[]): Promise<void> {
    if (!runs.length) return;
    await this.server.driver.query(
      'UPDATE jobs SET ends = ends - 1 WHERE name IN (SELECT name FROM jobs WHERE run = ANY($1) FOR UPDATE SKIP LOCKED)',
      [runs],
    );
  }

  get #room(): number {
    return this.options.atOnce - this.#running.size;
  }

  /**
   * Takes due jobs and gives whether all places are taken. Each query leaves room: its jobs may all be of one customer.
   */
  async #fill(): Promise<boolean> {
    while (this.#room > 0 && !this.#rests) {
      const waiting = this.#haveToWait;
      if (waiting.length && passed() - this.#othersHadNoneAt < lookForOthers) return false;
      const most = Math.ceil(this.#room / 2);
      const jobs = await this.#claim(most, waiting);
      for (const job of jobs) void this.start(job);
      if (jobs.length === most) continue;
      if (waiting.length) this.#othersHadNoneAt = passed();
      return false;
    }
    return true;
  }

  /**
   * Customers who hold as many places as are free, and those whose timers have taken much of the thread: however much they
   * have to do, the others needn't wait for it.
   */
  get #haveToWait(): string[] {
    const held = new Map<string, number>();
    for (const { customer } of this.#running.values()) {
      if (customer) held.set(customer, (held.get(customer) ?? 0) + 1);
    }
    const wellServed = [...held].filter(([, count]) => count >= this.#room).map(([customer]) => customer);
    return this.options.outside ? wellServed : [...wellServed, ...this.server.pace.restingCustomers];
  }

  async #claim(most: number, waiting: readonly string[]): Promise<Claimed[]> {
    const rows = await this.server.driver.query(
      `UPDATE jobs SET leased = ${this.#lease}, ends = ${brokenRuns}
       WHERE name IN (${waiting.length ? firstOfOthers : firstOfKinds} ORDER BY first.due LIMIT $3)
       RETURNING *`,
      [serverNow(), this.kinds, most, ...(waiting.length ? [waiting] : [])],
    );
    return rows.map(claimed);
  }

  /** When the next job is due, or the lease of a taken one runs out: its instance may have died. */
  async #nextDue(): Promise<number> {
    const [row] = await this.server.driver.query(
      `SELECT least(
         (SELECT min(first.due) FROM unnest($1::text[]) AS mine(kind), LATERAL (
            SELECT due FROM jobs WHERE jobs.kind = mine.kind AND leased IS NULL AND ends < ${mostBrokenRuns} ORDER BY due LIMIT 1) AS first),
         (SELECT $2 + ceil(extract(epoch FROM min(leased) - now()) * 1000)::bigint
          FROM jobs WHERE kind = ANY($1) AND due <= $2 AND leased IS NOT NULL AND ends + 1 < ${mostBrokenRuns})) AS due`,
      [this.kinds, serverNow()],
    );
    return (row?.due as number | undefined) ?? Number.POSITIVE_INFINITY;
  }

  /** Runs a job. The promise ends with the run, whether it succeeds or not. */
  start(job: Claimed): Promise<void> {
    const end = this.#runJob(job)
      .catch(error => this.#failed(job, error))
      .catch(error => {
        this.#untold.add(job.id);
        logFault('A failed job could not be put off', error, { job: job.name });
      })
      .finally(() => {
        this.#running.delete(job.id);
        if (this.#someWait || job.kind.rhythm) this.expect(0);
      });
    this.#running.set(job.id, { customer: job.customer, end });
    return end;
  }

  async #runJob(job: Claimed): Promise<void> {
    const { kind, partition, customer, data } = job;
    const run: JobRun = { name: job.name, due: job.due, attempt: job.attempt };
    if (kind.outside) {
      const last = await this.server.run(() => kind.body(data, run), { partition, customer });
      if (typeof last !== 'function') {
        await settle(this.server.driver, job);
        return;
      }
      await this.server.transaction(
        async () => {
          const database = await serverRunning().transaction?.writing();
          if (database && (await settle(database, job))) await last();
        },
        { partition, customer },
      );
      return;
    }
    await this.server.transaction(
      async () => {
        // Everything that changes a group takes its lock first, then its rows: another order could end in a deadlock.
        if (kind.lock) await lock(kind.lock(data));
        const database = await serverRunning().transaction?.writing();
        if (database && (await settle(database, job))) await kind.body(data, run);
      },
      { partition, customer },
    );
  }

  async #failed(job: Claimed, error: unknown): Promise<void> {
    const { name, kind, id, attempt } = job;
    logFault('A job failed', error, { job: name, attempt });
    if (attempt >= (kind.attempts ?? Number.POSITIVE_INFINITY) && !(error instanceof DatabaseAway)) {
      log('A job is given up', { job: name });
      await this.server.driver.query('DELETE FROM jobs WHERE name = $1 AND run = $2', [name, id]);
      return;
    }
    const again = Math.round(serverNow() + secondsToWait(attempt) * 1000);
    await putOff(this.server.driver, job, again);
    this.expect(again);
  }
}

export function claimed(row: Row): Claimed {
  const kind = jobKinds.get(row.kind as string) as JobKind;
  const data = read(row.data as string);
  const isAgain = (row.tries as number) > 0;
  const partition = row.partition as string | null;
  return {
    name: row.name as string,
    kind,
    due: kind.rhythm && isAgain && data instanceof Date ? data : new Date(row.due as number),
    data: data as never,
    partition: partition !== null && row.made_there ? { madeIn: partition } : partition,
    customer: (row.customer as string | null) ?? partition,
    id: row.run as string,
    attempt: (row.tries as number) + 1,
  };
}

/** Schedules a job for later. A repeating one keeps the time at which it was to run: it has no other data. */
export const putOff = (database: Queryable, { name, id, kind, due, attempt }: Claimed, until: number, ends = 0) =>
  database.query(
    `UPDATE jobs SET due = $3, tries = $4, data = coalesce($5, data), ends = $6, leased = NULL
     WHERE name = $1 AND run = $2`,
    [name, id, until, attempt, kind.rhythm ? write(due) : null, ends],
  );

/** Removes a job that is done, or schedules its next time. False when it was cancelled or replaced meanwhile. */
async function settle(database: Queryable, { name, kind, id }: Claimed): Promise<boolean> {
  const [row] = kind.rhythm
    ? await database.query(
        "UPDATE jobs SET due = $3, data = 'null', run = $4, tries = 0, ends = 0, leased = NULL WHERE name = $1 AND run = $2 RETURNING name",
        [name, id, kind.rhythm(new Date(serverNow())).getTime(), randomId()],
      )
    : await database.query('DELETE FROM jobs WHERE name = $1 AND run = $2 RETURNING name', [name, id]);
  return row !== undefined;
}
