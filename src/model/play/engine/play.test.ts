/*
 * Plays whole chains of actions in a simulated game and checks where they stop, what they pay and
 * what they hand on. Each test describes its triggers as a record by id, moves the game with
 * `fire`, `play`, `answer`, `judge` and `wait`, and then reads the standing, the points or the
 * effects. Actions are named after their trigger and place, so `door1 new` means that the second
 * action of `door` waits for the team. Time passes through `wait` alone, in seconds, so the order
 * of waits and firings is part of what is tested. The tests outside the large group look at
 * effects, sticky messages and the live log.
 */
import { describe, expect, test } from 'vitest';
import { globals } from '#core/globals.ts';
import type { ActionSettings } from '../../content/actions.ts';
import { linked } from '../../content/linked-order.ts';
import type { TriggerSettings } from '../../content/triggers.ts';
import { type Chain, TestGame } from './test-game.ts';

/**
 * An action that adds to the team's points, as kind, settings and target. The tests read the sum
 * to count how often a chain ran, and a negative value takes points away.
 */
const points = (value: number): ['changeproperty', ActionSettings, string] => [
  'changeproperty',
  { operator: 'sum', value },
  'points',
];
const question: ActionSettings = { question: { en: 'Colour?' }, answer: { en: 'red' } };
/**
 * Settings given here win over those of the standard question, as they are spread last.
 */
const ask = (settings: ActionSettings = {}): ['askopenquestion', ActionSettings] => [
  'askopenquestion',
  { ...question, ...settings },
];

