import { expect, test } from 'vitest';
import { globals } from '#core/globals.ts';
import { actionTypeToCaption, humanReadableActionType } from './action-captions.ts';
import { actionKinds, allTargets, inputOf, isActionKind, rulesOf } from './action-kinds.ts';
import { settingsSchema } from './action-settings.ts';
import type { ActionKind, ActionSettings } from './actions.ts';
import { trigger } from './sample-game.ts';

const kinds = Object.keys(actionKinds).filter(isActionKind);

test('a game leader may check by hand the kinds that have settings for it', () => {
  const checkable = kinds.filter(kind => rulesOf(kind).settings.includes('manualCheck'));
  expect(checkable.toSorted()).toEqual([...globals.ACTION_TYPES_MANUAL_CHECK].toSorted());
});

test.each<[ActionKind, ActionSettings, input: unknown]>([
  ['checkproperty', {}, undefined],
  ['askmcquestion', {}, 'letter'],
  ['sendmessage', {}, undefined],
  ['sendmessage', { readConfirm: true }, 'confirmation'],
  ['fireblank', { appliesTo: 'self' }, undefined],
  ['fireblank', { appliesTo: 'other' }, 'team'],
])('what %s with %o asks of a team', (actionType, genericProperties, input) => {
  expect(inputOf({ actionType, genericProperties })).toBe(input);
});

test('"all" stands for the triggers that a kind can change, in their order', () => {
  const triggers = [
    { ...trigger('random', 'latlng', { eventPlacement: 'random_login' }), seq: 2 },
    { ...trigger('fixed', 'latlng', { eventPlacement: 'manual' }), seq: 0 },
    { ...trigger('own', 'latlng', { eventPlacement: 'user' }), seq: 1 },
    { ...trigger('button', 'user'), seq: 3 },
  ];
  const all = (kind: ActionKind) => allTargets(kind, triggers).map(({ _id }) => _id);
  expect(all('changelatlngvisible')).toEqual(['fixed', 'random']);
  expect(all('placeuserlatlng')).toEqual(['own']);
  expect(all('changeuserbuttonactive')).toEqual(['button']);
});

test('settings are read as forms write them, and nonsense is refused', () => {
  const form = {
    retryLimit: '3',
    retryTimeout: 'none',
    openDirect: 'false',
    errorEventId: '',
    quizModePropertiesWithValues: {
      a: { operator: 'dif', value: '5' },
      b: { operator: 'none' },
      c: { operator: 'sum' },
    },
    options: [{ targetEventId: 'x', key: { en: 'X' } }, {}],
    pages: [
      { page: 1, title: {}, image: {}, images: [], soundConfig: { loop: false, autoPlay: false, controls: true } },
    ],
    somethingOfOurs: 1,
  };
  expect(settingsSchema.parse(form)).toEqual({
    retryLimit: 3,
    retryTimeout: 'none',
    openDirect: false,
    quizModePropertiesWithValues: { a: { operator: 'dif', value: 5 } },
    options: form.options,
    pages: form.pages,
    somethingOfOurs: 1,
  });
  for (const wrong of [{ timeout: 'soon' }, { endGameMode: 'later' }, { title: 'one text' }, { sticky: 3 }]) {
    expect(settingsSchema.safeParse(wrong).success, JSON.stringify(wrong)).toBe(false);
  }
});

test('kinds of action have captions for players, and game leaders read of the others as actions', () => {
  expect(actionTypeToCaption('choicepicker')).toBeTruthy();
  expect(actionTypeToCaption('fireblank')).toBeUndefined();
  expect(humanReadableActionType('askphoto')).toBe(actionTypeToCaption('askphoto'));
  expect(humanReadableActionType('choicepicker')).toBe('ACTION');
});
