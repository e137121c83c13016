import { serverNow } from '#platform/shared/clock.ts';
import { randomId } from '#platform/shared/ids.ts';
import { read, write } from '#platform/shared/wire.ts';
import { declareJob, type JobOptions, type JobRun, jobKinds } from './job-kinds.ts';
import { JobRunner } from './job-runner.ts';
import { LoneRuns } from './lone-runs.ts';
import { afterCommit, transaction as together } from './partitions-and-locks.ts';
import type { Rhythm } from './rhythms.ts';
import { partitionName, serverRunning } from './running.ts';
import type { Server } from './server.ts';
import { serverPart } from './server-parts.ts';
import type { Queryable } from './store/driver.ts';

/**
 * A kind of work for later. It runs at its time, once over all instances, at once when that has passed already; a
 * restart doesn't lose it. The partition that is bound when it is scheduled is bound when it runs.
 */
export function job<Data = undefined>(
  kind: string,
  body: (data: Data, run: JobRun) => unknown,
  options: JobOptions<Data> = {},
) {
  declareJob(kind, { ...options, body });
  const schedule = (name: string, at: Date, data: Data): Promise<void> => put(kind, name, at, data);
  return {
    /** A job that waits under the same name is replaced. Inside a transaction this leaves with its commit. */
    schedule,
    /** The data of the job that waits under this name, if one does. */
    async waiting(name: string): Promise<Data | undefined> {
      const [row] = await reading().query('SELECT data FROM jobs WHERE name = $1 AND kind = $2', [name, kind]);
      return row && (read(row.data as string) as Data);
    },
    /** Runs as soon as the running work has committed, under a name of its own. */
    soon: (data: Data): Promise<void> => schedule(`${kind} ${randomId()}`, new Date(serverNow()), data),
    /** Lets waiting jobs whose names begin so run now, as if they had never failed. */
    hasten: (beginning: string): Promise<void> => hasten(kind, beginning),
  };
}

/** Work that comes again and again, once over all instances. Runs that were missed meanwhile are made up for by one. */
export function repeatingJob(
  name: string,
  rhythm: Rhythm,
  body: (run: JobRun) => unknown,
  options: Omit<JobOptions<undefined>, 'attempts'> = {},
): void {
  declareJob(name, { ...options, rhythm, body: (_data, run) => body(run) });
}

/** Removes a waiting job and gives whether there was one. A job that is running goes on. */
export async function cancelJob(name: string): Promise<boolean> {
  if (isBetweenStages()) return together(() => cancelJob(name));
  const database = await changing();
  return (await database.query('DELETE FROM jobs WHERE name = $1 RETURNING name', [name])).length > 0;
}

/** When the job of this name runs; nothing when there is none. */
export async function nextRun(name: string): Promise<Date | undefined> {
  const [row] = await reading().query('SELECT due FROM jobs WHERE name = $1', [name]);
  return row && new Date(row.due as number);
}

const reading = (): Queryable => {
  const { transaction, server } = serverRunning();
  return transaction ? transaction.reading : server.driver;
};

const changing = async (): Promise<Queryable> => {
  const { transaction, server } = serverRunning();
  return transaction ? transaction.writing() : server.driver;
};

/** Whether a call of stages is between two of them: it changes jobs in stages, too. */
const isBetweenStages = () => {
  const { transaction, stages } = serverRunning();
  return !transaction && !!stages;
};

async function put(kind: string, name: string, at: Date, data: unknown): Promise<void> {
  if (isBetweenStages()) return together(() => put(kind, name, at, data));
  const { server, partition, customer, transaction } = serverRunning();
  const due = at.getTime();
  if (Number.isNaN(due)) throw new RangeError(`The job ${name} has no valid time.`);
  const statement = {
    sql: `INSERT INTO jobs (name, kind, due, data, partition, made_there, customer, run)
     VALUES ($1, $2, $3, $4, $5, $6, $7, $8)
     ON CONFLICT (name) DO UPDATE
     SET kind = $2, due = $3, data = $4, partition = $5, made_there = $6, customer = $7, run = $8, tries = 0, ends = 0,
       leased = NULL`,
    values: [
      name,
      kind,
      due,
      write(data),
      partitionName(partition),
      typeof partition === 'object' && !!partition,
      customer,
      randomId(),
    ],
  };
  if (transaction) await transaction.send([statement], () => {});
  else await server.driver.query(statement.sql, statement.values);
  await announce(kind, due);
}

