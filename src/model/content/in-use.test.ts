import { expect, test } from 'vitest';
import { pairOf, propertyInUse, rankingNeeds, triggerInUse } from './in-use.ts';
import { action, property, sampleGame, trigger } from './sample-game.ts';

const game = sampleGame();
const remove = 'admin_gametype_triggers_remove';

test.each<[string, (typeof game)['actions'], string | undefined, string?]>([
  ['quiz', [], undefined],
  ['flag', [], undefined],
  [
    'flag',
    [action('open', ['door', 1, null], 'fireblank', {}, { targetEventId: 'planted' })],
    `${remove}_error`,
    'door',
  ],
  ['planted', [], `${remove}_error_blank_placement`, 'flag'],
  ['wrong', [], `${remove}_option_error`, 'quiz'],
  [
    'wrong',
    [action('check', ['door', 1, null], 'checkproperty', { errorEventId: 'wrong' })],
    `${remove}_negative_error`,
    'door',
  ],
  ['door', [action('own', ['door', 1, null], 'changelatlngvisible', {}, { targetEventId: 'door' })], undefined],
  [
    'door',
    [action('hide', ['quiz', 3, null], 'changelatlngvisible', {}, { targetEventId: 'door' })],
    `${remove}_error`,
    'quiz',
  ],
])('trigger %s, with further actions: %#', (id, further, key, by) => {
  const trigger = game.triggers.find(({ _id }) => _id === id);
  if (!trigger) throw new Error(`The sample lacks ${id}.`);
  const found = triggerInUse(trigger, { triggers: game.triggers, actions: [...further, ...game.actions] });
  expect([found?.key, found?.trigger?._id]).toEqual([key, by]);
});

test('a tied trigger goes with its owner, unless a copy of the owner shares it', () => {
  const tie = { eventPlacement: 'user', blankEventUponPlacement: 'planted' } as const;
  const flag = trigger('flag', 'latlng', tie);
  const ids = (triggers: typeof game.triggers) => pairOf(flag, triggers).map(({ _id }) => _id);
  expect(ids(game.triggers)).toEqual(['flag', 'planted']);
  expect(ids([...game.triggers, trigger('copy', 'latlng', tie)])).toEqual(['flag']);
});

test('a property is kept by the actions that change or award it and by quizzes, not by a picker that shows it', () => {
  const without = (...ids: string[]) => ({ ...game, actions: game.actions.filter(({ _id }) => !ids.includes(_id)) });
  expect(propertyInUse('score', game)).toMatchObject({ trigger: { _id: 'door' }, action: { _id: 'pay' } });
  expect(propertyInUse('score', without('pay'))).toMatchObject({ trigger: { _id: 'quiz' } });
  expect(propertyInUse('coins', game)).toMatchObject({ action: { _id: 'photo' } });
  expect(propertyInUse('coins', without('photo'))).toBeUndefined();
});

test('the last property of a ranking that actions show is needed', () => {
  const shows = action('rank', ['door', 1, null], 'changeshowhighscores', { visible: true });
  const [score, coins] = game.properties;
  if (!score || !coins) throw new Error('The sample lacks properties.');
  const actions = [shows];
  expect(rankingNeeds(coins, { properties: game.properties, actions })).toBe(shows);
  expect(rankingNeeds(score, { properties: game.properties, actions })).toBeUndefined();
  const second = property('gems', { propertyShowHighscore: true });
  expect(rankingNeeds(coins, { properties: [coins, second], actions })).toBeUndefined();
});