describe('a chain', () => {
  test('runs until it needs the team, goes on with its answer, and is done once', () => {
    const game = new TestGame({ door: { actions: [points(10), ask(), points(5)] } });
    expect(game.fire('door')).toMatchObject({ code: globals.INPUT_REQUIRED });
    expect(game.standing('door')).toBe('door1 new');
    // The chain waits at its second action, so firing again must not start it over: the points
    // stay at 10.
    expect(game.fire('door')).toMatchObject({ code: globals.ALREADY_IN_INBOX });
    expect(game.value('points')).toBe(10);

    // The answer `Red` fits `red`, so capitals do not matter. The same call also runs the last
    // action, which brings 10 to 15 and leaves the step at 3, the number of actions.
    expect(game.answer('door', 'Red')).toMatchObject({ success: true, code: globals.NO_MORE_ACTIONS });
    expect(game.entry('door')).toEqual({ eventId: 'door', step: 3, actionId: null, userAction: null, data: null });
    expect(game.fire('door')).toMatchObject({ code: globals.NO_MORE_ACTIONS });
    expect(game.value('points')).toBe(15);
    expect(game.told()).toEqual(['points now: 10', 'Colour?', 'That’s right!', 'points now: 15']);
  });

  const open = (game: TestGame) => game.openAssignment('door', 1000);
  // `before` runs while the first question still exists, `after` once it is gone. The team's entry
  // then still names `door0`, and each of the four ways to go on has to cope with that.
  test.each<[string, before: (game: TestGame) => unknown, after: (game: TestGame) => unknown]>([
    ['the trigger fires', open, game => game.fire('door')],
    ['the team answers it', open, game => game.answer('door', { actionId: 'door0', answer: 'red' })],
    ['its time is up', open, game => game.wait(60)],
    [
      'a game leader judges it',
      game => game.answer('door', 'blue'),
      game => game.judge('door', { answer: 'blue', approved: false }),
    ],
  ])('leads to the next question when its author takes one out, as soon as %s', (_name, before, after) => {
    // One chain serves all four rows: the manual check gives the leader something to judge, and
    // the limit of 60 seconds is what `wait(60)` uses up.
    const game = new TestGame({ door: { actions: [ask({ manualCheck: true, timeoutLimit: 60 }), ask()] } });
    game.fire('door');
    before(game);
    const { game: copy } = game.group;
    // The group is replaced by a changed copy. The remaining actions go through `linked` again, so
    // that the chain joins up without `door0`.
    game.group = {
      ...game.group,
      game: { ...copy, actions: linked(copy.actions.filter(({ _id }) => _id !== 'door0')) },
    };
    after(game);
    expect(game.standing('door')).toBe('door1 new');
  });

  test('starts again for a trigger of many uses', () => {
    const game = new TestGame({ well: { settings: { eventMultiUse: true }, actions: [points(1)] } });
    for (let times = 0; times < 3; times++) game.fire('well');
    expect(game.value('points')).toBe(3);
    // Three runs share one entry: a new run takes the place of the old one instead of adding to
    // the list.
    expect(game.team().eventSteps).toHaveLength(1);
  });

  test('counts once at each visit of the team, however many phones it has and whatever they look at', () => {
    const game = new TestGame({ well: { settings: { eventMultiUse: true }, actions: [points(1)] } });
    // `stays` marks a phone that reports from a place it has not left. The result is the sum after
    // the report, so an unchanged number means that the report did not count.
    const come = (phone: string, stays = false) => {
      game.play({ what: 'trigger fires', eventId: 'well', visit: { phone, stays } });
      return game.value('points');
    };
    // Two phones arrive and one stays, yet this is a single visit and pays once.
    expect([come('first'), come('second'), come('first', true)]).toEqual([1, 1, 1]);
    game.wait(30);
    expect([come('first'), come('second')]).toEqual([2, 2]);
    game.wait(90);
    // However long it lasts, staying is no new visit, so the sum is still 2 after 90 more seconds.
    // The same phone arriving anew makes it 3.
    expect([come('second', true), come('second')]).toEqual([2, 3]);
    // Players who fire the trigger by hand mean it each time.
    game.fire('well');
    expect(game.value('points')).toBe(4);
  });

  // Opens or closes `mine` for the whole group, not just for the team whose chain runs.
  const state = (value: boolean): NonNullable<Chain['actions']>[number] => [
    'changelatlngactivevisible',
    { value, appliesTo: 'group' },
    'mine',
  ];
  // `rest` follows the point in the chain of `mine`, and `opener` becomes the trigger `later`. A
  // place that reopens after a while pays those who waited there once more. One that its own chain
  // closes and opens in the same go does not, or waiting there would pay without end.
  test.each<[string, counts: boolean, rest: NonNullable<Chain['actions']>, opener?: Chain]>([
    [
      'its time-out ends',
      true,
      [
        ['changelatlngactive', { value: false }, 'mine'],
        ['changelatlngactive', { value: true, timeout: 30 }, 'mine'],
      ],
    ],
    [
      'a timer opens it',
      true,
      [state(false), ['starttimer', {}, 'later']],
      { kind: 'timer', settings: { eventTimerTimeout: 20, eventTimerUnits: 'seconds' }, actions: [state(true)] },
    ],
    [
      'it is to open sooner',
      true,
      [state(false), ['changelatlngactive', { value: true, timeout: 600 }, 'mine'], ['starttimer', {}, 'later']],
      { kind: 'timer', settings: { eventTimerTimeout: 20, eventTimerUnits: 'seconds' }, actions: [state(true)] },
    ],
    ['its own chain opens it', false, [state(false), state(true)]],
    [
      'its own chain has it opened',
      false,
      [state(false), ['fireblank', {}, 'later']],
      { kind: 'blank', actions: [state(true)] },
    ],
  ])('of a place counts again for those who waited there until %s: %s', (_how, counts, rest, later = {}) => {
    const game = new TestGame({
      mine: { settings: { eventMultiUse: true, eventActive: true }, actions: [points(1), ...rest] },
      later,
    });
    const come = (phone: string) => {
      game.play({ what: 'trigger fires', eventId: 'mine', visit: { phone, stays: true } });
      return game.value('points');
    };
    expect([come('first'), come('second')]).toEqual([1, 1]);
    // 31 seconds are past the time-out of 30 and the timer of 20, but far from the 600 in the
    // third row. There it must be the timer that has opened the place.
    game.wait(31);
    // The phones report in reverse order, and the first report brings the second point for the
    // team. The other adds nothing, hence 2 and 2 rather than 2 and 3.
    expect([come('second'), come('first')]).toEqual(counts ? [2, 2] : [1, 1]);
  });

  test('waits at a check that fails, and fires its trigger for errors once at each visit, and at each press', () => {
    const errorMessageSetting = 'blank';
    // The check wants more than 1 point and the team starts with 0. The visit fires `hint` once,
    // which makes 1 and is still too few; the press by hand fires it again, and with 2 the check
    // passes.
    const game = new TestGame({
      gate: {
        actions: [
          ['checkproperty', { operator: 'greaterThan', value: 1, errorMessageSetting, errorEventId: 'hint' }, 'points'],
          ['stopgame'],
        ],
      },
      hint: { kind: 'blank', settings: { eventMultiUse: true }, actions: [points(1)] },
    });
    const come = (phone: string, stays = false) => {
      const result = game.play({ what: 'trigger fires', eventId: 'gate', visit: { phone, stays } });
      return [result?.code, game.value('points')];
    };
    const fails = globals.VALIDATION_FAILED;
    expect([come('first'), come('second'), come('first', true)]).toEqual([1, 1, 1].map(points => [fails, points]));
    expect(game.fire('gate')).toMatchObject({ code: fails, display: false });
    // The button has brought the missing points: nobody has to leave the place and come back.
    expect([come('first', true), game.standing('gate')]).toEqual([[globals.NO_MORE_ACTIONS, 2], 'done']);
  });

  describe('of many uses whose last message nobody has read', () => {
    // A message that waits until the team confirms it. Whether it is the last action decides below
    // if a new firing may pass over it.
    const read: NonNullable<Chain['actions']>[number] = ['sendassignmentmessage', { message: { en: 'Bravo' } }];
    const reward = (...actions: NonNullable<Chain['actions']>): Record<string, Chain> => ({
      reward: { kind: 'blank', settings: { eventMultiUse: true }, actions: [points(10), ...actions] },
      riddle: { settings: { eventMultiUse: true }, actions: [['fireblank', {}, 'reward']] },
    });
    // Counts the log lines of firings that had no effect because the chain was still waiting or
    // running.
    const inVain = (game: TestGame) =>
      game.is('log step').filter(({ item }) => item.validateStepResult.message?.startsWith('Fired again')).length;

    // The number of points tells how many of the three firings ran: 30 for all, 10 for the first
    // alone. An unread message gives way just where it ends the chain, since otherwise the
    // question or the 100 points behind it would be lost. In the last row each run also fires
    // itself once in vain, which makes three lines.
    test.each<[string, NonNullable<Chain['actions']>, points: number, standing: string, inVain: number]>([
      ['begins anew', [read], 30, 'reward1 new', 0],
      ['waits for an answer', [ask()], 10, 'reward1 new', 2],
      ['waits where another step follows', [read, points(100)], 10, 'reward1 new', 2],
      ['waits where it fires itself', [['fireblank', {}, 'reward'], read], 30, 'reward2 new', 3],
    ])('%s when an action fires it', (_name, actions, value, standing, lines) => {
      const game = new TestGame(reward(...actions));
      for (let times = 0; times < 3; times++) game.fire('riddle');
      expect([game.value('points'), game.standing('reward'), inVain(game)]).toEqual([value, standing, lines]);
    });

    test('stays to be read when the team confirms the one before late', () => {
      const game = new TestGame(reward(read));
      game.fire('riddle');
      const askedAt = game.entry('reward')?.userAction?.timestamp;
      // The clock moves on so that the second message has a time of its own. That time is how a
      // late confirmation of the first is told apart from one of the second.
      game.wait(1);
      game.fire('riddle');
      game.answer('reward', { confirm: true, askedAt });
      expect(game.standing('reward')).toBe('reward1 new');
      game.answer('reward', { confirm: true, askedAt: game.entry('reward')?.userAction?.timestamp });
      expect(game.standing('reward')).toBe('done');
    });

    test('shows it to players who fire it themselves', () => {
      const game = new TestGame(reward(read));
      const press = () => game.play({ what: 'trigger fires', eventId: 'reward', byHand: 'elsewhere' });
      // A press by hand leads to the waiting message instead of a new run, so the points stay at
      // 10 and no line about a vain firing is logged.
      expect([press()?.code, press()?.code]).toEqual([globals.INPUT_REQUIRED, globals.ALREADY_IN_INBOX]);
      expect([game.value('points'), inVain(game)]).toEqual([10, 0]);
    });

    test('goes on where it is a countdown that starts itself again', () => {
      const settings = { eventMultiUse: true, eventTimerTimeout: 2, eventTimerUnits: 'seconds' } as const;
      const game = new TestGame({
        tax: { kind: 'timer', settings, actions: [['starttimer', {}, 'tax'], points(-1), read] },
      });
      game.fire('tax');
      // The chain runs at 0, 2, 4 and 6 seconds, which makes -4. Each run starts the next
      // countdown before it stops at its message, and that unread message must not hold up the
      // next run.
      game.wait(7);
      expect(game.value('points')).toBe(-4);
    });
  });

  describe('that is fired from within itself fires once more when it is over:', () => {
    // Takes a point and leads back to `door` while the chain of `door` is still busy. That firing
    // has to be kept until the chain is over; dropped, it would leave the team without its
    // question.
    const back: Chain = {
      kind: 'blank',
      settings: { eventMultiUse: true },
      actions: [points(-1), ['fireblank', {}, 'door']],
    };
    const toBack = { errorMessageSetting: 'blank', errorEventId: 'back' } as const;
    // With 0 points the check fails, as 0 is not below 0. `back` makes it -1, so the second run
    // passes and stops at the question, `door1`. The firing alone does all this, so that row has
    // nothing to do afterwards.
    const enough: ActionSettings = { operator: 'smallerThan', value: 0 };
    const photo = { photoId: 'photo' };
    test.each<[string, NonNullable<Chain['actions']>, (game: TestGame) => unknown, standing: string]>([
      ['a wrong answer', [ask(toBack)], game => game.answer('door', 'blue'), 'door0 new'],
      [
        'a rejected photo',
        [['askphoto', { ...toBack, manualCheck: true }]],
        game => [game.answer('door', photo), game.judge('door', { ...photo, approved: false })],
        'door0 new',
      ],
      ['a check that fails', [['checkproperty', { ...enough, ...toBack }, 'points'], ask()], () => {}, 'door1 new'],
      [
        'an option that leads back',
        [['choicepicker', { options: [{ targetEventId: 'back', key: { en: 'Back' } }] }]],
        game => game.answer('door', { answer: 'Back', targetEventId: 'back' }),
        'door0 new',
      ],
    ])('%s', (_name, actions, happens, standing) => {
      const game = new TestGame({ door: { kind: 'blank', settings: { eventMultiUse: true }, actions }, back });
      game.upload('photo');
      game.fire('door');
      happens(game);
      // The -1 shows that `back` ran exactly once: the chain came round again, but did not go on
      // circling.
      expect([game.standing('door'), game.value('points')]).toEqual([standing, -1]);
    });
  });

  test('ends though blank triggers fire each other', () => {
    const settings = { eventMultiUse: true };
    const game = new TestGame({
      ping: { kind: 'blank', settings, actions: [points(1), ['fireblank', {}, 'pong']] },
      pong: { kind: 'blank', settings, actions: [points(10), ['fireblank', {}, 'ping']] },
    });
    game.fire('ping');
    // 1 from `ping` and 10 from `pong`: each ran once although both allow many uses, and the
    // firing that would close the circle leads to a single note.
    expect(game.value('points')).toBe(11);
    expect(game.is('note')).toHaveLength(1);
  });

  test('ends though triggers fire each other in branches, and the game goes on', () => {
    const names = Array.from({ length: 12 }, (_, i) => `t${i}`);
    const others = (name: string) => names.filter(other => other !== name);
    // Each of the 12 triggers pays a point and then fires the 11 others, so the ways through them
    // multiply with each step. What ends this is a limit on the steps, 1000 as the log below
    // shows.
    const chains = names.map(name => {
      const actions = [
        points(1),
        ...others(name).map(other => ['fireblank', {}, other] as ['fireblank', object, string]),
      ];
      return [name, { kind: 'blank', settings: { eventMultiUse: true }, actions }] as const;
    });
    const game = new TestGame({ ...Object.fromEntries(chains), door: { actions: [points(1000)] } });
    game.fire('t0');
    // The log has one more line for each trigger that was fired in vain.
    expect(game.is('log step')).toHaveLength(1000 + names.length);
    expect(game.is('note').at(-1)?.message).toContain('more than a game can need');
    game.fire('door');
    // The door pays exactly 1000, so a larger sum proves two things: the game still takes firings,
    // and the points from before the stop were kept.
    expect(game.value('points')).toBeGreaterThan(1000);
  });

  test('counts an answer once that two phones send, though the same is asked again at once', () => {
    const buy = { answer: 'Sword', targetEventId: 'sword' };
    const settings = { eventMultiUse: true };
    const game = new TestGame({
      shop: { settings, actions: [['choicepicker', { options: [{ targetEventId: 'sword', key: { en: 'Sword' } }] }]] },
      sword: { kind: 'blank', settings, actions: [points(-10), ['fireblank', {}, 'shop']] },
    });
    game.fire('shop');
    // Both phones answer the question as it was asked at this moment. The time is read before the
    // first answer, because buying the sword asks the same question anew at a later time.
    const asked = { ...buy, actionId: 'shop0', askedAt: game.entry('shop')?.userAction?.timestamp };
    game.wait(5);
    game.answer('shop', asked);
    game.fire('shop');
    // The second answer carries the old time and is refused, though an equal question is open.
    // Without that the team would pay 20 instead of 10.
    expect(game.answer('shop', asked)).toMatchObject({ code: globals.QUESTION_EXPIRED, openDirect: true });
    expect([game.standing('shop'), game.value('points')]).toEqual(['shop0 new', -10]);
  });

  test('fires a trigger for a team that the players picked', () => {
    const fire = { appliesTo: 'other', openDirect: true, message: { en: 'Whom?' } } as const;
    const game = new TestGame({
      trap: { actions: [['fireblank', fire, 'caught']] },
      caught: { kind: 'blank', actions: [points(-5), ask({ openDirect: true })] },
    });
    expect(game.fire('trap')).toMatchObject({ openDirect: true });
    // The question that follows belongs to team `b`, so the result for `a` must not tell its phone
    // to open anything. The alerts below go to each team for its own trigger.
    expect(game.answer('trap', { teamId: 'b' })?.openDirect).toBeUndefined();
    expect([game.value('points', 'a'), game.value('points', 'b')]).toEqual([0, -5]);
    expect(game.is('alert').filter(({ content }) => content.openDirect)).toMatchObject([
      { to: 'a', content: { link: 'open-inbox', linkId: 'trap' } },
      { to: 'b', content: { link: 'open-inbox', linkId: 'caught' } },
    ]);
  });

  test('opens what it asked first last, and so over the rest', () => {
    const read: NonNullable<Chain['actions']>[number] = ['sendassignmentmessage', { openDirect: true }];
    const game = new TestGame({
      road: {
        actions: [['fireblank', {}, 'wolf'], ['changelatlngcompass', { value: true, openDirect: true }, 'road'], read],
      },
      wolf: { kind: 'blank', actions: [read] },
    });
    game.fire('road');
    // This is not simply the reverse of the chain. The message of `wolf`, asked first, moves to
    // the end, while the compass still comes before the message of `road`.
    expect(game.is('alert').map(({ content: { link, linkId } }) => [link, linkId])).toEqual([
      ['open-compass', 'road'],
      ['open-inbox', 'road'],
      ['open-inbox', 'wolf'],
    ]);
  });

  test('goes on without another team only where there is none to pick', () => {
    const pass = (...teams: string[]) => {
      const game = new TestGame(
        { trap: { actions: [['takeproperty', { operator: 'sum', value: 5 }, 'points'], points(1)] } },
        { teams },
      );
      game.fire('trap');
      game.answer('trap', { confirm: true });
      return [game.standing('trap'), game.value('points')];
    };
    // Alone, the team passes with a bare confirmation and gets the 1 point of the next action, but
    // none of the 5 it would have taken. With a second team about, confirming without a pick
    // leaves the question open.
    expect([pass('a'), pass('a', 'b')]).toEqual([
      ['done', 1],
      ['trap0 new', 0],
    ]);
  });

  const shut = { eventActive: false };
  // `eventActive` is the state that the place gets when its time comes. Until then the opposite
  // holds, so `waits(true)` describes a place that is still closed.
  const waits = (eventActive: boolean) => ({
    eventActive,
    eventActiveTimeout: { timestamp: new Date(Date.UTC(2027, 4, 1, 12, 1)), duration: 60 },
  });
  // The change is due after 60 seconds, with some leeway on both sides: a visit at 59 finds the
  // place open already, and one at 63 still counts after it closed. At 50 and 70 the leeway is
  // used up.
  test.each<[string, settings: TriggerSettings, seconds: number, isOpen: boolean]>([
    ['has no state of its own', {}, 0, true],
    ['is closed', shut, 0, false],
    ['is to open later', waits(true), 50, false],
    ['opens in a moment', waits(true), 59, true],
    ['is to close later', waits(false), 50, true],
    ['has closed a moment ago', waits(false), 63, true],
    ['has closed', waits(false), 70, false],
  ])(
    'counts for players who come or press its button only while it is open: where it %s',
    (_name, settings, seconds, isOpen) => {
      // The first two firings need an open place. A press elsewhere and a firing without any
      // origin count even where it is closed.
      const firings = [{ visit: { phone: 'one' } }, { byHand: 'in the list' }, { byHand: 'elsewhere' }, {}] as const;
      const counts = firings.map(firing => {
        // A new game for each firing, since a chest that has paid once would tell nothing about
        // the next.
        const game = new TestGame({ chest: { settings, actions: [points(1)] } });
        game.wait(seconds);
        game.play({ what: 'trigger fires', eventId: 'chest', ...firing });
        return game.value('points') === 1;
      });
      expect(counts).toEqual([isOpen, isOpen, true, true]);
    },
  );

  // 59.1 seconds lies just before the opening and 61 just after it. In the first case the team
  // closes a place whose opening is still to come, and that must not open it again for the next
  // team.
  test.each([59.1, 61])(
    'goes on for a team that comes back to a place that others have closed, and pays the first of them alone, after %i s',
    seconds => {
      const close = { value: false, appliesTo: 'group' } as const;
      const game = new TestGame({
        chest: {
          settings: waits(true),
          actions: [['changelatlngactivevisible', close, 'chest'], points(1), ask(), points(10)],
        },
      });
      const come = (teamId: string) =>
        game.play({ what: 'trigger fires', eventId: 'chest', visit: { phone: teamId } }, teamId)?.code;
      game.wait(seconds);
      // Team `a` closes the chest for all and then waits at its question. Team `b` finds it
      // closed, while `a` is still led to its open question when it returns.
      expect([come('a'), come('b'), come('a')]).toEqual([
        globals.INPUT_REQUIRED,
        globals.NO_MORE_ACTIONS,
        globals.ALREADY_IN_INBOX,
      ]);
      game.answer('chest', 'red');
      // 1 point before the question and 10 after it. The closing stands ahead of both, so no other
      // team gets in while `a` thinks about its answer.
      expect([game.value('points', 'a'), game.value('points', 'b')]).toEqual([11, 0]);
    },
  );

  test('pays the first team alone also where it needs a key, and others have been there without one', () => {
    const close = { value: false, appliesTo: 'group' } as const;
    const game = new TestGame({
      chest: {
        settings: { eventActive: true },
        actions: [
          ['checkproperty', { operator: 'greaterThan', value: 0 }, 'points'],
          ['changelatlngactivevisible', close, 'chest'],
          points(100),
        ],
      },
      key: { kind: 'qrcode', actions: [points(1)] },
    });
    const come = (team: string) => game.play({ what: 'trigger fires', eventId: 'chest', visit: { phone: team } }, team);
    // Both teams fail at the check with 0 points and then get 1 from the key. Their chains have
    // begun, but that must not count as a right to go on once the place is closed.
    for (const team of ['a', 'b']) {
      come(team);
      game.fire('key', team);
    }
    game.wait(600);
    for (const team of ['a', 'b']) come(team);
    // `a` passes the check, closes the chest and has 1 + 100. `b` now has the key as well, but
    // comes too late and keeps its 1.
    expect([game.value('points', 'a'), game.value('points', 'b')]).toEqual([101, 1]);
  });

  test.each<[string, TriggerSettings, points: number]>([
    ['its time', waits(false), 1],
    ['somebody else', shut, 0],
  ])('counts for who came without a line before %s closed the place', (_what, settings, value) => {
    const game = new TestGame({ chest: { settings, actions: [points(1)] } });
    // In milliseconds, unlike `wait`: the team came at 50 seconds, ten before the closing, and its
    // phone reports it at 300. Where the place closes at a set time, the visit can be compared
    // with it. A place that is simply shut holds no such time, so there the visit does not count.
    const cameAt = game.now + 50_000;
    game.wait(300);
    game.play({ what: 'trigger fires', eventId: 'chest', visit: { phone: 'one', cameAt } });
    expect(game.value('points')).toBe(value);
  });

  test('opens its question again for a phone that comes back from outside', () => {
    const game = new TestGame({ oak: { actions: [ask({ openDirect: true })] } });
    const opens = (phone: string, stays = false) =>
      game.play({ what: 'trigger fires', eventId: 'oak', visit: { phone, stays } })?.openDirect ?? false;
    // The first arrival opens the question, and staying does not repeat it. The second phone joins
    // a visit that has already begun, so nothing opens; when it arrives once more, it has been
    // away and gets the question again.
    expect([opens('one'), opens('one', true), opens('two'), opens('two')]).toEqual([true, false, false, true]);
  });

  test('of a placed copy is its own', () => {
    const game = new TestGame({ flag: { actions: [ask(), points(1)] } });
    game.fire('flag---one');
    game.fire('flag---two');
    game.answer('flag---two', 'red');
    // Both ids lead to the same actions, but the part after the dashes gives each copy its own
    // entry. The answer to one leaves the other waiting at `flag0`.
    expect([game.standing('flag---one'), game.standing('flag---two')]).toEqual(['flag0 new', 'done']);
  });
});

