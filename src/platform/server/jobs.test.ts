/*
 * Runs jobs from end to end. The kinds declared at the top push what they see into the shared
 * `ran`; the tests schedule them on started servers and wait with `eventually` until `ran` holds
 * what they expect. Kinds must be declared before a server starts, because the start builds its
 * runners and the rows of repeating jobs from them. The first group runs once per store; later
 * tests start servers of their own for restarts, a lost database and two instances. The tables at
 * the end check the rhythms without a server.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { eventually } from '#tests/support/eventually.ts';
import { postgresProgram } from '#tests/support/postgres.ts';
import { freshDatabase, stores } from '#tests/support/stores.ts';
import type { JobRun } from './job-kinds.ts';
import { cancelJob, job, nextRun, repeatingJob } from './jobs.ts';
import { currentPartition, inPartition, lock, outsidePartitions } from './partitions-and-locks.ts';
import { eachMonth, every, everyNight, timesSince } from './rhythms.ts';
import type { Server } from './server.ts';
import { openPostgres } from './store/driver-postgres.ts';
import { Transaction } from './store/transaction.ts';
import { memoryDatabase, testServer } from './testing.ts';

/**
 * Documents written by job bodies, to tell whether a run's changes were kept, undone or made
 * twice.
 */
const Counts = collection<Document & { count: number }>('test job counts');

let ran: unknown[] = [];
/**
 * An entry reads name, data, partition, attempt: `['b', null, null, 1]` is a first attempt without
 * a partition.
 */
const note = job<unknown>('test note', (data, { name, attempt }) => {
  ran.push([name, data, currentPartition(), attempt]);
});
const count = job<string>('test count', async id => {
  await Counts.update(id, draft => {
    draft.count++;
  });
});
/**
 * Schedules its own name while it is still running: 3 leads to 2 and 1, and the run with 1
 * schedules nothing more.
 */
const countDown = job<number>('test countdown', async (left, { name }) => {
  ran.push(left);
  if (left > 1) await countDown.schedule(name, new Date(), left - 1);
});
/**
 * Inserts before it throws, so a first attempt that isn't undone would leave `${id}1` behind. The
 * second attempt gets through and leaves `${id}2`.
 */
const failAtFirst = async (id: string, { attempt }: JobRun) => {
  ran.push(attempt);
  await Counts.insert({ _id: `${id}${attempt}`, count: 0 });
  if (attempt < 2) throw new Error('not yet');
};
const failing = job('test failing', failAtFirst, { attempts: 3 });
/**
 * The body only returns a function; the insert and the error happen in that last part.
 */
const failingLast = job<string>('test failing at last', (id, run) => () => failAtFirst(id, run), { outside: 'test' });
/**
 * Naming an `outside` gives these jobs a runner of their own with 16 places, apart from the jobs
 * that name none.
 */
const outside = job<number>(
  'test outside',
  async milliseconds => {
    await sleep(milliseconds);
    ran.push('outside');
  },
  { outside: 'test' },
);
/** Ends when the test says so. */
let answers: Promise<void>;
/**
 * Waits for the promise that `answers` holds when the body runs, so a test calls `holdAnswers`
 * before it schedules.
 */
const answered = job(
  'test answered',
  async () => {
    await answers;
    ran.push('answered');
  },
  { outside: 'test' },
);
/**
 * Waits likewise, but names no `outside` and so takes a place among the ordinary jobs meanwhile.
 */
const long = job('test long', async () => {
  ran.push('begun');
  await answers;
  ran.push('answered');
});
/**
 * A promise calls its executor at once, so `answer` is the real resolver by the time it is
 * returned.
 */
function holdAnswers(): () => void {
  let answer = () => {};
  answers = new Promise(resolve => {
    answer = resolve;
  });
  return answer;
}
const elsewhere = job('test elsewhere', () => void ran.push('elsewhere'), { outside: 'test of another' });
const slow = job<number>('test slow', async milliseconds => {
  ran.push('begun');
  await sleep(milliseconds);
  ran.push('slow');
});
/**
 * The data is itself the name of the lock.
 */
