import { setTimeout } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { createNodeClient } from '#platform/client/client-node.ts';
import { job } from '#platform/server/jobs.ts';
import { publication } from '#platform/server/publications.ts';
import { type ServerRunning, serverRunning } from '#platform/server/running.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { stream } from '#platform/server/streams.ts';
import { temporaryFolder, testServer } from '#platform/server/testing.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import { Counters, rise } from './support/counting.ts';
import { eventually } from './support/eventually.ts';
import { postgresProgram } from './support/postgres.ts';
import { freshDatabase } from './support/stores.ts';

publication('counter', [], () => [Counters.query({}, { fields: 'all' })]);
const bells = stream('bells', () => true);
const ran = vi.fn();
const bell = job('ring', async (hour: number) => {
  ran(hour);
  await bells.emit('tower', hour);
});

const breakOff = vi.fn();
const fall = serverOperation('fall', [], answers<string>());
fall.serve(async () => {
  await Counters.insert({ _id: 'fallen', count: 1 });
  await breakOff(serverRunning());
  return 'up again';
});

test.skipIf(!postgresProgram)(
  'a call that the database breaks off is made again by itself, and counts once',
  async () => {
    const driver = await openPostgres(await freshDatabase());
    const server = await testServer({ driver });
    breakOff.mockImplementationOnce(async ({ transaction }: ServerRunning) => {
      const [own] = (await (await transaction?.writing())?.query('SELECT pg_backend_pid() AS id')) ?? [];
      await driver.query('SELECT pg_terminate_backend($1)', [own?.id]);
    });
    const phone = createNodeClient({ url: server.url });
    expect(await phone.call(fall)).toBe('up again');
    expect(breakOff).toHaveBeenCalledTimes(2);
    phone.close();
    await server.close();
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
      phone.subscribe('counter');
      phone.stream('bells').on('tower', events);
      return events;
    });
    await eventually(() => expect(phones.map(phone => phone.live(Counters).count())).toEqual([1, 1]));

    await Promise.all(Array.from({ length: 40 }, (_, i) => phones[i % 2]?.call(rise, 'both')));
    await eventually(() => expect(phones.map(phone => phone.live(Counters).findOne('one')?.count)).toEqual([40, 40]));

    for (let hour = 1; hour <= 12; hour++) await second.run(() => bell.soon(hour));
    const hours = Array.from({ length: 12 }, (_, i) => i + 1);
    const sorted = (calls: unknown[][]) => calls.map(([hour]) => Number(hour)).sort((a, b) => a - b);
    await eventually(() => expect(heard.map(events => events.mock.calls.length)).toEqual([12, 12]));
    // Whatever came twice would come now.
    await setTimeout(300);
    expect([ran, ...heard].map(events => sorted(events.mock.calls))).toEqual([hours, hours, hours]);

    for (const phone of phones) phone.close();
    await first.close();
    await second.close();
  },
);