test('a message for every team, a webhook and a place to set reach the shell as they are to be carried out', () => {
  const game = new TestGame({
    end: {
      actions: [
        ['askphoto', { image: { url: 'https://pictures.example/own' } }],
        [
          'callwebhook',
          { callWebhookUrl: 'https://partner.example/played?by=us', sendTeamName: true, sendMediaUrl: true },
        ],
        ['sendchatmessage', { message: { en: 'Well done' }, appliesTo: 'group' }],
        ['placeuserlatlng', {}, 'flag'],
        ['placeuserlatlng', {}, 'end'],
      ],
    },
    flag: {},
  });
  // The upload comes first, as the answer refers to the photo by its id.
  game.upload('photo');
  game.fire('end');
  game.answer('end', { photoId: 'photo' });
  // The address already has a query, so the new parameters are joined with `&`, and the photo's
  // address is encoded. It is the photo of the team that is sent, not the picture that came with
  // the task.
  expect(game.is('call webhook')).toMatchObject([
    {
      do: 'call webhook',
      url: 'https://partner.example/played?by=us&teamName=A&mediaUrl=https%3A%2F%2Ffiles.example%2Fphoto',
    },
  ]);
  expect(game.is('send message')).toMatchObject([{ to: 'every team' }]);
  // The list keeps the order of the actions, and a trigger may put itself on the map. The ids are
  // ten characters long, as `placeUserLatLng` asks for.
  expect(game.team().placeableEvents).toMatchObject([
    { _id: 'flag', placementId: 'xxxxxxxxxx' },
    { _id: 'end', placementId: 'xxxxxxxxxx' },
  ]);
});

