/*
 * Calls operations as acme's admin and checks where a text becomes too long. One server and one
 * world serve all the tests, so what a call stores is still there for the next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callNamedAs, testServer } from '#platform/server/testing.ts';
import './all.server.ts';
import { Games, GameTypeEventActions } from './registry.ts';
import { makeWorld } from './testing/world.server.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

const call = (name: string, ...args: unknown[]) => callNamedAs(server, 'adminA', name, ...args);
const long = (letters: number) => ({ en: 'x'.repeat(letters) });
const question = (letters: number) => ({ genericProperties: { question: long(letters) } });

// Each row is called twice: with exactly the most letters, which must pass, and with one more,
// which must be refused with that number in the reason. The second text differs from the one just
// stored, so it doesn't pass as an old one.
test.each<[what: string, most: number, operation: string, args: (letters: number) => unknown[]]>([
  ['the name of a Location', 100, 'updateGame', letters => ['locationA', { gameName: long(letters) }]],
  ['a language', 200, 'updateGame', letters => ['locationA', { gameDescription: { [long(letters).en]: 'Town' } }]],
  ['a new tag', 100, 'updateGame', letters => ['locationA', { gameBillingTag: long(letters).en }]],
  ['a question', 20_000, 'updateGameTypeEventAction', letters => ['questionA', question(letters), 'askopenquestion']],
  ['a colour', 20_000, 'createTheme', letters => [{ name: `Night ${letters}`, navbar: { any: long(letters) } }]],
])('%s has an end of its own: %i letters', async (_, most, operation, args) => {
  await call(operation, ...args(most));
  const refusal = { code: 413, reason: expect.stringContaining(`${most} letters`) };
  await expect(call(operation, ...args(most + 1))).rejects.toMatchObject(refusal);
});

test('a longer text that is stored already can be saved again where it stands, and nowhere else', async () => {
  // Written straight into the collections, past the check that calls go through: this makes texts
  // that are longer than a call could store.
  await server.run(async () => {
    await GameTypeEventActions.update('questionA', action => {
      action.genericProperties.question = long(30_000);
    });
    await Games.update('locationA', location => {
      Object.assign(location, { gameName: long(300), gameDescription: long(200) });
    });
  });
  await call('updateGameTypeEventAction', 'questionA', question(30_000), 'askopenquestion');
  await call('updateGame', 'locationA', { gameName: long(300), gameDescription: long(250) });
  // The description now holds the same 250 letters, but under another limit. For a name the limit
  // is 100, and the stored name has 300 letters, so nothing excuses this one.
  await expect(call('updateGame', 'locationA', { gameName: long(250) })).rejects.toMatchObject({ code: 413 });
});
