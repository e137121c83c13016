import { beforeEach, expect, test, vi } from 'vitest';
import type { Team } from '#model/play/teams.ts';
import { clientState } from '#platform/client/page.ts';
import { signedInPage } from '#platform/client/scripted-page.ts';
import { type ScriptedServer, settled } from '#platform/client/scripted-server.ts';
import { draftMessage } from '#ui/chat/waiting-messages.ts';
import { notices } from '#ui/notices.ts';
import { sendToTeams } from './send-to-teams.ts';

const teams = ['foxes', 'owls', 'bears'].map(_id => ({ _id, groupId: 'park', teamName: _id })) as Team[];
let server: ScriptedServer;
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
