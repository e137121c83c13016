/*
 * Runs several servers in one process on one Postgres database and checks that they act as a
 * single system. Calls, jobs, published changes and stream events enter at one instance, and their
 * effects are looked for at clients of another. Locks, a killed connection and a silenced bus
 * bring about moments that would otherwise depend on luck. Without a Postgres program the tests
 * are skipped. The publications, operations and mocks at the top serve all the servers, so a mock
 * counts runs on whichever instance they happen.
 */
import { setTimeout } from 'node:timers/promises';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import type { Client as Phone } from '#platform/client/client.ts';
import { createNodeClient } from '#platform/client/client-node.ts';
import { job } from '#platform/server/jobs.ts';
import { publication } from '#platform/server/publications.ts';
import { type ServerRunning, serverRunning } from '#platform/server/running.ts';
import { Server } from '#platform/server/server.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { Transaction } from '#platform/server/store/transaction.ts';
import { stream } from '#platform/server/streams.ts';
import { temporaryFolder, testServer } from '#platform/server/testing.ts';
import { text } from '#platform/shared/arguments.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import { lockOnServer, stage } from '#platform/shared/server-work.ts';
import { Counters, counter, Rises, rise, risesOf } from './support/counting.ts';
import { eventually } from './support/eventually.ts';
import { postgresProgram } from './support/postgres.ts';
import { freshDatabase } from './support/stores.ts';

// Transactions stand still here so that their effect on others can be seen.
Transaction.mayIdle = true;

publication(counter, {}, () => [Counters.query({}, { fields: 'all' })]);
publication(risesOf, { by: text() }, (_reader, { by }) => [Rises.query({ by }, { fields: 'all' })]);
const bells = stream('bells', () => true);
const ran = vi.fn();
/**
 * Notes the run before it emits, so runs of the job and events at the phones can be counted apart.
 */
const bell = job('ring', async (hour: number) => {
  ran(hour);
  await bells.emit('tower', hour);
});

/**
 * Does nothing by default. A test can give it one disturbance for the first run, and the repeated
 * run then goes through.
 */
const breakOff = vi.fn();
const fall = serverOperation('fall', [], answers<string>());
// The insert comes before the disturbance, so the broken run has something to undo. The fixed id
// makes a leftover from it visible.
fall.serve(async () => {
  await Counters.insert({ _id: 'fallen', count: 1 });
  await breakOff(serverRunning());
  return 'up again';
});
/**
 * Its answer tells the order: 1 if fall was complete before it, 0 if it had overtaken fall.
 */
const followFallen = operation('followFallen', [], async () => {
  const count = await Counters.count({ _id: 'fallen' });
  await Counters.insert({ count });
  return count;
});

test.skipIf(!postgresProgram)(
  'a call that the database breaks off is made again by itself, before those that follow it, and counts once',
  async () => {
    const driver = await openPostgres(await freshDatabase());
    const server = await testServer({ driver });
    breakOff.mockImplementationOnce(async ({ transaction }: ServerRunning) => {
      // Asks inside the call's own transaction which database process serves it. The next line
      // ends that process through the driver, outside the transaction, so the call loses its
      // connection halfway.
      const [own] = (await (await transaction?.writing())?.query('SELECT pg_backend_pid() AS id')) ?? [];
      await driver.query('SELECT pg_terminate_backend($1)', [own?.id]);
    });
    const phone = createNodeClient({ url: server.url });
    // Both calls go out without waiting for each other, so the second is already on its way when
    // the first breaks off.
    expect(await Promise.all([phone.call(fall), phone.call(followFallen)])).toEqual(['up again', 1]);
    expect(breakOff).toHaveBeenCalledTimes(2);
    phone.close();
    await server.close();
  },
);

/**
 * Gives one row for each advisory lock that is still waited for. pg_locks covers all databases of
 * the Postgres server, so the query keeps to the current one.
 */
