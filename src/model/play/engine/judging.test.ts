import { describe, expect, test } from 'vitest';
import { globals } from '#core/globals.ts';
import type { ActionKind, ActionSettings } from '../../content/actions.ts';
import { type AnswerData, askingOf, type UserAction } from '../progress.ts';
import { TestGame } from './test-game.ts';

const { WRONG_ANSWER, WRONG_ANSWER_RETRY_TIMEOUT, WAIT_FOR_RETRY_TIMEOUT, NO_MORE_ACTIONS } = globals;
const { APPROVAL_REQUIRED, WRONG_ANSWER_REJECTED, INPUT_REQUIRED, QUESTION_EXPIRED } = globals;
const colour: ActionSettings = { question: { en: 'Colour?' }, answer: { en: 'red' } };

type Move = [answer: string, code: number, standing: string];

test.each<[string, ActionSettings, (Move | { wait: number })[]]>([
  [
    'the only try',
    {},
    [
      ['blue', WRONG_ANSWER, 'ask0 retry-blocked'],
      ['red', WRONG_ANSWER, 'ask0 retry-blocked'],
    ],
  ],
  [
    'one retry at once',
    { retryAllowed: true, retryLimit: 1, retryTimeout: 'none' },
    [
      ['blue', WRONG_ANSWER, 'ask0 retry'],
      ['green', WRONG_ANSWER, 'ask0 retry-blocked'],
    ],
  ],
  [
    'the same wrong answer from several phones, early and late',
    { retryAllowed: true, retryLimit: 2 },
    [
      ['blue', WRONG_ANSWER, 'ask0 retry'],
      ['Blue ', WRONG_ANSWER, 'ask0 retry'],
      ['green', WRONG_ANSWER, 'ask0 retry'],
      ['blue', WRONG_ANSWER, 'ask0 retry'],
      ['yellow', WRONG_ANSWER, 'ask0 retry-blocked'],
    ],
  ],
  [
    'retries after a wait',
    { retryAllowed: true, retryTimeout: 30 },
    [
      ['blue', WRONG_ANSWER_RETRY_TIMEOUT, 'ask0 retry'],
      { wait: 29 },
      ['red', WAIT_FOR_RETRY_TIMEOUT, 'ask0 retry'],
      { wait: 1 },
      ['red', NO_MORE_ACTIONS, 'done'],
    ],
  ],
  [
    'a survey, whose question had a code before',
    { isSurvey: true, codeInput: true },
    [['blue', NO_MORE_ACTIONS, 'done']],
  ],
  ['an answer to check', { manualCheck: true }, [['red', APPROVAL_REQUIRED, 'ask0 pending']]],
  [
    'a check of what isn’t right by itself',
    { manualCheck: true, manualCheckMode: 'autoReview' },
    [['red', NO_MORE_ACTIONS, 'done']],
  ],
])('%s', (_name, settings, moves) => {
  const game = new TestGame({ ask: { actions: [['askopenquestion', { ...colour, ...settings }]] } });
  game.fire('ask');
  expect(game.entry('ask')?.userAction?.codeInput).toBeFalsy();
  for (const move of moves) {
    if ('wait' in move) {
      game.wait(move.wait);
      continue;
    }
    const [answer, code, standing] = move;
    const lines = game.is('log step').length;
    expect(game.answer('ask', answer)).toMatchObject({ code });
    expect(game.standing('ask')).toBe(standing);
    // A team that was refused for its time asks its game leader why.
    if (code === WAIT_FOR_RETRY_TIMEOUT) expect(game.is('log step')).toHaveLength(lines + 1);
  }
});

test.each<[NonNullable<ActionSettings['errorMessageSetting']>, string[], number]>([
  ['default', ['Colour?', '“blue” isn’t the right answer', '“green” isn’t the right answer'], 0],
  ['custom', ['Colour?', 'No!', 'No!'], 0],
  ['hidden', ['Colour?'], 0],
  ['blank', ['Colour?', '“blue” isn’t the right answer', 'points now: -1'], -1],
])('a wrong answer with the setting %j', (errorMessageSetting, told, points) => {
  const error = { errorMessageSetting, errorMessage: { en: 'No!' }, errorEventId: 'error' };
  const game = new TestGame({
    ask: { actions: [['askopenquestion', { ...colour, ...error, retryAllowed: true, retryLimit: 1 }]] },
    error: { kind: 'blank', actions: [['changeproperty', { operator: 'dif', value: 1 }, 'points']] },
  });
  game.fire('ask');
  game.answer('ask', 'blue');
  game.answer('ask', 'green');
  expect([game.told(), game.value('points')]).toEqual([told, points]);
});

