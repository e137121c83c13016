import { produce } from 'immer';
import { expect, test } from 'vitest';
import { globals } from '#core/globals.ts';
import type { Action, ActionKind, ActionSettings } from '../content/actions.ts';
import { linked } from '../content/linked-order.ts';
import { property, trigger } from '../content/sample-game.ts';
import type { Group } from '../places/groups.ts';
import { TestGame } from './engine/test-game.ts';
import { follow, isCorrected, nextOfRemoved, placedCopies } from './following.ts';

type Correction = (game: Group['game']) => void;

/** Corrects the group's copy of the game as the office does, and lets a team follow. */
function correct(game: TestGame, change: Correction, teamId = 'a') {
  const before = game.group;
  game.group = produce(before, group => {
    change(group.game as Group['game']);
    group.edition = (group.edition ?? 0) + 1;
    group.nextOfRemoved = nextOfRemoved(before.game.actions, group.game.actions as Action[]);
  });
  game.teams[teamId] = follow(game.team(teamId), game.group, game.now);
  return isCorrected(before, game.group);
}

const named = <T extends { _id: string }>(records: readonly T[], id: string): T => {
  const found = records.find(({ _id }) => _id === id);
  if (!found) throw new Error(`There is no ${id}.`);
  return found;
};
const settings =
  (changes: ActionSettings): Correction =>
  ({ actions }) =>
    void Object.assign(named(actions, 'ask0').genericProperties, changes);

const misspelt = { question: { en: 'Tree?' }, answer: { en: 'Aok' } };
const answer = { en: 'Oak' };

test.each<[what: string, asked: ActionSettings, given: string[], correction: ActionSettings, standing: string]>([
  ['opens where the last answer is right by now', {}, ['Oak'], { answer }, 'ask0 retry'],
  ['opens where a further try is allowed by now', {}, ['Elm'], { retryAllowed: true }, 'ask0 retry'],
  ['stays closed otherwise', {}, ['Elm'], { answer }, 'ask0 retry-blocked'],
  [
    'stays closed when as many tries are spent as are allowed by now',
    { retryAllowed: true, retryLimit: 2 },
    ['Elm', 'Ash', 'Fir'],
    { retryLimit: 1 },
    'ask0 retry-blocked',
  ],
])('a question that spent tries have closed %s', (_what, asked, given, correction, standing) => {
  const game = new TestGame({ ask: { actions: [['askopenquestion', { ...misspelt, ...asked }]] } });
  game.fire('ask');
  for (const one of given) game.answer('ask', one);
  expect(game.standing('ask')).toBe('ask0 retry-blocked');
  correct(game, settings(correction));
  expect(game.standing('ask')).toBe(standing);
  if (standing !== 'ask0 retry') return;
  game.answer('ask', 'Elm');
  game.answer('ask', 'Oak');
  expect(game.standing('ask')).toBe('answer' in correction ? 'ask0 retry-blocked' : 'ask0 retry');
});

test('a question that waits asks what its author says now, within its tries and the time that runs', () => {
  const code = { codeInput: true, timeoutLimit: 60, retryAllowed: true };
  const game = new TestGame({ ask: { actions: [['askopenquestion', { ...code, answer: { en: '1234' } }]] } });
  game.fire('ask');
  game.answer('ask', '1111');
  game.openAssignment('ask', 7);
  correct(game, settings({ answer: { en: '12345' }, question: { en: 'Code?' }, timeoutLimit: 10 }));
  expect(game.entry('ask')?.userAction).toMatchObject({
    question: { en: 'Code?' },
    answerDetails: { en: { answerLength: 5 } },
    ...{ status: 'retry', try: 2, timeoutStart: 7, timeoutLimit: 60 },
  });
  game.answer('ask', '12345');
  expect(game.standing('ask')).toBe('done');
});

test('an answer that waits for its verdict stays with the question that the team had read', () => {
  const checked = { question: { en: 'Tree?' }, manualCheck: true, retryAllowed: true };
  const game = new TestGame({ ask: { actions: [['askopenquestion', checked]] } });
  game.fire('ask');
  game.answer('ask', 'Oak');
  correct(game, settings({ question: { en: 'Bird?' } }));
  expect(game.entry('ask')?.userAction?.question).toEqual({ en: 'Tree?' });
  game.judge('ask', { answer: 'Oak', approved: false });
  expect(game.entry('ask')?.userAction).toMatchObject({ status: 'retry', try: 2, question: { en: 'Bird?' } });
});