const locking = job<string>('test locking', name => void ran.push(name), { lock: name => name });
repeatingJob('test repeating', every(1), () => void ran.push('again'));
// Fails once, so that the retry shows whether `due` is still the time of the first attempt.
repeatingJob('test monthly', eachMonth, ({ due, attempt }) => {
  ran.push([due, attempt]);
  if (attempt < 2) throw new Error('not yet');
});

// Work stands still here so that other work can be seen to go on.
Transaction.mayIdle = true;

const soon = (milliseconds = 100) => new Date(Date.now() + milliseconds);
/**
 * The repeating job adds `again` each second during any test; the other entries are what the tests
 * compare.
 */
const noted = () => ran.filter(entry => entry !== 'again');
beforeEach(() => {
  ran = [];
});

describe.each(stores)('on $store', ({ open }) => {
  let server: Server;
  beforeAll(async () => {
    server = await testServer({ driver: await open() });
  });
  afterAll(() => server.close());

  test('a job runs at its time with its data and partition; one that is overdue runs at once', async () => {
    const at = soon(2000);
    await server.transaction(async () => {
      await inPartition('acme', () => note.schedule('a', at, { on: new Date(5) }));
      await note.schedule('b', new Date(0), null);
      expect(await nextRun('a')).toEqual(at);
    });
    await eventually(() => expect(noted()).toHaveLength(2));
    // The second entry can only be that of `a`, so it didn't run long before its time; half a
    // second is leeway.
    expect(Date.now()).toBeGreaterThan(at.getTime() - 500);
    expect(noted()).toEqual([
      ['b', null, null, 1],
      ['a', { on: new Date(5) }, 'acme', 1],
    ]);
    // The body pushes its entry before the job is over, so its row may outlast the entry for a
    // moment.
    await eventually(async () => expect(await server.run(() => nextRun('a'))).toBeUndefined());
  });

  test('a job doesn’t wait until the next one is looked for', async () => {
    // The repeating job makes the server look at each full second. On a busy machine some runs are late all the same.
    await eventually(async () => {
      ran = [];
      // At 10.2 s this gives 11 s: the job is scheduled at 11.3 for 11.5 and must have run before
      // 12, when the server would look anyway.
      const second = Math.ceil(Date.now() / 1000) * 1000;
      await sleep(second + 300 - Date.now());
      await server.run(() => note.schedule('in time', new Date(second + 500), 0));
      await eventually(() => expect(noted()).toHaveLength(1));
      expect(Date.now()).toBeLessThan(second + 1000);
    });
  });

  test('a new job replaces the one of its name, a cancelled one never runs, and a transaction that fails leaves none', async () => {
    await server.transaction(async () => {
      await note.schedule('a', soon(), 1);
      // The name is the primary key of the table, so this overwrites time and data of the row, and
      // only 2 arrives.
      await note.schedule('a', soon(200), 2);
      await note.schedule('b', soon(), 3);
      expect(await cancelJob('b')).toBe(true);
      expect(await cancelJob('b')).toBe(false);
    });
    const failed = server.transaction(async () => {
      await note.schedule('c', soon(), 4);
      expect(await nextRun('c')).toBeDefined();
      throw new Error('stop');
    });
    await expect(failed).rejects.toThrow('stop');
    await eventually(() => expect(noted()).not.toEqual([]));
    // `b` and `c` were due after 100 ms; had either been left, it would show up by now.
    await sleep(300);
    expect(noted()).toEqual([['a', 2, null, 1]]);
  });

  test('however much one customer has to do, the jobs of others find a place', async () => {
    const answer = holdAnswers();
    // Twice as many as the 16 places of their runner, and none of them ends before `answer` is
    // called.
    const greedy = () => Promise.all(Array.from({ length: 32 }, () => answered.soon(undefined)));
    await server.run(() => outsidePartitions(greedy), { partition: 'greedy' });
    // Lets the greedy jobs take their places before the modest one arrives.
    await sleep(100);
    await server.run(() => outside.soon(0), { partition: 'modest' });
    await eventually(() => expect(noted()).toEqual(['outside']));
    answer();
    // The 32 held jobs and the one from outside.
    await eventually(() => expect(noted()).toHaveLength(33));
  });

  test('a customer whose timers keep the server busy waits, and the others don’t', async () => {
    await server.transaction(async () => {
      const schedule = (name: string) => note.schedule(name, new Date(0), 0);
      for (const partition of ['greedy', 'modest']) await inPartition(partition, () => schedule(partition));
      await schedule('of nobody');
      // Told before the commit that makes the three jobs visible, so it counts from the first
      // choice among them.
      server.pace.timerEnded('group', 'greedy', 2200);
    });
    await eventually(() => expect(noted()).toHaveLength(3));
    // Only the last place is fixed; the other two may come in either order.
    expect(noted()[2]).toEqual(['greedy', 0, 'greedy', 1]);
  });

  test('a body may schedule its own name again', async () => {
    await server.run(() => countDown.schedule('down', new Date(), 3));
    await eventually(() => expect(noted()).toEqual([3, 2, 1]));
    await eventually(async () => expect(await server.run(() => nextRun('down'))).toBeUndefined());
  });

  test.each([
    ['a failed run', failing],
    ['the last part of one without a transaction', failingLast],
  ])('what %s changed is undone, and it is tried again later', async (id, kind) => {
    const start = Date.now();
    // The title of the row serves as data too, and so begins the ids of the documents.
    await server.run(() => kind.schedule('f', new Date(), id));
    await eventually(() => expect(noted()).toEqual([1, 2]));
    expect(Date.now() - start).toBeGreaterThan(1000);
    // The document of the first attempt went with its failure; only that of the second is there.
    await eventually(async () =>
      expect(await server.run(() => Counts.find({ _id: { in: [`${id}1`, `${id}2`] } }))).toEqual([
        { _id: `${id}2`, count: 0 },
      ]),
    );
  });

  test('a job waits for the lock that its kind names', async () => {
    const held = server.transaction(async () => {
      await lock('hall');
      ran.push('locked');
      await sleep(300);
      ran.push('released');
    });
    // Without this wait the job could get the lock first, and the order below would prove nothing.
    await eventually(() => expect(noted()).toEqual(['locked']));
    await server.run(() => locking.schedule('l', new Date(), 'hall'));
    await held;
    await eventually(() => expect(noted()).toEqual(['locked', 'released', 'hall']));
  });

  test('a slow answer from outside keeps no other job waiting, and the job is over when it has come', async () => {
    const answer = holdAnswers();
    // These fill all 16 places of the runner for `test`. The two jobs below belong to other
    // runners, one for no `outside` and one for another name.
    await server.run(() => Promise.all(Array.from({ length: 16 }, () => answered.soon(undefined))));
    await server.run(() => note.schedule('n', soon(), 0));
    await server.run(() => elsewhere.schedule('e', soon(), undefined));
    await eventually(() => expect(noted()).toHaveLength(2));
    answer();
    await eventually(() => expect(noted().slice(2)).toEqual(Array(16).fill('answered')));
    // A job's row goes only after its body has ended, so the table is asked until it is empty of
    // them.
    await eventually(async () => {
      expect(await server.driver.query(`SELECT 1 FROM jobs WHERE kind = 'test answered'`)).toEqual([]);
    });
  });

  // Looks at `ran` itself, because `noted` leaves these entries out.
  test('a repeating job comes again and again', () =>
    eventually(() => expect(ran.slice(0, 2)).toEqual(['again', 'again'])));

  test('a repeating job that fails hears the time at which it was to run until it succeeds', async () => {
    const due = new Date('2024-02-01T03:00Z');
    // Changes the row directly, so no runner is told; it is found when the server next looks,
    // which the repeating job brings about each second.
    await server.driver.query(`UPDATE jobs SET due = $1 WHERE name = 'test monthly'`, [due.getTime()]);
    await eventually(() => expect(noted()).toEqual([1, 2].map(attempt => [due, attempt])));
    await eventually(async () => {
      const next = await server.run(() => nextRun('test monthly'));
      expect(next && next > new Date()).toBe(true);
    });
  });
});

