import { expect, test } from 'vitest';
import type { ActionKind, ActionSettings } from '../../content/actions.ts';
import { TestGame } from './test-game.ts';

const answer: ActionSettings = { answer: { en: 'red' } };
const limited: ActionSettings = { ...answer, timeoutLimit: 60 };
const add = (value: number): ActionSettings => ({ operator: 'sum', value });
const worth = { quizModePropertiesWithValues: { points: add(100) } } as ActionSettings;

function gameWith(kind: ActionKind, settings: ActionSettings, eventQuizMode = false): TestGame {
  const game = new TestGame({
    ask: {
      settings: { eventQuizMode },
      actions: [
        [kind, settings],
        ['changeproperty', add(1), 'points'],
      ],
    },
    late: { kind: 'blank', actions: [['changeproperty', add(10), 'points']] },
  });
  game.fire('ask');
  return game;
}

const openedAt = 1000;
const open = (game: TestGame, toldSeconds = openedAt) => game.openAssignment('ask', toldSeconds);

test.each<[string, ActionKind, ActionSettings, boolean, standing: string, points: number]>([
  ['a question stays expired', 'askopenquestion', limited, false, 'ask0 expired', 0],
  ['a quiz goes on', 'askopenquestion', { ...limited, ...worth }, true, 'done', 1],
  [
    'a survey of a quiz brings its points',
    'askmcquestion',
    { ...limited, ...worth, isSurvey: true },
    true,
    'done',
    101,
  ],
  // The changes for a quiz stay stored when the trigger's author makes it no quiz any more.
  ['a message goes on', 'sendmessage', { ...worth, readConfirm: true, timeoutLimit: 60 }, false, 'done', 1],
  ['the trigger for errors fires', 'askopenquestion', { ...limited, errorEventId: 'late' }, false, 'ask0 expired', 10],
  [
    'the default option fires',
    'choicepicker',
    { timeoutLimit: 60, defaultOption: { targetEventId: 'late' } },
    true,
    'done',
    11,
  ],
  ['there is no limit', 'askopenquestion', { ...answer, timeoutLimit: 'unlimited' }, false, 'ask0 new', 0],
])('when the time is up, %s', (_name, kind, settings, quizMode, standing, points) => {
  const game = gameWith(kind, settings, quizMode);
  open(game);
  game.wait(59);
  expect(game.standing('ask')).toBe('ask0 new');
  game.wait(5);
  expect([game.standing('ask'), game.value('points')]).toEqual([standing, points]);
});

test.each([false, true])(
  'the log tells of an answer that came too late, whether or not the chain went on: %s',
  quizMode => {
    const game = gameWith('askopenquestion', limited, quizMode);
    open(game);
    game.wait(65);
    game.answer('ask', { actionId: 'ask0', answer: 'red' });
    expect(game.is('log step').at(-1)?.item.validateStepResult.message).toBe('This answer came too late');
  },
);

const red = (seconds: number) => ({ actionId: 'ask0', answer: 'red', givenAt: (openedAt + seconds) * 1000 });

test.each<[string, ActionSettings, boolean, givenAfter: number, comesAfter: number, standing: string, points: number]>([
  ['counts minutes later', limited, false, 60, 400, 'done', 1],
  ['counts while a quiz still waits', { ...limited, ...worth }, true, 20, 62, 'done', 101],
  ['calls the trigger for errors off', { ...limited, errorEventId: 'late' }, false, 20, 62, 'done', 1],
  ['is too late once that has fired', { ...limited, errorEventId: 'late' }, false, 20, 64, 'ask0 expired', 10],
  ['is too late once a quiz has gone on', { ...limited, ...worth }, true, 20, 64, 'done', 1],
  ['is too late after an hour', limited, false, 20, 3600, 'ask0 expired', 0],
  ['doesn’t count before the question was opened', limited, false, -1, 70, 'ask0 expired', 0],
  ['doesn’t count when it was given after the limit', limited, false, 61, 70, 'ask0 expired', 0],
  [
    'ends the time again when it is wrong',
    { ...limited, retryAllowed: true, answer: { en: 'blue' } },
    false,
    20,
    70,
    'ask0 expired',
    0,
  ],
])('an answer given in time %s', (_name, settings, quizMode, givenAfter, comesAfter, standing, points) => {
  const game = gameWith('askopenquestion', settings, quizMode);
  open(game);
  game.wait(comesAfter);
  game.answer('ask', red(givenAfter));
  game.wait(10);
  expect([game.standing('ask'), game.value('points')]).toEqual([standing, points]);
});

test('an answer given in time counts when its phone comes back after a time without a server', () => {
  const game = gameWith('askopenquestion', { ...limited, ...worth }, true);
  open(game);
  game.now += 90_000;
  game.play({ what: 'time is up', eventId: 'ask', actionId: 'ask0', timeoutStart: openedAt, isLate: true });
  game.jobs.delete('questionTimer-a-ask0');
  game.wait(15);
  game.answer('ask', red(20));
  expect([game.standing('ask'), game.value('points')]).toEqual(['done', 101]);
});

test('a limit starts once, goes on through a direct retry and starts anew after a wait', () => {
  const game = gameWith('askopenquestion', { ...limited, retryAllowed: true });
  open(game);
  open(game, 1030);
  game.answer('ask', 'blue');
  expect(game.entry('ask')?.userAction).toMatchObject({ status: 'retry', timeoutStart: openedAt });

  const patient = gameWith('askopenquestion', { ...limited, retryAllowed: true, retryTimeout: 30 });
  open(patient);
  patient.answer('ask', 'blue');
  patient.wait(60);
  expect(patient.standing('ask')).toBe('ask0 retry');
});

test('a phone that tells late what it has opened starts no limit for what stands there by then', () => {
  const game = gameWith('askopenquestion', { ...limited, retryAllowed: true, retryTimeout: 30 });
  const asked = () => game.entry('ask')?.userAction;
  const first = { askedAt: asked()?.timestamp, try: 1 };
  game.answer('ask', 'blue');
  for (const opened of [first, { ...first, askedAt: 1, try: 2 }]) game.openAssignment('ask', openedAt, opened);
  expect(asked()).toMatchObject({ status: 'retry', try: 2 });
  expect(asked()?.timeoutStart).toBeUndefined();
  game.openAssignment('ask', openedAt, { ...first, try: 2 });
  expect(asked()?.timeoutStart).toBe(openedAt);
});

test('an answer that a game leader looks at doesn’t expire', () => {
  const game = gameWith('askopenquestion', { ...limited, manualCheck: true });
  open(game);
  game.answer('ask', 'red');
  game.wait(60);
  expect(game.standing('ask')).toBe('ask0 pending');
});

test('a team that has moved on is not moved further', () => {
  const game = gameWith('askopenquestion', limited, true);
  open(game);
  game.wait(60);
  game.play({ what: 'chain moves on', eventId: 'ask', actionId: 'ask0', timeoutStart: openedAt });
  game.wait(5);
  expect([game.entry('ask')?.step, game.value('points')]).toEqual([2, 1]);
});
