import { expect, test } from 'vitest';
import type { TriggerCopy, TriggerKind, TriggerSettings } from '#model/content/triggers.ts';
import type { AssignmentStatus, StepEntry, StepTimer, UserAction } from '#model/play/progress.ts';
import { isUsed, offeredTriggers, timeoutOf, timeText } from './trigger-rules.ts';

const trigger = (_id: string, eventType: TriggerKind, seq: number, genericProperties: TriggerSettings = {}) =>
  ({ _id, eventType, seq, genericProperties }) as TriggerCopy;
const bomb = (genericProperties: TriggerSettings) => trigger('bomb', 'timer', 0, genericProperties);

test('manual triggers come before timers, each kind in its order, and no others', () => {
  const triggers = [
    trigger('late timer', 'timer', 3),
    trigger('timer', 'timer', 0),
    trigger('place', 'latlng', 1),
    trigger('late', 'manual', 4),
    trigger('early', 'manual', 2),
  ];
  expect(offeredTriggers(triggers).map(({ _id }) => _id)).toEqual(['early', 'late', 'timer', 'late timer']);
});

const at = (timer?: StepTimer, actionId?: string, status?: AssignmentStatus): StepEntry[] => [
  { eventId: 'other', step: 0 },
  { eventId: 'bomb', step: 0, timer, actionId, userAction: status && ({ status } as UserAction) },
];
const running = { status: 'RUNNING', started: 0, cronJobId: '', visible: true } as const;
const ninety = { eventTimerTimeout: 90 };

test.each<[what: string, TriggerSettings, StepEntry[] | undefined, busy: boolean, text: string]>([
  ['minutes', ninety, undefined, false, '(01:30:00)'],
  ['seconds', { ...ninety, eventTimerUnits: 'seconds' }, [], false, '(00:01:30)'],
  ['more than a day', { eventTimerTimeout: 1500 }, [], false, '(25:00:00)'],
  ['no time at all', { eventTimerTimeout: 0 }, [], false, '(00:00:00)'],
  ['fired without a timer', ninety, at(), true, '(01:30:00)'],
  ['running', ninety, at({ ...running, endDateTime: 6999 }), true, '(00:00:05)'],
  ['run out', ninety, at({ ...running, endDateTime: 500 }), true, '(00:00:00)'],
  ['ended', ninety, at({ status: 'ENDED', ended: 1 }), true, '(00:00:00)'],
  ['for many uses', { ...ninety, eventMultiUse: true }, at({ status: 'ENDED', ended: 1 }), false, '(01:30:00)'],
  ['ended, asking', ninety, at({ status: 'ENDED', ended: 1 }, 'question', 'new'), true, '(00:00:00)'],
  ['ended, answered wrong', ninety, at({ status: 'ENDED', ended: 1 }, 'question', 'declined'), false, '(01:30:00)'],
  ['for many uses, asking', { ...ninety, eventMultiUse: true }, at(undefined, 'question'), true, '(01:30:00)'],
  [
    'for many uses, running',
    { ...ninety, eventMultiUse: true },
    at({ ...running, endDateTime: 9000 }),
    true,
    '(00:00:08)',
  ],
  ['paused', ninety, at({ status: 'PAUSED', timeRemaining: 250_000, visible: true }), false, '(00:04:10) - PAUSE'],
])('a timer, %s', (_what, settings, steps, busy, text) => {
  expect([isUsed(bomb(settings), steps), timeText(bomb(settings), steps, 1000)]).toEqual([busy, text]);
});

test('a timer without a time happens at once, like a manual trigger', () => {
  expect(timeoutOf(bomb({ eventTimerTimeout: 2 }))).toEqual({ timeout: 2, units: 'minutes' });
  expect(timeoutOf(bomb({ eventTimerTimeout: 0 }))).toBeUndefined();
  expect(timeoutOf(trigger('x', 'manual', 0, { eventTimerTimeout: 2 }))).toBeUndefined();
});