test.each<[string, (game: TestGame) => unknown]>([
  ['it is read', game => game.answer('board', { confirm: true })],
  [
    'its time is up',
    game => {
      game.openAssignment('board', 1000);
      game.wait(70);
    },
  ],
])('a sticky message stays at hand once %s, in place of the older one', (_when, end) => {
  const settings = { readConfirm: true, sticky: true, message: { en: 'Rules' }, timeoutLimit: 60 };
  const game = new TestGame({ board: { settings: { eventMultiUse: true }, actions: [['sendmessage', settings]] } });
  // The second round shows that a sticky message replaces the earlier one of its trigger: the list
  // below must have exactly one item.
  for (let times = 0; times < 2; times++) {
    game.fire('board');
    end(game);
  }
  expect(game.team().stickySteps).toMatchObject([{ eventId: 'board', userAction: { status: 'sticky' } }]);
  // A message at hand has no limit any more, so it cannot run out a second time.
  expect(game.team().stickySteps?.[0]?.userAction).not.toHaveProperty('timeoutLimit');
});

test('the live log tells each step as it was', () => {
  const game = new TestGame({ door: { actions: [points(10), ask()] } });
  game.fire('door');
  game.answer('door', 'red');
  expect(
    game.is('log step').map(({ item }) => [item.chainIndex, item.eventStep?.userAction?.status, item.data]),
  ).toEqual([
    [0, undefined, undefined],
    [1, 'new', undefined],
    [0, 'new', { answer: 'red' }],
  ]);
});
