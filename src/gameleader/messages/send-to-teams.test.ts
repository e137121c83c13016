import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Team } from '#model/play/teams.ts';
import { clientState } from '#platform/client/page.ts';
import { signedInPage } from '#platform/client/scripted-page.ts';
import { type ScriptedServer, settled } from '#platform/client/scripted-server.ts';
import { stateKey } from '#platform/client/state.ts';
import { draftMessage } from '#ui/chat/waiting-messages.ts';
import { notices } from '#ui/notices.ts';
import { sendingFrom, sendToTeams } from './send-to-teams.ts';

const teams = ['foxes', 'owls', 'bears'].map(_id => ({ _id, groupId: 'park', teamName: _id })) as Team[];
let server: ScriptedServer;
afterEach(() => void vi.useRealTimers());
beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  ({ server } = await signedInPage());
  notices.clear();
});

test.each([
  [[], 'success: Message sent to all teams', []],
  [['owls', 'bears'], 'error: The message did not reach owls, bears', ['owls', 'bears']],
  [['foxes', 'owls', 'bears'], 'error: The message did not reach all teams', ['park']],
])(
  'a message that misses %j: one notice tells it, and the text is back where it is missing',
  async (missed, told, back) => {
    sendToTeams(teams, { message: 'Lunch', recipient: 'all teams', draft: 'park' });
    await settled();
    const calls = server.line.received.filter(frame => frame.kind === 'call');
    expect(calls).toHaveLength(teams.length);
    for (const [i, { id }] of calls.entries()) {
      const isMissed = missed.some(name => name === teams[i]?._id);
      server.line.say(isMissed ? { kind: 'refusal', id, code: 500, reason: 'x' } : { kind: 'answer', id, value: 'y' });
    }
    await settled();
    expect(notices.map(({ kind, message }) => `${kind}: ${message}`)).toEqual([told]);
    const texts = ['foxes', 'owls', 'bears', 'park'].filter(name => clientState.get(draftMessage(name)) === 'Lunch');
    expect(texts).toEqual(back);
  },
);

test.each([
  ['some minutes', 5, 4, ['', '']],
  ['an hour', 60, 0, ['Lunch', 'Hurry']],
])('messages that find no connection for %s', async (_, minutes, calls, back) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  server.isUp = false;
  server.line.break();
  sendToTeams(teams, { message: 'Lunch', recipient: 'all teams', draft: 'park' });
  sendToTeams(teams.slice(0, 1), { message: 'Hurry', recipient: 'foxes', draft: 'park' });
  await vi.advanceTimersByTimeAsync(minutes * 60_000);
  expect(['all teams', 'foxes', 'owls'].map(name => sendingFrom('park', name))).toEqual(['Lunch', 'Hurry', undefined]);
  server.isUp = true;
  await vi.advanceTimersByTimeAsync(60_000);
  await settled();
  expect(server.line.heard('call')).toHaveLength(calls);
  expect(['park', 'foxes'].map(place => clientState.get(draftMessage(place)))).toEqual(back);
});

test('a message that a closed tab has left doesn’t hold the field of another tab', () => {
  const left = { id: 'left', message: 'Lunch', receivers: [], recipient: 'all teams', draft: 'park' };
  clientState.set(stateKey('messagesToTeams', { keep: 'login' }), [left]);
  expect(sendingFrom('park', 'all teams')).toBeUndefined();
});