async function hasten(kind: string, beginning: string): Promise<void> {
  if (isBetweenStages()) return together(() => hasten(kind, beginning));
  const now = serverNow();
  const database = await changing();
  await database.query(
    'UPDATE jobs SET due = $3, tries = 0 WHERE kind = $1 AND starts_with(name, $2) AND leased IS NULL AND due > $3',
    [kind, beginning, now],
  );
  await announce(kind, now);
}

/** Wakes whoever runs jobs of this kind, here and on other instances. */
async function announce(kind: string, due: number): Promise<void> {
  const { server } = serverRunning();
  const runner = runnerOf(server, kind);
  if (runner.isNews(due)) await server.bus.tell('job', { kind, due });
  afterCommit(() => runner.expect(due));
}

/** Runners by whom their jobs ask outside; jobs that ask nobody have one, too. */
const runners = new WeakMap<Server, Map<string | undefined, JobRunner>>();
const loneRuns = new WeakMap<Server, LoneRuns>();

function runnerOf(server: Server, kind: string): JobRunner {
  const all = runners.get(server);
  const runner = all?.get(jobKinds.get(kind)?.outside) ?? all?.get(undefined);
  if (!runner) throw new Error('This server runs no jobs.');
  return runner;
}

serverPart({
  name: 'jobs',
  tables: `
    CREATE TABLE IF NOT EXISTS jobs (name text PRIMARY KEY, kind text NOT NULL, due bigint NOT NULL, data text NOT NULL,
      partition text, run text NOT NULL, tries int NOT NULL DEFAULT 0, leased timestamptz);
    ALTER TABLE jobs ADD COLUMN IF NOT EXISTS made_there boolean, ADD COLUMN IF NOT EXISTS customer text,
      ADD COLUMN IF NOT EXISTS ends int NOT NULL DEFAULT 0;
    CREATE INDEX IF NOT EXISTS jobs_broken_off ON jobs (due) WHERE ends > 0;
    CREATE INDEX IF NOT EXISTS jobs_by_kind ON jobs (kind, due);
    CREATE INDEX IF NOT EXISTS jobs_of_customer ON jobs (kind, coalesce(customer, partition, ''), due);
    DROP INDEX IF EXISTS jobs_by_customer;
    CREATE INDEX IF NOT EXISTS jobs_leased ON jobs (leased) WHERE leased IS NOT NULL`,
  async start(server) {
    const asked = new Set([undefined, ...Array.from(jobKinds.values(), ({ outside }) => outside)]);
    const all = new Map(
      Array.from(asked, outside => {
        const atOnce = outside ? 16 : server.driver.embedded ? 2 : 8;
        return [outside, new JobRunner(server, { outside, atOnce })];
      }),
    );
    runners.set(server, all);
    const alone = new LoneRuns(server, all);
    loneRuns.set(server, alone);
    server.bus.hear<{ kind: string; due: number }>('job', jobs => {
      for (const { payload } of jobs) runnerOf(server, payload.kind).expect(payload.due);
    });
    // Only this process uses the embedded store: jobs that are marked as taken were broken off by its last end.
    if (server.driver.embedded) {
      await server.driver.query(`UPDATE jobs SET leased = now() - interval '1 second' WHERE leased IS NOT NULL`);
    }
    for (const [name, { rhythm }] of jobKinds) {
      if (!rhythm) continue;
      await server.driver.query(
        `INSERT INTO jobs (name, kind, due, data, run) VALUES ($1, $1, $2, 'null', $3)
         ON CONFLICT (name) DO UPDATE SET due = least(jobs.due, excluded.due) WHERE jobs.ends = 0`,
        [name, rhythm(new Date(serverNow())).getTime(), randomId()],
      );
    }
    // Overdue jobs run at once, but not before everything else has started.
    server.http.addHook('onListen', async () => {
      void alone.start();
    });
  },
  async stop(server) {
    loneRuns.get(server)?.stop();
    await Promise.all(Array.from(runners.get(server)?.values() ?? [], runner => runner.stop()));
  },
});
