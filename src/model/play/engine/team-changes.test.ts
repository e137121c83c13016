import { expect, test } from 'vitest';
import type { ActionKind, ActionSettings } from '../../content/actions.ts';
import type { TriggerSettings } from '../../content/triggers.ts';
import type { Group } from '../../places/groups.ts';
import { withPlacedTriggers } from '../placed-triggers.ts';
import type { Team } from '../teams.ts';
import { TestGame } from './test-game.ts';

const stateOf = ({ events }: Pick<Team, 'events'>, id = 'cave') => {
  const { eventActive, eventVisible, eventActiveTimeout } =
    events.find(({ _id }) => _id === id)?.genericProperties ?? {};
  return [eventActive, eventVisible, eventActiveTimeout?.duration];
};

const pending = { timestamp: new Date(Date.UTC(2028, 0)), duration: 99 };

test.each<[ActionKind, ActionSettings, before: TriggerSettings, after: unknown[]]>([
  ['changelatlngvisible', { value: true }, {}, [undefined, true, undefined]],
  ['changelatlngactive', { value: true }, { eventActiveTimeout: pending }, [true, undefined, undefined]],
  ['changelatlngactive', { value: true, timeout: 60 }, {}, [true, undefined, 60]],
  [
    'changelatlngactive',
    { value: true, timeout: 60 },
    { eventActive: true, eventActiveTimeout: pending },
    [true, undefined, 99],
  ],
  ['changelatlngactivevisible', { value: false }, { eventActiveTimeout: pending }, [false, false, undefined]],
  [
    'changelatlngactivevisible',
    { value: true },
    { eventActive: false, eventActiveTimeout: pending },
    [true, true, undefined],
  ],
  ['changelatlngvisible', { value: true }, { eventActiveTimeout: pending }, [undefined, true, 99]],
  [
    'changeallvisibleinactive',
    { changeAllVisibleInactiveValueTo: 'active' },
    { eventVisible: true, eventActiveTimeout: pending },
    [true, true, undefined],
  ],
  [
    'changeallvisibleinactive',
    { changeAllVisibleInactiveValueTo: 'active' },
    { eventVisible: true, eventActive: false, eventActiveTimeout: pending },
    [true, true, undefined],
  ],
  [
    'changeallvisibleinactive',
    { changeAllVisibleInactiveValueTo: 'invisible' },
    { eventVisible: true, eventActive: false, eventActiveTimeout: pending },
    [false, true, 99],
  ],
  ['changeallvisibleinactive', { changeAllVisibleInactiveValueTo: 'active' }, {}, [undefined, undefined, undefined]],
  [
    'changeallvisibleinactive',
    { changeAllVisibleInactiveValueTo: 'invisible' },
    { eventVisible: true },
    [undefined, false, undefined],
  ],
])('%s with %j on %j', (kind, settings, before, after) => {
  const game = new TestGame({
    key: { kind: 'qrcode', actions: [[kind, settings, 'cave']] },
    cave: { settings: before },
  });
  game.fire('key');
  expect(stateOf(game.team('a'))).toEqual(after);
  expect(stateOf(game.team('b'))).toEqual(stateOf(game.group.game));
});

test('neighbours that make the same change are one step, which settles pending time-outs', () => {
  const open = (target: string): [ActionKind, ActionSettings, string] => [
    'changelatlngactive',
    { value: true },
    target,
  ];
  const game = new TestGame({
    key: { actions: [open('cave'), open('mill'), ['changelatlngactive', { value: false }, 'key'], ['stopgame']] },
    cave: { settings: { eventActive: true, eventActiveTimeout: pending } },
    mill: {},
  });
  game.fire('key');
  expect([stateOf(game.team(), 'cave'), game.entry('key')?.step]).toEqual([[false, false, undefined], 4]);
  expect(game.is('log step').map(({ item }) => item.validateStepResult.message)).toEqual([
    'Several triggers – switched on: true',
    'key – active: false',
    'The game has ended for this team',
  ]);
});

test.each<[ActionKind, ActionSettings, (at: Team | Group['game']) => unknown, unknown]>([
  ['changelatlngvisible', { value: true }, at => stateOf(at), [undefined, true, undefined]],
  ['changelatlngactive', { value: false, timeout: 5 }, at => stateOf(at), [false, undefined, 5]],
  ['changelatlngactivevisible', { value: true }, at => stateOf(at), [true, true, undefined]],
  [
    'changelatlngcompass',
    { value: true, title: { en: 'Cave' } },
    ({ events }) => events.find(({ _id }) => _id === 'cave')?.genericProperties,
    { compassActive: true, compassTitle: { en: 'Cave' } },
  ],
])('%s for the group reaches every team and those that come later', (kind, settings, read, expected) => {
  const game = new TestGame({ key: { actions: [[kind, { ...settings, appliesTo: 'group' }, 'cave']] }, cave: {} });
  game.fire('key');
  expect([game.team('a'), game.team('b'), game.group.game].map(read)).toEqual([expected, expected, expected]);
});