test('a restart loses no job', async () => {
  const server = await testServer();
  const { driver } = server;
  const close = driver.close;
  // Keeps the database open when the first server closes, since the second goes on with it. The
  // real `close` is put back for the end.
  driver.close = async () => {};
  await server.run(async () => {
    await note.schedule('later', soon(60_000), 1);
    // Makes the row look taken by a run that broke off, with a lease far ahead that only the next
    // start can set back.
    await driver.query(`UPDATE jobs SET due = 0, leased = now() + interval '1 hour' WHERE name = 'later'`);
  });
  await server.close();
  expect(noted()).toEqual([]);
  driver.close = close;
  const next = await testServer({ driver });
  // The attempt is still 1: being broken off doesn't count as a failure.
  await eventually(() => expect(noted()).toEqual([['later', 1, null, 1]]));
  await next.close();
});

test('a job during which the server ended twice runs alone, one during which it ended again is laid aside', async () => {
  const driver = await memoryDatabase();
  const { close } = driver;
  driver.close = async () => {};
  const server = await testServer({ driver });
  await server.run(async () => {
    // A minute ahead, so that they don't begin on this server; the update further down makes them
    // due for the next one.
    for (const name of ['ended twice', 'ended twice, too', 'ended thrice'])
      await slow.schedule(name, soon(60_000), 300);
    await note.schedule('beside', soon(60_000), 0);
    await outside.schedule('stopped', new Date(), 6000);
  });
  const taken = `SELECT 1 FROM jobs WHERE name = 'stopped' AND leased IS NOT NULL`;
  // The server must close while this job is running, so wait until it is marked as taken.
  await eventually(async () => expect(await driver.query(taken)).toHaveLength(1));
  await server.close();
  const endsOf = async (name: string) => (await driver.query('SELECT ends FROM jobs WHERE name = $1', [name]))[0]?.ends;
  // The next start counts each job that it finds broken off: a server that ends in good order makes up for that.
  expect(await endsOf('stopped')).toBe(-1);
  await driver.query(`DELETE FROM jobs WHERE name = 'stopped'`);
  ran = [];
  // The jobs as two and three broken runs leave them.
  await driver.query(`UPDATE jobs SET due = 0, leased = now(),
    ends = ends + CASE WHEN name LIKE '%twice%' THEN 1 WHEN name LIKE '%thrice' THEN 2 ELSE 0 END WHERE kind <> name`);
  const next = await testServer({ driver });
  // The body of `stopped` sleeps on in this process after its server has closed, and may still
  // push its entry.
  const others = () => noted().filter(entry => entry !== 'outside');
  // Each `begun` is followed directly by its `slow`, so nothing ran during those 300 ms. There is
  // no third pair: `ended thrice` didn't run.
  await eventually(() => expect(others()).toEqual(['begun', 'slow', ['beside', 0, null, 1], 'begun', 'slow']));
  // The update made it 2 and the start added 1. The row is kept, not deleted.
  expect(await endsOf('ended thrice')).toBe(3);
  driver.close = close;
  await next.close();
});