test.each<[string, ActionSettings, fired: number]>([
  ['each wrong answer, but not the same again, where tries have no end', {}, 2],
  ['the end of the time alone where that has one', { timeoutLimit: 60 }, 1],
])('a hidden trigger follows %s', (_name, settings, fired) => {
  const error = { errorMessageSetting: 'blank', errorEventId: 'error', retryAllowed: true, ...settings } as const;
  const game = new TestGame({
    ask: { actions: [['askopenquestion', { ...colour, ...error }]] },
    error: {
      kind: 'blank',
      settings: { eventMultiUse: true },
      actions: [['changeproperty', { operator: 'sum', value: 1 }, 'points']],
    },
  });
  game.fire('ask');
  game.openAssignment('ask', 1000);
  for (const answer of ['blue', 'blue', 'green']) game.answer('ask', answer);
  game.wait(70);
  expect(game.value('points')).toBe(fired);
});

describe('an answer changes nothing', () => {
  const options = [{ targetEventId: 'left', key: { en: 'Left' } }];
  test.each<[string, ActionKind, ActionSettings, AnswerData, number]>([
    ['to another question', 'askopenquestion', colour, { actionId: 'ask7', answer: 'red' }, QUESTION_EXPIRED],
    ['of another kind', 'askopenquestion', colour, { confirm: true }, INPUT_REQUIRED],
    ['with a letter that is none', 'askmcquestion', {}, { answer: 'E' }, INPUT_REQUIRED],
    ['with a strange option', 'choicepicker', { options }, { answer: 'Left', targetEventId: 'ask' }, INPUT_REQUIRED],
    ['with a file of another group', 'askphoto', {}, { photoId: 'strange' }, INPUT_REQUIRED],
    ['with an unknown file', 'askphoto', {}, { photoId: 'missing' }, INPUT_REQUIRED],
    ['with the own team', 'takeproperty', { value: 5 }, { teamId: 'a' }, INPUT_REQUIRED],
    ['with a team that isn’t there', 'takeproperty', { value: 5 }, { teamId: 'c' }, INPUT_REQUIRED],
  ])('%s', (_name, kind, settings, data, code) => {
    const game = new TestGame({ ask: { actions: [[kind, settings, 'points']] }, left: { kind: 'blank' } });
    game.upload('strange', 'other');
    game.fire('ask');
    const before = game.team();
    expect(game.answer('ask', data)).toMatchObject({ success: false, code });
    expect(game.team()).toBe(before);
  });
});