const waiting = `SELECT 1 FROM pg_locks WHERE locktype = 'advisory' AND NOT granted
  AND database = (SELECT oid FROM pg_database WHERE datname = current_database())`;
/**
 * Takes the lock before it writes, so whoever holds the lock can stop a run just ahead of its
 * insert.
 */
const riseInLine = async () => {
  await lockOnServer('rises');
  return Rises.insert({ by: 'the same call' });
};
const riseOnce = operation('riseOnce', [], riseInLine);
/**
 * Goes through the same lock in two stages, so one complete run leaves two rises.
 */
const riseInSteps = operation('riseInSteps', [], async () => [await stage(riseInLine), await stage(riseInLine)], {
  stages: true,
});

test.skipIf(!postgresProgram)(
  'a call that comes again to another instance while its first run goes on is carried out once, and answered to both',
  async () => {
    const url = await freshDatabase();
    const data = temporaryFolder();
    // Each instance opens its own driver, while the database and the data folder are common to
    // both.
    const start = async () => testServer({ driver: await openPostgres(url), data });
    const servers = [await start(), await start()] as const;
    const [{ driver }] = servers;
    const phones = servers.map(server => createNodeClient({ url: server.url }));
    for (const [operation, rises] of [
      [riseOnce, 1],
      [riseInSteps, 2],
    ] as const) {
      const other = await driver.begin();
      // Holds the lock that riseInLine needs, so no run can finish before both calls have come in.
      await other.query('SELECT pg_advisory_xact_lock(hashtextextended($1, 0))', ['rises']);
      // Both phones give the operation's name as the first argument, which makes the two requests
      // one and the same call.
      const answers = phones.map(phone => phone.callOnce(operation.operationName, operation as typeof riseOnce));
      // Two waiting locks show that both calls are under way. Letting go sooner could turn this
      // into a repeat after the first run had ended.
      await eventually(async () => expect(await driver.query(waiting)).toHaveLength(2));
      await other.rollback();
      const [first, second] = await Promise.all(answers);
      expect(first).toEqual(second);
      // The number removed is the number of rises made: 1 for the plain operation, 2 for the
      // staged one. Removing them also clears the table for the next round.
      expect(await servers[0].run(() => Rises.remove({}))).toBe(rises);
    }
    for (const phone of phones) phone.close();
    for (const server of servers) await server.close();
  },
);

test.skipIf(!postgresProgram)(
  'two instances on one database are one system: changes and events reach the clients of both, a job runs once',
  async () => {
    const url = await freshDatabase();
    const data = temporaryFolder();
    const start = async () => testServer({ driver: await openPostgres(url), data });
    const [first, second] = await Promise.all([start(), start()]);
    await first.run(() => Counters.insert({ _id: 'one', count: 0 }));
    const phones = [first, second].map(server => createNodeClient({ url: server.url }));
    const heard = phones.map(phone => {
      const events = vi.fn();
      phone.subscribe(counter());
      phone.stream('bells').on('tower', events);
      return events;
    });
    await eventually(() => expect(phones.map(phone => phone.live(Counters).count())).toEqual([1, 1]));

    // Even numbers go to the first instance and odd ones to the second, 20 calls each. Had one
    // instance written over the other's rise, the count would stay below 40.
    await Promise.all(Array.from({ length: 40 }, (_, i) => phones[i % 2]?.call(rise, 'both')));
    await eventually(() => expect(phones.map(phone => phone.live(Counters).findOne('one')?.count)).toEqual([40, 40]));

    for (let hour = 1; hour <= 12; hour++) await second.run(() => bell.soon(hour));
    const hours = Array.from({ length: 12 }, (_, i) => i + 1);
    // Each mock call is a list of arguments, so [[10], [2]] becomes [2, 10]. Sorting by number
    // matters because the default order puts 10 before 2; the order of arrival isn't tested.
    const sorted = (calls: unknown[][]) => calls.map(([hour]) => Number(hour)).sort((a, b) => a - b);
    await eventually(() => expect(heard.map(events => events.mock.calls.length)).toEqual([12, 12]));
    // News that came twice would come now.
    await setTimeout(300);
    // Every hour must appear once in the runs and once at each phone, so neither a lost nor a
    // doubled one passes.
    expect([ran, ...heard].map(events => sorted(events.mock.calls))).toEqual([hours, hours, hours]);

    for (const phone of phones) phone.close();
    await first.close();
    await second.close();
  },
);