test.skipIf(!postgresProgram)('a long job keeps no other waiting where transactions run side by side', async () => {
  const server = await testServer({ driver: await openPostgres(await freshDatabase()) });
  const answer = holdAnswers();
  await server.run(() => long.soon(undefined));
  await eventually(() => expect(noted()).toEqual(['begun']));
  // Has to run while `long` still waits, hence its place between `begun` and `answered`.
  await server.run(() => note.schedule('n', new Date(), 0));
  await eventually(() => expect(noted()).toHaveLength(2));
  answer();
  await eventually(() => expect(noted()[2]).toBe('answered'));
  await server.close();
});

describe.skipIf(!postgresProgram)('two instances on one database', () => {
  test('share their jobs: each runs once, also when the one that has it ends', async () => {
    const url = await freshDatabase();
    // Both live in this process and share `ran` and the kinds, but each has its own connection and
    // runners.
    const servers = [
      await testServer({ driver: await openPostgres(url) }),
      await testServer({ driver: await openPostgres(url) }),
    ] as const;
    const [one, other] = servers;
    const id = await one.run(() => Counts.insert({ count: 0 }));
    await Promise.all(
      servers.flatMap((server, i) =>
        Array.from({ length: 100 }, (_, n) => server.run(() => count.schedule(`${i} ${n}`, soon(300), id))),
      ),
    );
    await eventually(async () =>
      expect(await one.driver.query(`SELECT 1 FROM jobs WHERE kind = 'test count'`)).toEqual([]),
    );
    // Two servers schedule 100 names each. A lost job would give less than 200, one that ran twice
    // more.
    expect(await one.run(() => Counts.findOne(id))).toMatchObject({ count: 200 });

    await one.run(() => note.schedule('left behind', soon(300), 1));
    // Closes before the job is due, so only the other instance can run it.
    await one.close();
    await eventually(() => expect(noted()).toEqual([['left behind', 1, null, 1]]));
    await other.close();
  });

  test('take over soon what one had taken when it lost the database, also if the clock was an hour ahead then', async () => {
    const url = await freshDatabase();
    const driver = await openPostgres(url);
    const one = await testServer({ driver });
    const lost = vi.fn().mockRejectedValue(new Error('The line is dead'));
    // From the first transaction on, `query` fails as well, so this instance can neither finish a
    // job nor hand it back.
    driver.begin = () => {
      driver.query = lost;
      return lost();
    };
    await one.run(() => note.schedule('taken', new Date(), 1));
    await eventually(() => expect(lost).toHaveBeenCalled());
    const next = await openPostgres(url);
    // Rows that nobody has taken stay as they are, because NULL plus an interval is NULL.
    await next.query(`UPDATE jobs SET leased = leased + interval '1 hour'`);
    const other = await testServer({ driver: next });
    await eventually(() => expect(noted()).toEqual([['taken', 1, null, 1]]));
    await one.close();
    await other.close();
  });
});

