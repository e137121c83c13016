import { describe, expect, test } from 'vitest';
import { globals } from '#core/globals.ts';
import type { AssignmentStatus, StepEntry, UserAction } from '#model/play/progress.ts';
import { languageOfAssignment } from '#ui/assignment-language.ts';
import { staysOpen } from './answering.ts';
import { contentOf, summaryOf } from './assignment-content.ts';
import { coverText, isCovered, isOpen, statusLabel } from './assignment-status.ts';
import { findStep, openAssignments } from './open-assignments.ts';
import { secondsLeft } from './time-limit.ts';

const asked = (more: Partial<UserAction> = {}): UserAction => ({
  _id: 'ask',
  actionType: 'askopenquestion',
  status: 'new',
  timestamp: 10,
  ...more,
});
const step = (eventId: string, more: Partial<StepEntry> = {}): StepEntry => ({
  eventId,
  step: 0,
  actionId: 'ask',
  userAction: asked(),
  ...more,
});

test('an address finds its own step among copies, reviews and messages to read again', () => {
  const team = {
    eventSteps: [step('door', { placementId: 'b' }), step('door', { placementId: 'a' }), step('door')],
    stickySteps: [step('door')],
    reviewSteps: [step('door_x7')],
  };
  expect(findStep(team, 'door', false)).toBe(team.eventSteps[2]);
  expect(findStep(team, 'door---a', false)).toBe(team.eventSteps[1]);
  expect(findStep(team, 'door---c', false)).toBeUndefined();
  expect(findStep(team, 'door', true)).toBe(team.stickySteps[0]);
  expect(findStep(team, 'door_x7', false)).toBe(team.reviewSteps[0]);
});

test('the list has the newest first, whatever they are, and nothing that is over', () => {
  const at = (eventId: string, timestamp: number, status: AssignmentStatus = 'new') =>
    step(eventId, { userAction: asked({ timestamp, status }) });
  const team = {
    eventSteps: [at('a', 10), at('b', 20), at('gone', 50, 'expired'), step('done', { userAction: null })],
    stickySteps: [at('c', 30, 'sticky')],
    reviewSteps: [at('d', 20, 'pending')],
  };
  expect(openAssignments(team).map(({ eventId }) => eventId)).toEqual(['c', 'd', 'b', 'a']);
});

const now = 1_000_000_000;
const inSeconds = (seconds: number) => now / 1000 + seconds;

test.each<[what: Partial<UserAction>, label: string, opens: boolean, overSupportDevice: string | false]>([
  [{ status: 'new' }, 'New', true, false],
  [{ status: 'retry' }, 'Try again', true, false],
  [{ status: 'retry', retryTimeoutUntil: inSeconds(0) }, 'Try again', true, false],
  [{ status: 'retry', retryTimeoutUntil: inSeconds(90) }, 'Try again in 01:30', false, 'Try again in 01:30'],
  [{ status: 'sticky' }, 'Read again', true, false],
  [{ status: 'pending' }, 'Being checked', false, 'Your answer is being checked'],
  [{ status: 'pending', actionType: 'askphoto' }, 'Being checked', false, 'Your photo is being checked'],
  [{ status: 'declined' }, 'Not accepted', false, 'Not accepted'],
  [{ status: 'declined', actionType: 'askvideo' }, 'Not accepted', false, 'This video wasn’t accepted'],
  [{ status: 'retry-blocked' }, '', false, ''],
  [{ status: 'expired' }, '', false, 'Time’s up'],
])('%o reads "%s" in the list', (what, label, opens, cover) => {
  const action = asked(what);
  expect([statusLabel(action, now), isOpen(action, now)]).toEqual([label, opens]);
  expect(isCovered(action, false, now) && coverText(action, now)).toBe(cover);
  // The main device may always try, until the time is up.
  expect(isCovered(action, true, now)).toBe(what.status === 'expired');
});

test.each([
  [0, undefined],
  [0.9, undefined],
  [1, 59],
  [20, 40],
  [60, 0],
  [61, undefined],
])('%s seconds into a limit of a minute, %s are left', (passed, left) => {
  expect(secondsLeft(60, inSeconds(0), now + passed * 1000)).toBe(left);
});

test.each([
  ['a wrong answer', { code: globals.WRONG_ANSWER }, true],
  ['the last wrong answer', { code: globals.WRONG_ANSWER, break: true }, false],
  ['an answer that opens the next assignment', { code: globals.INPUT_REQUIRED, openDirect: true }, true],
  ['a right answer', { code: globals.NO_MORE_ACTIONS }, false],
  ['a trigger without actions', {}, false],
])('after %s the screen stays: %s %s', (_what, outcome, stays) => {
  expect(staysOpen(outcome)).toBe(stays);
});

describe('what an assignment shows', () => {
  const url = (name: string) => ({ url: `/${name}.png` });

  test('a question has its own texts, and pictures in this language alone', () => {
    const action = asked({
      question: { en: 'Who?', de: 'Wer?' },
      message: { en: 'Read this' },
      images: [url('all'), { de: url('german') }, { en: url('english') }] as UserAction['images'],
    });
    expect(contentOf(action, 0, 'en')).toMatchObject({
      title: 'Open question',
      text: 'Who?',
      images: ['/all.png', '/english.png'],
    });
    expect(contentOf(action, 0, 'fr')).toMatchObject({ text: undefined, images: ['/all.png'] });
  });

  test('a film takes the place of pictures, and one that can’t be embedded leaves it empty', () => {
    const film = { videoType: 'embed', videoProvider: 'vimeo', videoId: '1' } as const;
    const content = contentOf(asked({ image: url('a'), video: film }), 0, 'en');
    expect(content).toMatchObject({ images: [], video: film, hasPicture: true });
    expect(contentOf(asked({ image: url('a'), video: { de: film } }), 0, 'en')).toMatchObject({ images: [] });
  });

  test('a message with pages shows one of them, and the first in the list', () => {
    const pages = [
      { title: { en: 'One' }, message: { en: 'First' }, image: url('one') },
      { message: { en: 'Second' } },
    ];
    const action = asked({ actionType: 'sendassignmentmessage', title: { en: 'Story' }, image: url('all'), pages });
    expect(contentOf(action, 0, 'en')).toMatchObject({ title: 'One', text: 'First', images: ['/one.png'] });
    expect(contentOf(action, 1, 'en')).toMatchObject({ title: 'Message', text: 'Second', images: [] });
    expect(summaryOf(action, 'en')).toEqual({ title: 'One', text: 'First' });
  });
});

test.each<[what: string, more: Partial<UserAction>, language: string]>([
  ['a question in their language', { question: { de: 'Wer?', nl: 'Wie?' } }, 'nl'],
  ['a question that nobody has translated', { question: { de: 'Wer?' }, title: { nl: 'Vraag' } }, 'de'],
  [
    'a choice without its answers',
    {
      actionType: 'askmcquestion',
      question: { de: 'Wer?', nl: 'Wie?' },
      answerA: { de: 'Ich' },
      answerB: { de: 'Du' },
    },
    'de',
  ],
  [
    'a message with a picture of their own',
    { actionType: 'sendmessage', message: { de: 'Da' }, image: { nl: { url: '/nl' } } },
    'nl',
  ],
  [
    'pages',
    { actionType: 'sendassignmentmessage', pages: [{ message: { de: 'Eins' } }, { title: { de: 'Zwei' } }] },
    'de',
  ],
  ['nothing at all', {}, 'nl'],
])('players read %s in a language in which it is written', (_, more, language) => {
  expect(languageOfAssignment(asked(more), 'nl')).toBe(language);
});