describe.skipIf(!postgresProgram)('what one instance tells the others', () => {
  let url: string;
  let teller: Server;
  let listener: Server;
  let phone: Phone;
  // The phone hangs on the listener while the tests write through the teller, so whatever it sees
  // has crossed between instances. Seeing the first counter proves that path before any test
  // relies on it.
  beforeAll(async () => {
    url = await freshDatabase();
    const data = temporaryFolder();
    [teller, listener] = [
      await testServer({ driver: await openPostgres(url), data }),
      await testServer({ driver: await openPostgres(url), data }),
    ];
    phone = createNodeClient({ url: listener.url });
    phone.subscribe(counter());
    await teller.run(() => Counters.insert({ _id: 'first', count: 0 }));
    await eventually(() => expect(phone.live(Counters).count()).toBe(1));
  });
  afterAll(async () => {
    phone.close();
    await teller.close();
    await listener.close();
  });

  test('arrives in the order of the commits, however long a transaction lasts', async () => {
    let end = () => {};
    // Isn't awaited: the transaction inserts first, then stays open until end is called, while the
    // two short ones commit.
    const long = teller.transaction(async () => {
      await Counters.insert({ _id: 'long', count: 1 });
      await new Promise<void>(resolve => {
        end = resolve;
      });
    });
    for (const _id of ['short', 'shorter']) await teller.run(() => Counters.insert({ _id, count: 1 }));
    // The three are first, short and shorter. The open transaction must neither show its own
    // counter nor hold up the others.
    await eventually(() => expect(phone.live(Counters).count()).toBe(3));
    end();
    await long;
    await eventually(() => expect(phone.live(Counters).findOne('long')).toBeDefined());
  });

  test('is found without a word from an instance that died after its commit', async () => {
    const driver = await openPostgres(url);
    // This server writes what others write, and says nothing afterwards.
    const dying = new Server({ driver });
    // Silences the bus of this one server only; the teller and the listener keep theirs.
    Object.assign(dying.bus, { giveWord: () => {} });
    await dying.run(() => Counters.insert({ _id: 'left behind', count: 1 }));
    await driver.close();
    await eventually(() => expect(phone.live(Counters).findOne('left behind')).toBeDefined());
  });

  test('costs those whom it does not concern no question to the database', async () => {
    const asked = vi.spyOn(listener.store, 'findVersioned');
    phone.subscribe(risesOf({ by: 'me' }));
    await eventually(() => expect(asked).toHaveBeenCalled());
    // Forgets the questions asked for the subscription itself, so that only those caused by the
    // inserts are counted.
    asked.mockClear();
    // The rise by me comes last. Once it has arrived, the two before it have been dealt with, and
    // one question in all means they cost none.
    for (const by of ['you', 'them', 'me']) await teller.run(() => Rises.insert({ by }));
    await eventually(() => expect(phone.live(Rises).count()).toBe(1));
    expect(asked).toHaveBeenCalledTimes(1);
  });

  test('can be lost to an instance that was cut off for long: its clients come back, and can ask what they missed', async () => {
    const cameBack = vi.fn();
    phone.stream('bells').on('tower', () => {});
    phone.onReconnect(cameBack);
    await eventually(() => {
      // Until the listener has begun to listen, no news can be lost to it.
      listener.bus.missed(true);
      expect(cameBack).toHaveBeenCalled();
    });
  });
});