test('a wrong answer to what stood there before costs no try, once for each correction', () => {
  const game = new TestGame({ ask: { actions: [['askopenquestion', misspelt]] } });
  game.fire('ask');
  const givenAt = game.now;
  game.wait(5);
  correct(game, settings({ question: { en: 'Which tree?' }, answer }));
  const late = () => game.answer('ask', { answer: 'Elm', givenAt })?.code;
  expect([late(), game.standing('ask')]).toEqual([globals.ALREADY_IN_INBOX, 'ask0 new']);
  expect([late(), game.standing('ask')]).toEqual([globals.WRONG_ANSWER, 'ask0 retry-blocked']);
});

test('a chain goes on with the next tap where its action asks for nothing any more', () => {
  const read = { readConfirm: true, message: { en: 'Wait here' } };
  const pay = { operator: 'sum', value: 1 } as const;
  const game = new TestGame({
    ask: {
      actions: [
        ['sendmessage', read],
        ['changeproperty', pay, 'points'],
      ],
    },
  });
  game.fire('ask');
  correct(game, settings({ readConfirm: false }));
  game.answer('ask', { confirm: true });
  expect([game.standing('ask'), game.value('points')]).toEqual(['done', 1]);
});

test.each<[what: string, order: string[], standing: string, asked: string | undefined]>([
  ['with the next one, though another has moved to its place', ['ask3', 'ask0', 'ask2'], 'ask2 new', 'ask2'],
  ['with what is left behind several that have gone', ['ask3'], 'ask3 new', 'ask3'],
  ['no further where nothing is left behind it', ['ask0'], 'done', undefined],
])('a chain whose question has gone goes on %s', (_what, order, standing, asked) => {
  const question = (text: string): [ActionKind, ActionSettings] => [
    'askopenquestion',
    { question: { en: text }, answer },
  ];
  const game = new TestGame({ ask: { actions: ['0', '1', '2', '3'].map(question) } });
  game.fire('ask');
  game.answer('ask', 'Oak');
  expect(game.standing('ask')).toBe('ask1 new');
  correct(game, next => {
    next.actions = linked(order.map(id => named(next.actions, id)));
  });
  game.fire('ask');
  expect([game.standing('ask'), game.entry('ask')?.userAction?._id]).toEqual([standing, asked]);
});

test('nothing is left out where an expired question goes before the chain has moved on', () => {
  const pay = { operator: 'sum', value: 1 } as const;
  const game = new TestGame({
    ask: {
      settings: { eventQuizMode: true },
      actions: [
        ['askopenquestion', { ...misspelt, timeoutLimit: 10 }],
        ['changeproperty', pay, 'points'],
      ],
    },
  });
  game.fire('ask');
  game.openAssignment('ask', 7);
  game.wait(11);
  correct(game, next => {
    next.actions = linked(next.actions.slice(1));
  });
  game.wait(5);
  expect([game.standing('ask'), game.value('points')]).toEqual(['done', 1]);
});

test('triggers and properties follow, but for what play has changed', () => {
  const [here, there, nowhere] = [{ lat: 1, lng: 1 }, { lat: 2, lng: 2 }, undefined];
  const game = new TestGame({
    door: { actions: [['changelatlngactive', { value: false }, 'door']] },
    old: { kind: 'user' },
  });
  const place = (id = 'door') => game.team().events.find(({ _id }) => _id === id)?.latlng;
  const moveOwn = (latlng: typeof here) => {
    game.teams.a = produce(game.team(), ({ events }) => void Object.assign(named(events, 'door'), { latlng }));
  };
  game.fire('door');
  moveOwn(here);
  correct(game, ({ events, properties }) => {
    Object.assign(named(events, 'door'), { eventRadius: 50, hidden: true });
    events.splice(1, 1, trigger('new', 'user'));
    Object.assign(named(properties, 'points'), { propertyName: { en: 'Coins' }, value: 9 });
    properties.push({ ...property('lives', { genericProperties: { propertyDefault: 3 } }), value: 3 });
  });
  const { events, properties } = game.team();
  expect(events.map(({ _id }) => _id)).toEqual(['door', 'new']);
  expect(events[0]).toMatchObject({ eventRadius: 50, hidden: true, genericProperties: { eventActive: false } });
  expect(properties.map(({ propertyName, value }) => [propertyName.en, value])).toEqual([
    ['Coins', 0],
    ['lives', 3],
  ]);
  expect(place()).toEqual(here);

  const moveForAll = (latlng: typeof here | undefined) =>
    correct(game, found => {
      Object.assign(named(found.events, 'door'), { latlng, placedIn: (game.group.edition ?? 0) + 1 });
    });
  moveForAll(there);
  expect(place()).toEqual(there);
  moveOwn(here);
  correct(game, found => void Object.assign(named(found.events, 'door'), { eventRadius: 60 }));
  expect(place()).toEqual(here);
  moveForAll(nowhere);
  expect(place()).toBeUndefined();
});

