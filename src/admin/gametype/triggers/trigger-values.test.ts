import { expect, test } from 'vitest';
import { trigger } from '#model/content/sample-game.ts';
import type { TriggerKind, TriggerSettings } from '#model/content/triggers.ts';
import { exampleGame } from '#model/example/example-game.ts';
import { errorsOf, recordOf, type TriggerValues, timerMaxValue, valuesOf } from './trigger-values.ts';

const onMap = { eventIconSize: 40, eventPlacement: 'manual', eventVisible: true, eventActive: true } as const;
const once = { eventMultiUse: false };

test.each<[TriggerKind, string, Partial<TriggerValues>, TriggerSettings]>([
  ['latlng', 'as it starts', {}, { ...onMap, ...once, eventAnnotationVisible: false }],
  [
    'latlng',
    'placed at random, started from its pop-up',
    {
      eventIconId: 'tree',
      eventPlacement: 'random_login',
      eventPlacementDistance: 80,
      eventAnnotationVisible: true,
      eventManualTriggerAllowed: true,
    },
    {
      ...onMap,
      ...once,
      eventIconId: 'tree',
      eventPlacement: 'random_login',
      eventPlacementDistanceMin: 0,
      eventPlacementDistance: 80,
      eventAnnotationVisible: true,
      eventManualTriggerAllowed: true,
    },
  ],
  [
    'latlng',
    'without the pop-up that it was started from',
    { eventManualTriggerAllowed: true },
    { ...onMap, ...once, eventAnnotationVisible: false },
  ],
  [
    'timer',
    'whose units nobody touched',
    { eventTimerTimeout: 5 },
    { ...once, eventTimerTimeout: 5, eventTimerUnits: 'minutes', eventVisible: false },
  ],
  ['user', 'without a picture', {}, { ...once, eventVisible: true, eventActive: true }],
  [
    'user',
    'with a symbol',
    { eventFaIcon: 'bell' },
    { ...once, eventFaIcon: 'bell', eventVisible: true, eventActive: true },
  ],
  [
    'user',
    'with a picture in place of its symbol',
    { eventFaIcon: 'bell', eventIconId: 'tree' },
    { ...once, eventIconId: 'tree', eventVisible: true, eventActive: true },
  ],
  ['qrcode', 'to be fired again', { eventMultiUse: true }, { eventMultiUse: true }],
  ['blank', 'as it starts', {}, once],
  [
    'manual',
    'with a quiz for no property',
    { eventQuizMode: true },
    { ...once, eventQuizMode: true, eventQuizModeProperties: [] },
  ],
  [
    'login',
    'with a quiz',
    { eventQuizMode: true, eventQuizModeProperties: ['score'] },
    { eventQuizMode: true, eventQuizModeProperties: ['score'] },
  ],
])('a save of a new trigger (%s), %s, sends its settings alone', (kind, _what, typed, settings) => {
  expect(recordOf({ ...valuesOf(undefined, kind), ...typed }, ['en']).genericProperties).toEqual(settings);
});

test('a save keeps what the form shows of a stored trigger, in the languages of its game type', () => {
  const stored = {
    ...trigger('tree', 'latlng', { ...onMap, ...once, eventIconId: 'tree', eventAnnotationVisible: true }),
    eventName: { en: 'Tree', nl: 'Boom', fr: 'Arbre' },
    eventRadius: 20,
  };
  const values = valuesOf(stored, 'qrcode');
  expect(recordOf(values, ['en', 'nl', 'de'])).toMatchObject({
    eventType: 'latlng',
    eventName: { en: 'Tree', nl: 'Boom' },
    eventRadius: 20,
    genericProperties: stored.genericProperties,
  });
  const emptied = recordOf({ ...values, eventName: { en: 'Tree', nl: '' }, eventRadius: '' }, ['en', 'nl']);
  expect(emptied).toMatchObject({ eventName: { en: 'Tree', nl: '' }, eventRadius: null });
});

test('what was written before the kind was chosen names no trigger that fires as teams are made', () => {
  const values = { ...valuesOf(undefined, 'login'), eventName: { en: 'Tree' } };
  expect(recordOf(values, ['en']).eventName).toEqual({});
});

const written = { eventName: { en: 'Tree' }, eventDescription: { en: 'An oak' } };

test.each<[TriggerKind, Partial<TriggerValues>, (keyof TriggerValues)[]]>([
  ['qrcode', { eventName: { nl: 'Boom' } }, ['eventName', 'eventDescription']],
  ['qrcode', written, []],
  ['latlng', { ...written, eventRadius: 2.5 }, ['eventRadius', 'eventIconId']],
  ['latlng', { ...written, eventPlacement: 'random_login' }, ['eventPlacementDistance', 'eventIconId']],
  ['timer', written, ['eventTimerTimeout']],
  ['timer', { ...written, eventTimerTimeout: 0 }, ['eventTimerTimeout']],
  ['timer', { ...written, eventTimerTimeout: timerMaxValue }, []],
  ['timer', { ...written, eventTimerTimeout: timerMaxValue + 1 }, ['eventTimerTimeout']],
  ['login', {}, []],
])('a new trigger (%s) with %o lacks %o', (kind, typed, wrong) => {
  const errors = errorsOf({ ...valuesOf(undefined, kind), ...typed }, 'en', false);
  expect(Object.entries(errors).flatMap(([field, error]) => (error ? [field] : []))).toEqual(wrong);
});

test('the triggers of the example are stored as this form stores them: saving one changes nothing else', () => {
  for (const trigger of exampleGame('author', 1).triggers) {
    const { genericProperties: sent } = recordOf(valuesOf(trigger, trigger.eventType), ['en', 'nl']);
    const { eventCustomQRId: _, ...stored } = trigger.genericProperties;
    expect(sent).toEqual(stored);
  }
});
