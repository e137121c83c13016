/*
 * Runs work under leases on one shared server and checks the order in which it begins and ends.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { underLease } from './leases.ts';
import type { Server } from './server.ts';
import { testServer } from './testing.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

test('work of one name goes one at a time, also after a failure; other names go on', async () => {
  const seen: string[] = [];
  const work = (name: string, mark: string) =>
    server.run(() =>
      underLease(name, async () => {
        seen.push(`${mark} begins`);
        await sleep(30);
        seen.push(`${mark} ends`);
        // Failing each time shows that the lease is given back on an error too.
        throw new Error(mark);
      }),
    );
  const all = await Promise.allSettled([work('a', 'first'), work('b', 'other'), work('a', 'second')]);
  expect(all.map(result => result.status === 'rejected' && result.reason.message)).toEqual([
    'first',
    'other',
    'second',
  ]);
  // How `other` falls between these isn't fixed, so it is left out.
  expect(seen.filter(mark => !mark.startsWith('other'))).toEqual([
    'first begins',
    'first ends',
    'second begins',
    'second ends',
  ]);
});

test('the lease of an instance that died passes on', async () => {
  // Inserted after the start, which empties this table on an embedded store. Nobody renews this
  // lease, so it runs out and a later try takes it.
  await server.driver.query(`INSERT INTO turns VALUES ('c', 'dead', now() + interval '300 milliseconds')`);
  expect(await server.run(() => underLease('c', async () => 'done'))).toBe('done');
});
