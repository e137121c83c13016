import { expect, test } from 'vitest';
import type { StepEntry, UserAction } from '#model/play/steps.ts';
import { sentAt, triesAllowed } from './check-rules.ts';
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
    team('b', [entry('same', 20), entry('early', 10)]),
  ]);
  expect(queue.map(({ teamName, eventId, review }) => [teamName, eventId, review])).toEqual([
    ['B', 'early', undefined],
    ['A', 'same_x', true],
    ['B', 'same', undefined],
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
  expect(approvalData({ data, userAction }, approved, 5)).toEqual(sent);
});

test.each([
  [{ retryLimit: 2 }, 1],
  [{ retryAllowed: true, retryLimit: 2 }, 3],
  [{ retryAllowed: true, retryLimit: 'unlimited' }, 'unlimited'],
  [{ retryAllowed: true }, 'unlimited'],
] as const)('%j allows %s tries', (settings, tries) => {
  expect(triesAllowed(settings)).toBe(tries);
});

test('an answer shows when it was sent', () => {
  expect(sentAt(new Date(2027, 6, 3, 9, 5).getTime() / 1000)).toBe('9:05 | 03-07');
});
