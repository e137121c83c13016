import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callNamedAs, testServer } from '#platform/server/testing.ts';
import { allOperations } from '#platform/shared/operation.ts';
import { people, type Who } from './testing/people.ts';
import type { Refusal, Refusals } from './testing/refusals.ts';
import { makeWorld } from './testing/world.server.ts';
import './all.server.ts';

const files = import.meta.glob<Refusals>('./**/*.refusals.ts', { eager: true, import: 'default' });
const table = Object.assign({}, ...Object.values(files)) as Refusals;
const rows = Object.entries(table).flatMap(([name, refusals]) =>
  ([refusals].flat() as Refusal[]).flatMap(({ args, refused }) =>
    Object.entries(refused).map(([who, failure]) => ({ name, who: who as Who, args, failure })),
  ),
);

let server: Server;
const stored = vi.fn();
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  const remember = server.store.remember.bind(server.store);
  server.store.remember = changes => {
    for (const change of changes) stored(change.collection.name);
    remember(changes);
  };
});
afterAll(() => server.close());

describe('a wrong caller is refused and changes nothing', () => {
  test.each(rows)('$name by $who', async ({ name, who, args, failure: [code, reason] }) => {
    stored.mockClear();
    await expect(callNamedAs(server, people[who], name, ...args)).rejects.toMatchObject({ code, reason });
    expect(stored).not.toHaveBeenCalled();
  });
});

test('every operation has its row in the table of wrong callers', () => {
  expect(
    allOperations()
      .map(operation => operation.operationName)
      .filter(name => !(name in table)),
  ).toEqual([]);
});
