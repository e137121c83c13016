import { expect, test } from 'vitest';
import { globals } from '#core/globals.ts';
import { type Chain, TestGame } from './test-game.ts';

/** A bomb of a minute, with a trigger for each thing that can be done to it. */
const bombGame = (eventMultiUse = false) =>
  new TestGame({
    bomb: {
      kind: 'timer',
      settings: { eventTimerTimeout: 1, eventVisible: true, eventMultiUse },
      actions: [['changeproperty', { operator: 'sum', value: 1 }, 'points']],
    },
    light: { settings: { eventMultiUse: true }, actions: [['starttimer', {}, 'bomb']] },
    pause: { settings: { eventMultiUse: true }, actions: [['pausetimer', {}, 'bomb']] },
    stop: { settings: { eventMultiUse: true }, actions: [['stoptimer', {}, 'bomb']] },
  });

const { TIMER_NOT_RUNNING, TIMER_PAUSED, TIMER_REMOVED } = globals;

test.each<[string, (string | number)[], status: string | undefined, points: number, lastCode: number]>([
  ['fires at its end', ['light', 60], 'ENDED', 1, 0],
  ['not before', ['light', 59], 'RUNNING', 0, 0],
  ['goes on when it is started again', ['light', 30, 'light', 30], 'ENDED', 1, 0],
  ['doesn’t start again once its chain is done', ['light', 60, 'light', 60], 'ENDED', 1, 0],
  ['keeps the time left while it is paused', ['light', 50, 'pause', 600, 'light', 9], 'RUNNING', 0, 0],
  ['and goes on from there', ['light', 50, 'pause', 600, 'light', 10], 'ENDED', 1, 0],
  ['never fires once it was stopped', ['light', 50, 'stop', 600], 'STOPPED', 0, 0],
  ['can be stopped while it is paused', ['light', 'pause', 'stop', 600], 'STOPPED', 0, 0],
  ['starts anew after a stop', ['light', 50, 'stop', 'light', 59], 'RUNNING', 0, 0],
  ['can’t be paused before it runs', ['pause'], undefined, 0, TIMER_NOT_RUNNING],
  ['can’t be paused twice', ['light', 'pause', 'pause'], 'PAUSED', 0, TIMER_PAUSED],
  ['can’t be stopped twice', ['light', 'stop', 'stop'], 'STOPPED', 0, TIMER_REMOVED],
])('a timer %s', (_name, moves, status, points, lastCode) => {
  const game = bombGame();
  for (const move of moves) typeof move === 'number' ? game.wait(move) : game.fire(move);
  expect([game.entry('bomb')?.timer?.status, game.value('points')]).toEqual([status, points]);
  expect(game.is('log step').findLast(({ item }) => item.eventId !== 'bomb')?.item.validateStepResult.code).toBe(
    lastCode,
  );
});

test('a timer for many uses runs as often as it is started', () => {
  const game = bombGame(true);
  for (let times = 0; times < 3; times++) {
    game.fire('light');
    game.wait(60);
  }
  expect(game.value('points')).toBe(3);
});

test('countdowns ring in the order of their ends, each for its own, though their jobs come in any', () => {
  const timer = (timeout: number, ...actions: NonNullable<Chain['actions']>): Chain => ({
    kind: 'timer',
    settings: { eventTimerTimeout: timeout, eventTimerUnits: 'seconds' },
    actions,
  });
  const game = new TestGame({
    defused: timer(2, ['sendchatmessage', { message: { en: 'Phew' }, appliesTo: 'group' }], ['stoptimer', {}, 'bomb']),
    bomb: timer(3, ['changeproperty', { operator: 'sum', value: 1 }, 'points']),
    go: {
      kind: 'manual',
      actions: [
        ['starttimer', {}, 'bomb'],
        ['starttimer', {}, 'defused'],
      ],
    },
  });
  const forAll = { firing: 'one', countdowns: 0 };
  for (const team of ['a', 'b']) game.play({ what: 'trigger fires', eventId: 'go', forAll }, team);
  game.now += 10_000;
  for (const team of ['a', 'b']) {
    for (const eventId of ['bomb', 'defused']) game.play({ what: 'timer ends', eventId, forAll }, team);
  }
  expect([game.value('points', 'a'), game.value('points', 'b'), game.is('send message').length]).toEqual([0, 0, 1]);
});

test('a job that comes late finds a paused timer and leaves it', () => {
  const game = bombGame();
  game.fire('light');
  game.fire('pause');
  game.now += 60_000;
  game.play({ what: 'timer ends', eventId: 'bomb' });
  expect([game.entry('bomb')?.timer?.status, game.value('points')]).toEqual(['PAUSED', 0]);
});