test('a trigger that players placed is for each team as it was placed, until something changes it there or for all', () => {
  const see = (value: boolean, appliesTo?: 'group'): [ActionKind, ActionSettings, string] => [
    'changelatlngvisible',
    { value, appliesTo },
    'flag',
  ];
  const game = new TestGame({
    planted: {
      kind: 'blank',
      actions: [see(true), ['changelatlngcompass', { value: true, openDirect: true }, 'flag']],
    },
    flag: { settings: { eventVisible: true }, actions: [see(false)] },
    own: { kind: 'qrcode', actions: [see(false)] },
    dusk: { kind: 'qrcode', actions: [['changeallvisibleinactive', { changeAllVisibleInactiveValueTo: 'invisible' }]] },
    fog: { kind: 'qrcode', actions: [see(false, 'group')] },
    sun: { kind: 'qrcode', actions: [see(true, 'group')] },
    end: { kind: 'qrcode', actions: [['stopgame']] },
  });
  const placed = game.group.game.events
    .filter(({ _id }) => _id === 'flag')
    .flatMap(flag => ['one', 'two'].map(placementId => ({ ...flag, placementId, latlng: { lat: 52, lng: 5 } })));
  game.group = { ...game.group, events: placed };
  const seen = (team: string) =>
    withPlacedTriggers(game.team(team), game.group.events ?? []).flatMap(({ placementId, genericProperties }) =>
      placementId && genericProperties.eventVisible ? placementId : [],
    );
  const after = (key: string) => {
    game.fire(key);
    return [seen('a'), seen('b')];
  };
  const both = ['one', 'two'];
  expect(after('own')).toEqual([both, both]);
  expect(after('flag---one')).toEqual([['two'], both]);
  expect(after('dusk')).toEqual([[], both]);
  expect(after('fog')).toEqual([[], []]);
  expect(after('planted---one')).toEqual([['one'], []]);
  expect(game.is('alert').at(-1)?.content.linkId).toBe('flag---one');
  expect(after('sun')).toEqual([both, both]);
  expect(after('end')).toEqual([[], both]);
});

test.each<[ActionSettings['endGameMode'], active: boolean, visible: boolean]>([
  [undefined, false, false],
  ['default', false, false],
  ['inactive', false, true],
  ['invisible', true, false],
  ['nochange', true, true],
])('the game ends with the mode %j', (endGameMode, active, visible) => {
  const game = new TestGame({
    end: {
      kind: 'qrcode',
      actions: [
        ['placeuserlatlng', {}, 'cave'],
        ['stopgame', { endGameMode }],
      ],
    },
    cave: { settings: { eventActiveTimeout: pending } },
  });
  game.fire('end');
  expect(game.team().placeableEvents?.length ?? 0).toBe(active ? 1 : 0);
  expect(stateOf(game.team())).toEqual([active, visible, undefined]);
  expect(stateOf(game.team(), 'end')).toEqual([undefined, undefined, undefined]);
});

test('the game ends for all: timers stop, assignments go, scores are mailed, and who comes later finds it closed', () => {
  const settings = { appliesTo: 'group', endGameMode: 'inactive', stopTimers: true, clearInbox: true } as const;
  const game = new TestGame({
    end: { kind: 'qrcode', actions: [['stopgame', { ...settings, setManualTriggerAllowed: true }]] },
    bomb: { kind: 'timer', actions: [['stopgame']] },
    ask: { actions: [['askopenquestion', {}]] },
  });
  game.mailsScores();
  for (const team of ['a', 'b']) {
    game.fire('ask', team);
    game.fire('bomb', team, { length: 60_000, visible: true });
  }
  game.fire('end', 'a');
  expect(game.jobs.size).toBe(0);
  for (const team of ['a', 'b']) {
    expect(game.entry('bomb', team)?.timer?.status).toBe('STOPPED');
    expect(game.entry('ask', team)?.userAction).toBeNull();
    expect(game.team(team).events.find(({ _id }) => _id === 'ask')?.genericProperties).toEqual({
      eventActive: false,
      eventVisible: true,
      eventManualTriggerAllowed: true,
      eventAnnotationVisible: true,
    });
  }
  expect(stateOf(game.group.game, 'ask')).toEqual([false, false, undefined]);
  expect(game.is('mail scores')).toMatchObject([{ teamId: 'a', address: 'a@team.example' }, { teamId: 'b' }]);
});