// The next time is strictly later than the given one: exactly 10:00:10 gives 10:00:20. Nights and
// months are reckoned in UTC and pass over the end of a year.
test.each([
  [every(10), '2024-05-01T10:00:09.999Z', '2024-05-01T10:00:10.000Z'],
  [every(10), '2024-05-01T10:00:10.000Z', '2024-05-01T10:00:20.000Z'],
  [everyNight, '2024-12-31T01:59:00.000Z', '2024-12-31T02:00:00.000Z'],
  [everyNight, '2024-12-31T02:00:00.000Z', '2025-01-01T02:00:00.000Z'],
  [eachMonth, '2024-11-30T23:59:59.999Z', '2024-12-01T00:00:00.000Z'],
  [eachMonth, '2024-12-01T00:00:00.000Z', '2025-01-01T00:00:00.000Z'],
])('a rhythm gives the next time (%#)', (rhythm, after, next) => {
  expect(rhythm(new Date(after)).toISOString()).toBe(next);
});

// Both ends count: a time due exactly now is listed. In the second row February is still a minute
// away.
test.each([
  ['2024-02-01T00:00Z', '2024-02-01T00:00Z', ['2024-02-01T00:00Z']],
  ['2023-12-01T00:00Z', '2024-01-31T23:59Z', ['2023-12-01T00:00Z', '2024-01-01T00:00Z']],
])('what was due on %s has been due at these times by %s', (due, now, times) => {
  // Only `Date` is faked; real timers go on.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(now) });
  onTestFinished(() => void vi.useRealTimers());
  expect(timesSince(new Date(due), eachMonth)).toEqual(times.map(time => new Date(time)));
});