test('copies that players place follow, and go with their trigger', () => {
  const game = new TestGame({ give: { actions: [['placeuserlatlng', {}, 'tower']] }, tower: {}, hut: {} });
  game.fire('give');
  const here = { lat: 1, lng: 1 };
  const placed = ['tower', 'hut'].map(id => ({ ...named(game.group.game.events, id), latlng: here, placementId: id }));
  correct(game, ({ events }) => {
    Object.assign(named(events, 'tower'), { eventRadius: 50, latlng: { lat: 2, lng: 2 } });
    events.splice(2, 1);
  });
  const copies = placedCopies(placed, game.group.game.events);
  expect(copies).toMatchObject([{ _id: 'tower', eventRadius: 50, latlng: here, placementId: 'tower' }]);
  expect(game.team().placeableEvents).toMatchObject([{ _id: 'tower', eventRadius: 50 }]);
});

test('a place that comes after the end of a team’s game stays as closed as the others', () => {
  const game = new TestGame({ end: { kind: 'blank', actions: [['stopgame', { endGameMode: 'default' }]] } });
  game.fire('end');
  correct(game, ({ events }) => void events.push(trigger('late', 'latlng', { eventActive: true, eventVisible: true })));
  const closed = { eventActive: false, eventVisible: false };
  expect(named(game.team().events, 'late').genericProperties).toMatchObject(closed);
});

test('a team that nobody has joined gets all that its group gets', () => {
  const game = new TestGame({ door: {} });
  game.teams.a = { ...game.team(), awaitsPlayers: true };
  const opened: Correction = ({ events, properties }) => {
    Object.assign(named(events, 'door').genericProperties, { eventActive: false });
    Object.assign(named(properties, 'points'), { genericProperties: { propertyDefault: 5 } });
  };
  correct(game, opened);
  expect([game.team().events[0]?.genericProperties, game.value('points')]).toEqual([{ eventActive: false }, 5]);
  correct(game, ({ properties }) => void Object.assign(named(properties, 'points'), { propertyAppliesTo: 'game' }));
  expect(game.team().properties).toEqual([]);
});

test('only what teams take over counts as a correction', () => {
  const game = new TestGame({
    door: {
      actions: [
        ['changelatlngactivevisible', { value: true, appliesTo: 'group' }, 'door'],
        ['changelatlngcompass', { value: true, appliesTo: 'group' }, 'door'],
        ['changeproperty', { operator: 'sum', value: 1 }, 'shared'],
        ['stopgame', { appliesTo: 'group', setManualTriggerAllowed: true }],
      ],
    },
  });
  const before = game.group;
  game.fire('door');
  expect([game.group.game === before.game, isCorrected(before, game.group)]).toEqual([false, false]);
  const inOtherOrder = (record: object) => Object.fromEntries(Object.entries(record).reverse());
  const stored = produce(before, ({ game }) => {
    game.events = game.events.map(inOtherOrder) as typeof game.events;
  });
  expect(isCorrected(before, stored)).toBe(false);
  expect(correct(game, ({ events }) => void Object.assign(named(events, 'door'), { eventRadius: 9 }))).toBe(true);
  const { a } = game.teams;
  expect(a && follow(a, game.group, game.now)).toBe(a);
});
