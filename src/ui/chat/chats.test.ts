import { expect, test } from 'vitest';
import type { Address, Message } from '#model/play/messages.ts';
import { matches } from '#platform/shared/filters.ts';
import { type ChatParams, chatOf } from './chats.ts';

const team = (teamId: string, groupId = 'outing') => ({ teamId, groupId });
const [foxes, owls] = [team('foxes'), team('owls')];
const sent: Record<string, [from: Address, to: Address]> = {
  question: [foxes, 'host'],
  answer: ['host', foxes],
  taunt: [owls, foxes],
  retort: [foxes, owls],
  'to others': ['host', owls],
  'other game': [team('foxes', 'other'), 'host'],
};
const namesIn = (params: ChatParams) =>
  Object.entries(sent)
    .filter(([, [from, to]]) => matches({ from, to } as Message, chatOf(params).shown))
    .map(([name]) => name);

test('a host sees what goes between a team and the host, a team all of its own', () => {
  expect(namesIn({ from: 'host', to: foxes })).toEqual(['question', 'answer']);
  expect(namesIn({ from: foxes, to: 'host', type: 'TeamToHost' })).toEqual(['question', 'answer', 'taunt', 'retort']);
});

test.each<[ChatParams, string]>([
  [{ from: foxes, to: owls, type: 'Group' }, 'Not supported chat type (yet)'],
  [{ from: foxes, to: owls }, "Invalid sender - expected 'host'"],
  [{ from: 'host', to: 'host' }, 'Invalid recipient - expected Team ID'],
  [{ from: 'host', to: owls, type: 'TeamToTeam' }, 'Invalid sender - expected Team ID'],
  [{ from: foxes, to: 'host', type: 'TeamToTeam' }, 'Invalid recipient - expected Team ID'],
  [{ from: foxes, to: owls, type: 'TeamToHost' }, "Invalid recipient - expected 'host'"],
])('%j is refused', (params, reason) => {
  expect(() => chatOf(params)).toThrow(reason);
});