describe('a game leader', () => {
  const award = {
    manualCheckMode: 'propertyAward',
    propertyAwardProperty: 'points',
    propertyAwardRange: { min: 0, max: 10, step: 5 },
  } as const;
  const photo = { photoId: 'photo' };
  const bonus = { propertyAwardProperty: 'points', propertyAwardValue: 10 };

  test.each<[string, ActionSettings, Parameters<TestGame['judge']>[1], number, string, number]>([
    ['approves', {}, { ...photo, approved: true }, NO_MORE_ACTIONS, 'done', 0],
    ['approves with points', award, { ...photo, ...bonus, approved: true }, NO_MORE_ACTIONS, 'done', 10],
    [
      'approves with more points than it may give by now',
      { ...award, propertyAwardRange: { min: 0, max: 5, step: 5 } },
      { ...photo, ...bonus, propertyAwardValue: 8, approved: true },
      NO_MORE_ACTIONS,
      'done',
      5,
    ],
    [
      'approves with points for another property',
      award,
      { ...photo, propertyAwardProperty: 'shared', propertyAwardValue: 10, approved: true },
      NO_MORE_ACTIONS,
      'done',
      0,
    ],
    ['rejects', award, { ...photo, ...bonus, approved: false }, WRONG_ANSWER_REJECTED, 'shot0 declined', 0],
    [
      'rejects, with tries left',
      { retryAllowed: true },
      { ...photo, approved: false },
      WRONG_ANSWER_REJECTED,
      'shot0 retry',
      0,
    ],
  ])('%s', (_name, settings, verdict, code, standing, points) => {
    const game = new TestGame({ shot: { actions: [['askphoto', { manualCheck: true, ...settings }]] } });
    game.upload('photo');
    game.fire('shot');
    game.answer('shot', photo);
    const given = { groupId: 'group', teamId: 'a', actionId: 'shot0', answer: 'photo' };
    expect(game.is('keep answer')).toEqual([{ do: 'keep answer', answer: given }]);
    expect(game.judge('shot', verdict)).toMatchObject({ code });
    expect([game.standing('shot'), game.value('points')]).toEqual([standing, points]);
    expect(game.is('judge answer')).toMatchObject([{ answer: { ...given, correct: verdict.approved } }]);
  });

  test.each([0, 60_000])('asks a question anew that is closed for one team, after %s ms, but not for all', length => {
    const game = new TestGame({ gate: { kind: 'manual', actions: [['askopenquestion', colour]] } });
    game.fire('gate');
    game.answer('gate', 'blue');
    const timing = { length, visible: true };
    game.play({ what: 'trigger fires', eventId: 'gate', timing: { ...timing, length: 0 } });
    expect(game.standing('gate')).toBe('gate0 retry-blocked');
    game.play({ what: 'trigger fires', eventId: 'gate', timing, helps: true });
    game.wait(length / 1000);
    expect(game.standing('gate')).toBe('gate0 new');
    game.answer('gate', 'red');
    expect(game.standing('gate')).toBe('done');
  });

  test('judges the try that was seen, not the same answer that comes after it', () => {
    const game = new TestGame({
      gate: { actions: [['askopenquestion', { ...colour, manualCheck: true, retryAllowed: true, retryLimit: 1 }]] },
    });
    game.fire('gate');
    const verdict = { answer: 'blue', approved: false, ...askingOf(game.entry('gate')?.userAction as UserAction) };
    game.answer('gate', 'blue');
    game.judge('gate', verdict);
    game.answer('gate', 'blue');
    expect([game.judge('gate', verdict), game.standing('gate')]).toEqual([undefined, 'gate0 pending']);
    // A page of an earlier version doesn't tell which try it was.
    game.judge('gate', { answer: 'blue', approved: true });
    expect(game.standing('gate')).toBe('done');
  });

  test('judges the placed copy whose answer the verdict carries, once', () => {
    const settings = { ...colour, manualCheck: true };
    const game = new TestGame({ flag: { actions: [['askopenquestion', settings]] } });
    for (const [place, answer] of [
      ['one', 'blue'],
      ['two', 'green'],
    ] as const) {
      game.fire(`flag---${place}`);
      game.answer(`flag---${place}`, answer);
    }
    expect(game.judge('flag', { answer: 'green', approved: true })).toBeDefined();
    expect(game.judge('flag', { answer: 'green', approved: false })).toBeUndefined();
    expect([game.standing('flag---one'), game.standing('flag---two')]).toEqual(['flag0 pending', 'done']);
  });
});

test('a quiz: every answer moves on, right ones count, wrong ones fire, and checks go on beside it', () => {
  const sum = (value: number) => ({ operator: 'sum' as const, value });
  // The shared score has left the quiz since.
  const earns = (value: number) => ({ quizModePropertiesWithValues: { points: sum(value), shared: sum(7) } });
  const game = new TestGame({
    quiz: {
      settings: { eventQuizMode: true, eventQuizModeProperties: ['points'] },
      actions: [
        ['askopenquestion', { ...colour, ...earns(1), errorMessageSetting: 'blank', errorEventId: 'error' }],
        ['askmcquestion', { answerCorrect: { en: 'B' }, ...earns(10) }],
        ['askphoto', { manualCheck: true, reviewStep: true, ...earns(100) }],
        ['askphoto', earns(1000)],
      ],
    },
    error: { kind: 'blank', actions: [['changeproperty', { operator: 'sum', value: 1 }, 'shared']] },
  });
  game.upload('photo');
  game.fire('quiz');
  game.answer('quiz', 'blue');
  expect(game.value('shared')).toBe(1);
  game.answer('quiz', 'B');
  game.answer('quiz', { photoId: 'photo' });
  expect(game.standing('quiz')).toBe('quiz3 new');
  expect(game.value('points')).toBe(10);
  game.answer('quiz', { photoId: 'photo' });
  expect([game.standing('quiz'), game.value('points')]).toEqual(['done', 1010]);

  const key = 'quiz_xxxxxxxx';
  expect(game.team().reviewSteps).toMatchObject([{ eventId: key, isReview: true, userAction: { status: 'pending' } }]);
  game.judge(key, { photoId: 'photo', approved: true }, true);
  expect([game.team().reviewSteps, game.value('points'), game.value('shared')]).toEqual([[], 1110, 1]);
});
