/*
 * Follows one sent message through a refusal by the scripted server: each case acts between the
 * sending and the refusal, then the draft of the team and its count of waiting messages are
 * compared.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Client } from '#platform/client/client.ts';
import { clientState } from '#platform/client/page.ts';
import { signedInPage } from '#platform/client/scripted-page.ts';
import { type ScriptedServer, settled } from '#platform/client/scripted-server.ts';
import { draftMessage, sendMessage, waitingMessagesOf } from './waiting-messages.ts';

const from = { teamId: 'foxes', groupId: 'park' };
let server: ScriptedServer;
let client: Client;
beforeEach(async () => {
  // `deliver` logs the refusal with `console.warn`, which would clutter the test output.
  vi.spyOn(console, 'warn').mockReturnValue();
  ({ server, client } = await signedInPage());
});

test.each<[string, () => void, draft: string, waiting: number]>([
  ['comes back', () => {}, 'Lost', 0],
  ['leaves alone what its writer has begun since', () => clientState.set(draftMessage('foxes'), 'Found'), 'Found', 0],
  ['waits for a login that has ended', () => server.line.say({ kind: 'user', userId: null }), '', 1],
  ['is forgotten with a writer who has signed out', () => client.logout(), '', 0],
])('a refused message %s', async (_what, meanwhile, draft, waiting) => {
  sendMessage({ from, message: 'Lost' });
  await settled();
  meanwhile();
  await settled();
  // The refusal must come after `meanwhile`: `deliver` notes the writer before its call and
  // compares it with the login only once that call fails.
  server.line.say({ kind: 'refusal', id: server.line.last('call').id, code: 403, reason: 'Unauthorized' });
  await settled();
  expect([clientState.get(draftMessage('foxes')), waitingMessagesOf('foxes').length]).toEqual([draft, waiting]);
});
