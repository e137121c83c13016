import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import type { z } from 'zod';
import type { Server } from '#platform/server/server.ts';
import { callNamedAs, testServer } from '#platform/server/testing.ts';
import type { Failure } from '#platform/shared/failures.ts';
import { allOperations, operationNamed, parseArguments } from '#platform/shared/operation.ts';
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

describe('long arguments', () => {
  test.each(['nobody', 'player', 'leader', 'api'] as const)('are never read when %s sends them', async who => {
    for (const { operationName, schemas } of allOperations()) {
      if (!schemas.length) continue;
      const sent = callNamedAs(server, people[who], operationName, Array(201).fill(0));
      await expect(sent, operationName).rejects.toMatchObject({ code: 413 });
    }
  });

  test('are never read when they are nested deep, whoever sends them', async () => {
    const deep = JSON.parse(`${'{"a":'.repeat(50)}1${'}'.repeat(50)}`);
    for (const { operationName, schemas } of allOperations()) {
      if (!schemas.length) continue;
      const sent = callNamedAs(server, people.root, operationName, deep);
      await expect(sent, operationName).rejects.toMatchObject({ code: 413 });
    }
  });

  test('are checked up to their first fault', () => {
    const faultsOf = (schema: z.ZodType, value: unknown) => {
      try {
        parseArguments([schema], [value]);
        return 0;
      } catch (error) {
        return new Set(((error as Failure).details as z.core.$ZodIssue[]).map(({ path }) => path[0])).size;
      }
    };
    for (const { operationName, schemas } of allOperations()) {
      for (const wrong of ['', 0, null, {}]) {
        const faults = schemas.map(schema => faultsOf(schema, Array(4000).fill(wrong)));
        expect(Math.max(0, ...faults), operationName).toBeLessThan(2);
      }
    }
  });

  test('hold a message of forty pages with pictures and speech in eight languages', () => {
    const inAll = <T>(value: T) =>
      Object.fromEntries(['da', 'de', 'en', 'es', 'fr', 'it', 'nl', 'pt'].map(l => [l, value]));
    const [title, message, linkUrl, linkText] = Array(4).fill(inAll('Text'));
    const image = inAll({ url: 'https://a.example/b.png', baseUrl: 'https://a.example/', path: 'b.png' });
    const sound = inAll({ url: 'https://a.example/b.mp3', tts: 'Text', lang: 'en' });
    const pages = Array(40).fill({ title, message, linkUrl, linkText, image, sound });
    const action = { actionType: 'sendassignmentmessage', genericProperties: { pages } };
    const [, changed, kind] = operationNamed('updateGameTypeEventAction')?.schemas ?? [];
    expect(parseArguments([changed, kind] as z.ZodType[], [action, action.actionType])).toHaveLength(2);
  });
});