test('each trigger that ends the game mails a team once, however often it is fired', () => {
  const finish = (appliesTo?: 'group') => ({
    settings: { eventMultiUse: true },
    actions: [['stopgame', { appliesTo, endGameMode: 'nochange' }]] as [ActionKind, ActionSettings][],
  });
  const game = new TestGame({ chapter: finish(), finish: finish('group') });
  game.mailsScores();
  for (const eventId of ['chapter', 'chapter', 'finish', 'finish']) game.fire(eventId, 'a');
  game.fire('finish', 'b');
  expect(game.is('mail scores').map(({ teamId }) => teamId)).toEqual(['a', 'a', 'b']);
});

test('what comes with the end of the game and leads no further stays; all else goes, and opens nothing', () => {
  const message = { openDirect: true, readConfirm: true, message: { en: 'Read' } };
  const game = new TestGame({
    solve: {
      kind: 'qrcode',
      actions: [
        ...['riddle', 'letter', 'outro'].map((blank): [ActionKind, ActionSettings, string] => ['fireblank', {}, blank]),
        ['stopgame', { clearInbox: true }],
      ],
    },
    riddle: { kind: 'blank', actions: [['askopenquestion', { openDirect: true }]] },
    letter: { kind: 'blank', actions: [['sendmessage', message], ['starttimer']] },
    outro: { kind: 'blank', actions: [['sendmessage', message]] },
    old: { actions: [['sendmessage', message]] },
  });
  game.fire('old');
  game.effects.length = 0;
  expect(game.fire('solve')).toMatchObject({ openDirect: true });
  const open = ['riddle', 'letter', 'outro', 'old'].filter(id => game.entry(id)?.userAction);
  expect([open, game.is('alert').map(({ content }) => content.linkId)]).toEqual([['outro'], ['outro']]);
});

test('a trigger fired for all teams tells all of them once, and comes to each though the first one ends the game', () => {
  const say: [ActionKind, ActionSettings] = ['sendchatmessage', { appliesTo: 'group' }];
  const game = new TestGame({
    lunch: { kind: 'manual', settings: { eventMultiUse: true }, actions: [say, ['starttimer', {}, 'bell']] },
    bell: {
      kind: 'timer',
      settings: { eventTimerTimeout: 1, eventTimerUnits: 'seconds', eventMultiUse: true },
      actions: [['changeproperty', { operator: 'sum', value: 1 }, 'shared'], say],
    },
    end: {
      kind: 'manual',
      actions: [
        ['stopgame', { appliesTo: 'group', stopTimers: true, clearInbox: true }],
        ['sendmessage', { readConfirm: true }],
      ],
    },
    last: {
      kind: 'manual',
      actions: [['sendmessage', { readConfirm: true }], say, ['stopgame', { appliesTo: 'group', clearInbox: true }]],
    },
  });
  game.mailsScores();
  const fireForAll = (eventId: string, firing: string) => {
    const fired = { what: 'trigger fires', eventId, forAll: { firing, countdowns: 0 } } as const;
    game.play({ ...fired, timing: { length: 50, visible: false } }, 'b');
    game.play(fired, 'a');
    game.wait(5);
  };
  fireForAll('lunch', 'noon');
  expect([game.is('send message').length, game.value('shared')]).toEqual([2, 2]);
  fireForAll('lunch', 'one');
  expect([game.is('send message').length, game.value('shared')]).toEqual([4, 4]);
  fireForAll('end', 'six');
  expect(game.is('mail scores').map(({ teamId }) => teamId)).toEqual(['a', 'b']);
  expect([game.standing('end', 'a'), game.standing('end', 'b')]).toEqual(['end1 new', 'end1 new']);
  // What follows a message that each team reads at its own time belongs to the same firing.
  fireForAll('last', 'seven');
  for (const team of ['a', 'b']) {
    game.answer('last', { confirm: true }, team);
    game.wait(3600);
  }
  expect([game.standing('last', 'b'), game.is('send message').length]).toEqual(['done', 5]);
  expect(
    game
      .is('mail scores')
      .map(({ teamId, firing }) => [teamId, firing])
      .slice(2),
  ).toEqual([
    ['a', 'seven'],
    ['b', 'seven'],
  ]);
});
