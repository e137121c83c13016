/*
 * Runs the trigger operations against a test server as one admin and then reads the stored
 * triggers and actions back, past the operations. The helpers add triggers and actions to the game
 * typeA, while each test checks what a call stored, removed or refused. All tests share one server
 * and one world, so whatever a test leaves behind is there for those after it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import '../all.server.ts';
import { makeWorld } from '../testing/world.server.ts';
import { addGameTypeEventAction } from './action-operations.ts';
import { type Action, GameTypeEventActions } from './actions.ts';
import {
  addGameTypeEvent,
  changeGameTypeEventSequence,
  removeGameTypeEvent,
  switchTimerToBlankEvent,
  updateGameTypeEvent,
} from './trigger-operations.ts';
import { GameTypeEvents, type TriggerKind, type TriggerSettings } from './triggers.ts';

/**
 * Assigned before the first test runs; the helpers below read it only when they are called.
 */
let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

/**
 * The name serves as the description too. It must be new in typeA, or the call is refused.
 */
const add = (eventType: TriggerKind, name: string, genericProperties: TriggerSettings = {}) =>
  callAs(server, 'adminA', addGameTypeEvent, {
    gameTypeId: 'typeA',
    eventType,
    eventName: { en: name },
    eventDescription: { en: name },
    genericProperties,
  });
/**
 * The order of the spread matters: a test can replace the empty settings through its last
 * argument, but not the game, the trigger or the kind of action.
 */
const act = (gameTypeEventId: string, actionType: Action['actionType'], more: Partial<Action> = {}) =>
  callAs(server, 'adminA', addGameTypeEventAction, {
    genericProperties: {},
    ...more,
    gameTypeId: 'typeA',
    gameTypeEventId,
    actionType,
  });
const read = (id: string) => server.run(() => GameTypeEvents.findOne(id));
const actionsOf = (gameTypeEventId: string) => server.run(() => GameTypeEventActions.find({ gameTypeEventId }));
/**
 * Matches a refusal by a part of its reason, so that the rest of the wording may change.
 */
const reason = (text: string) => expect.objectContaining({ reason: expect.stringContaining(text) });

test('a trigger that players place has a blank one tied to it, from the first save to the last', async () => {
  const flag = await add('latlng', 'Flag', { eventPlacement: 'user' });
  const tied = (await read(flag))?.genericProperties.blankEventUponPlacement ?? '';
  expect(await read(tied)).toMatchObject({
    eventType: 'blank',
    eventName: { en: 'Flag (placed)' },
    eventDescription: { en: expect.stringContaining('Flag') },
    genericProperties: { tied: true },
    _groupId: ['acme', 'TrovelRoot'],
  });

  // Writes the text of a printed code straight into the store, since the form of a trigger doesn't
  // send it. The save that follows leaves it out and must not lose it.
  await server.run(() =>
    GameTypeEvents.update(flag, trigger => {
      trigger.genericProperties.eventCustomQRId = 'printed';
    }),
  );
  await callAs(server, 'adminA', updateGameTypeEvent, flag, { genericProperties: { eventPlacement: 'user' } });
  // This save leaves out the tied mark, which must still be there afterwards: without it the blank
  // trigger would lose its bond to the owner.
  await callAs(server, 'adminA', updateGameTypeEvent, tied, { genericProperties: { eventMultiUse: true } });
  expect((await read(flag))?.genericProperties).toEqual({
    eventPlacement: 'user',
    eventCustomQRId: 'printed',
    blankEventUponPlacement: tied,
  });
  expect((await read(tied))?.genericProperties).toEqual({ eventMultiUse: true, tied: true });

  // The first action belongs to the tied trigger and points back at its owner, so it must not
  // stand in the way when the pair is removed. The second comes from outside the pair and must.
  await act(tied, 'changelatlngvisible', { targetEventId: flag });
  await act('triggerA', 'fireblank', { targetEventId: tied });
  await expect(callAs(server, 'adminA', removeGameTypeEvent, tied)).rejects.toEqual(reason('“Flag”'));
  // The owner itself isn't the target of triggerA, but its tied trigger is, and the two can only
  // go together.
  await expect(callAs(server, 'adminA', removeGameTypeEvent, flag)).rejects.toEqual(reason('“Bridge”'));
  await server.run(() => GameTypeEventActions.remove({ actionType: 'fireblank' }));
  // One call takes both triggers and the actions of the tied one.
  await callAs(server, 'adminA', removeGameTypeEvent, flag);
  expect([await read(flag), await read(tied), await actionsOf(tied)]).toEqual([undefined, undefined, []]);
});

