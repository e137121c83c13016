import { expect, test } from 'vitest';
import type { ActionSettings } from '#model/content/actions.ts';
import { action, trigger as sampleTrigger } from '#model/content/sample-game.ts';
import type { TriggerSettings } from '#model/content/triggers.ts';
import { answerName } from '#model/play/engine/right-answers.ts';
import type { StepEntry, UserAction } from '#model/play/progress.ts';
import { endsChain, sentAt, triesAllowed } from './check-rules.ts';
import { keyOf, openValidations } from './open-validations.ts';
import { approvalData, draftVerdict } from './verdicts.ts';

const entry = (eventId: string, timestamp?: number, userAction: object = {}): StepEntry => ({
  eventId,
  step: 0,
  userAction: { _id: 'action', actionType: 'askphoto', status: 'pending', timestamp, ...userAction } as UserAction,
});
const team = (_id: string, eventSteps: StepEntry[], reviewSteps?: StepEntry[]) => ({
  _id,
  teamName: _id.toUpperCase(),
  eventSteps,
  reviewSteps,
});

test('the queue holds the answers that wait, the oldest first', () => {
  const queue = openValidations([
    team(
      'a',
      [
        entry('late', 30),
        entry('unknown'),
        entry('retried', 1, { status: 'retry' }),
        entry('nameless', 1, { actionType: undefined }),
        { eventId: 'done', step: 1 },
      ],
      [entry('same_x', 20)],
    ),
    team('b', [entry('slow', 5, { answeredAt: 25 }), entry('same', 20), entry('early', 10)]),
  ]);
  expect(queue.map(({ teamName, eventId, review }) => [teamName, eventId, review])).toEqual([
    ['B', 'early', undefined],
    ['A', 'same_x', true],
    ['B', 'same', undefined],
    ['B', 'slow', undefined],
    ['A', 'late', undefined],
    ['A', 'unknown', undefined],
  ]);
});

test('two copies of a trigger that a team placed have a page each', () => {
  const copies = ['here', 'there'].map(placementId => ({ ...entry('flag', 1), placementId }));
  expect(openValidations([team('a', copies)]).map(keyOf)).toEqual(['flag---here', 'flag---there']);
});

test('what was written about one try stays away from the next', () => {
  const [first, second] = [1, 2].flatMap(tries => openValidations([team('a', [entry('gate', 1, { try: tries })])]));
  if (!first || !second) throw new Error('Both wait for a verdict.');
  expect(draftVerdict(first).name).not.toBe(draftVerdict(second).name);
});

const award = { manualCheckMode: 'propertyAward', propertyAwardProperty: 'points' } as const;

test.each([
  ['a photo', { photoId: 'p' }, {}, true, { photoId: 'p', approved: true }],
  ['nothing that was kept', undefined, {}, false, { approved: false }],
  [
    'an award',
    { answer: 'x' },
    award,
    true,
    { answer: 'x', approved: true, propertyAwardProperty: 'points', propertyAwardValue: 5 },
  ],
  ['an award of no score', {}, { ...award, propertyAwardProperty: '' }, true, { approved: true }],
  ['an award refused', {}, award, false, { approved: false, propertyAwardProperty: 'points', propertyAwardValue: 5 }],
])('the verdict on %s carries the answer', (_what, data, settings, approved, sent) => {
  const { userAction } = entry('e', 1, settings) as { userAction: UserAction };
  expect(approvalData({ data, userAction }, userAction, approved, 5)).toEqual({ ...sent, askedAt: 1, try: 1 });
});

test.each([
  [{ retryLimit: 2 }, 1],
  [{ retryAllowed: true, retryLimit: 2 }, 3],
  [{ retryAllowed: true, retryLimit: 'unlimited' }, 'unlimited'],
  [{ retryAllowed: true }, 'unlimited'],
] as const)('%j allows %s tries', (settings, tries) => {
  expect(triesAllowed(settings)).toBe(tries);
});

test.each<[what: string, isLast: boolean, asked: object, settings?: ActionSettings, trigger?: TriggerSettings]>([
  ['the only try', true, {}],
  ['the first of two', false, { try: 1 }, { retryAllowed: true, retryLimit: 1 }],
  ['the second of two', true, { try: 2 }, { retryAllowed: true, retryLimit: 1 }],
  ['one of many', false, { try: 9 }, { retryAllowed: true, retryLimit: 'unlimited' }],
  ['one that another trigger follows', false, {}, { errorMessageSetting: 'blank', errorEventId: 'comfort' }],
  ['one at a place for many uses', false, {}, {}, { eventMultiUse: true }],
  ['a wrong answer again', false, { missedBy: [answerName('Blue')] }],
  ['another wrong answer', true, { missedBy: [answerName('Red')] }],
])('to reject %s ends the chain: %s', (_what, isLast, asked, settings = {}, trigger = {}) => {
  const [check] = openValidations([team('a', [{ ...entry('gate', 1, asked), data: { answer: 'blue' } }])]);
  if (!check) throw new Error('The answer waits for a verdict.');
  const game = {
    actions: [action('action', ['gate', 0, null], 'askphoto', settings)],
    events: [sampleTrigger('gate', 'latlng', trigger)],
  };
  expect([endsChain(check, game), endsChain({ ...check, review: true }, game)]).toEqual([isLast, false]);
});

test('an answer shows when it was sent', () => {
  expect(sentAt(new Date(2027, 6, 3, 9, 5).getTime() / 1000)).toBe('9:05 | 03-07');
});