// Two cases sit right at their limits: 50 is not smaller than 50, and four properties are one more
// than the three allowed. The distance case is placed by players, so it also shows that no tied
// trigger stays behind.
test.each<[string, TriggerKind, string, TriggerSettings, string]>([
  ['a name that is taken', 'qrcode', 'Bridge', {}, 'An event with the same name already exists'],
  [
    'a distance that leaves no room',
    'latlng',
    'Far',
    { eventPlacement: 'user', eventPlacementDistanceMin: 50, eventPlacementDistance: 50 },
    'Min Distance must be smaller than Max Distance',
  ],
  [
    'a button in a popup that it lacks',
    'latlng',
    'Popup',
    { eventAnnotationVisible: false, eventManualTriggerAllowed: true },
    'not allowed without popup',
  ],
  [
    'a quiz of four properties',
    'qrcode',
    'Quiz',
    { eventQuizMode: true, eventQuizModeProperties: ['a', 'b', 'c', 'd'] },
    '3 properties at most',
  ],
])('%s is refused, and no part of the trigger stays', async (_, kind, name, settings, why) => {
  // Counts are compared before and after, as earlier tests may have left triggers in the same
  // game.
  const before = await server.run(() => GameTypeEvents.count({ gameTypeId: 'typeA' }));
  await expect(add(kind, name, settings)).rejects.toEqual(reason(why));
  expect(await server.run(() => GameTypeEvents.count({ gameTypeId: 'typeA' }))).toBe(before);
});

test('what a quiz no longer changes leaves the answers, and a quiz can’t hold what checks', async () => {
  const quiz = await add('qrcode', 'Quiz', { eventQuizMode: true, eventQuizModeProperties: ['scoreA', 'other'] });
  const changes = { scoreA: { operator: 'sum', value: 1 }, other: { operator: 'dif', value: 2 } } as const;
  await act(quiz, 'askmcquestion', { genericProperties: { quizModePropertiesWithValues: changes } });
  const values = async () => (await actionsOf(quiz))[0]?.genericProperties.quizModePropertiesWithValues;
  const change = (genericProperties: TriggerSettings) =>
    callAs(server, 'adminA', updateGameTypeEvent, quiz, { genericProperties });
  // Only scoreA leaves the list, so its change goes from the answers while that of the other
  // property stays as it was.
  await change({ eventQuizMode: true, eventQuizModeProperties: ['other'] });
  expect(await values()).toEqual({ other: changes.other });
  // Settings without a list of properties count as an empty list, which clears the remaining
  // change.
  await change({});
  expect(await values()).toEqual({});
  // The quiz mode is off by now, so the check can be added; turning the mode on again is what must
  // fail.
  await act(quiz, 'checkproperty');
  await expect(change({ eventQuizMode: true })).rejects.toEqual(reason('property check'));
});

test('a timer that becomes a blank trigger is fired by what started it', async () => {
  const timer = await add('timer', 'Clock', { eventTimerTimeout: 5, eventTimerUnits: 'seconds', eventMultiUse: true });
  const from = await add('manual', 'Start');
  // The order gives the actions their places: stop, start, pause.
  for (const kind of ['stoptimer', 'starttimer', 'pausetimer'] as const)
    await act(from, kind, { targetEventId: timer });
  await callAs(server, 'adminA', switchTimerToBlankEvent, timer);
  // The trigger was stored with version 1, and the switch adds one.
  expect(await read(timer)).toMatchObject({
    eventType: 'blank',
    genericProperties: { eventMultiUse: true },
    version: 2,
  });
  // The stop action is gone, the start action fires the blank trigger, and the places close up
  // from 0. The pause action keeps its kind.
  const left = (await actionsOf(from)).toSorted((a, b) => a.seq - b.seq);
  expect(left.map(({ actionType, seq }) => [actionType, seq])).toEqual([
    ['fireblank', 0],
    ['pausetimer', 1],
  ]);
});

test('the list is stored as it was sent, with tied triggers behind their owners where that is asked', async () => {
  const flag = await add('latlng', 'Pole', { eventPlacement: 'user' });
  const tied = (await read(flag))?.genericProperties.blankEventUponPlacement ?? '';
  // Reads the order back by the stored seq, so it proves what was written and not merely what was
  // answered.
  const order = async (ids: string[], goDeeper: boolean) => {
    expect(await callAs(server, 'adminA', changeGameTypeEventSequence, ids, goDeeper)).toBe('ok');
    const found = await server.run(() => GameTypeEvents.find({ _id: { in: ids } }, { sort: { seq: 1 } }));
    return found.map(({ _id }) => _id);
  };
  // Without the second argument even a tied trigger stays where it was sent.
  expect(await order([flag, 'triggerA', tied], false)).toEqual([flag, 'triggerA', tied]);
  expect(await order([flag, 'triggerA', tied], true)).toEqual([flag, tied, 'triggerA']);
  // A tied trigger that was sent ahead of its owner moves behind it.
  expect(await order([tied, 'triggerA', flag], true)).toEqual(['triggerA', flag, tied]);
});
