import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { inPartition } from '#platform/server/partitions-and-locks.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import { isSame } from '#platform/shared/changes.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import type { Action, ActionKind, ActionSettings } from '../content/actions.ts';
import { action, gameType, property, sampleGame, trigger } from '../content/sample-game.ts';
import { gameOfGroup, gameOfType } from '../places/copy-model.ts';
import { today } from '../places/game-day.ts';
import type { Group } from '../places/groups.ts';
import type { Location } from '../places/locations.ts';
import { Games, GameTypeEventActions, GameTypeProperties, GameTypes, Groups, Teams, WorkerJobs } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import type { PushedGame } from './parts.ts';
import { changesByPush, type Holder, lacksOf, languagesAfter, outdated, standingOf } from './push.ts';
import { checkPushUpdatesAvailable, type PushUpdates, pushGameElements } from './push-operations.ts';
import { fieldNames } from './pushable-fields.ts';
import { type PushedFields, pushedKinds } from './worker-jobs.ts';

/** The fields of all kinds, as an author picks them. */
const fields = (chosenAtFirst: boolean) =>
  pushedKinds.map(type => {
    const attributes = fieldNames(type, chosenAtFirst);
    return { type, attributes, picked: attributes };
  });

describe('what a push changes in a copy of a game', () => {
  const before: PushedGame = { gameType: gameType(), ...sampleGame() };
  const place = { latlng: { lat: 52, lng: 5 }, hidden: true };
  const location: Location = {
    ...gameOfType(before.gameType, before),
    _id: 'quay',
    gameName: { en: 'Quay' },
    user: 'customer',
    created: 1,
    lastUpdated: 1,
  };
  // The customer put the door on the map and wrote what it says there.
  location.events = location.events.map(event => (event._id === 'door' ? { ...event, ...place } : event));
  const ownText = { message: { en: 'Welcome to the quay' } };
  location.actions = location.actions.map(one =>
    one._id === 'pay' ? { ...one, genericProperties: { ...one.genericProperties, ...ownText } } : one,
  );

  const later = <T extends { version: number }>(record: T, changes: Partial<T>): T => ({
    ...record,
    version: record.version + 1,
    ...changes,
  });
  const after: PushedGame = {
    gameType: later(before.gameType, { genericProperties: { gameTypeLanguages: ['en'], gameTypeNoGps: true } }),
    properties: [...before.properties, property('level', { genericProperties: { propertyDefault: 3 } })],
    triggers: before.triggers
      .filter(({ _id }) => _id !== 'wrong')
      .map(event =>
        event._id === 'door'
          ? later(event, { eventName: { en: 'Gate' }, contentUpdated: 9, genericProperties: { eventActive: false } })
          : event,
      ),
    actions: before.actions.map(one =>
      one._id === 'pay'
        ? later(one, { genericProperties: { operator: 'dif', value: 1, message: { en: 'Hello' } } })
        : one,
    ),
  };
  const push = (
    attributesCollection: readonly PushedFields[] = fields(true),
    game = location,
    holder: Holder = 'Location',
  ) => ({
    ...game,
    ...changesByPush(game, after, { attributesCollection }, holder),
  });
  const find = <T extends { _id: string }>(list: readonly T[], id: string) => list.find(({ _id }) => _id === id);

  test('the fields chosen at first leave what the Location has of its own', () => {
    const game = push();
    expect(game.genericProperties.gameTypeNoGps).toBe(true);
    expect(game.gameLanguages).toEqual(['en', 'nl']);
    expect(game.properties.map(({ _id }) => _id)).toEqual(['score', 'coins', 'level']);
    expect(game.events.map(({ _id }) => _id)).toEqual(['quiz', 'flag', 'planted', 'door']);
    expect(find(game.events, 'door')).toMatchObject({
      ...place,
      eventName: { en: 'door' },
      genericProperties: { eventActive: false },
    });
    expect(find(game.actions, 'pay')?.genericProperties).toEqual({ operator: 'dif', value: 1, ...ownText });
    const { gameName, user, created } = game;
    expect({ gameName, user, created }).toEqual({ gameName: { en: 'Quay' }, user: 'customer', created: 1 });
  });

  test('all fields bring its texts too, and then there is nothing left', () => {
    const game = push(fields(false));
    expect(find(game.events, 'door')).toMatchObject({ ...place, eventName: { en: 'Gate' } });
    expect(find(game.actions, 'pay')?.genericProperties.message).toEqual({ en: 'Hello' });
    expect(pushedKinds.flatMap(kind => outdated(game, after, kind))).toEqual([]);
    expect(changesByPush(game, after, { attributesCollection: fields(false) }, 'Location')).toEqual({});
  });

  test('a text that changed in the game type can still be pushed later; the Location’s own is no old one', () => {
    expect(outdated(location, after, 'actions')).toEqual(['pay']);
    expect(outdated(push(), after, 'actions')).toEqual([]);
    expect(outdated(push(), after, 'events')).toEqual(['door']);
    const savedAgain = later(before.gameType, { gameTypeLinks: [], contentUpdated: 9 });
    expect(outdated(location, { ...before, gameType: savedAgain }, 'general')).toEqual([]);
    const actions = before.actions.map(one =>
      one._id === 'pay'
        ? one
        : later(one, { contentUpdated: 9, genericProperties: { ...one.genericProperties, errorMessage: {} } }),
    );
    expect(outdated(location, { ...before, actions }, 'actions')).toEqual([]);
  });

  test('what is not chosen stays, and so does what no push may touch', () => {
    const names = ['_id', 'user', 'latlng', 'hidden', 'version', '__proto__'];
    expect(push(pushedKinds.map(type => ({ type, attributes: names }))).gameName).toEqual(location.gameName);
    const changes = changesByPush(
      location,
      after,
      {
        attributesCollection: [
          { type: 'events', attributes: ['eventName'] },
          { type: 'actions', attributes: [] },
        ],
      },
      'Location',
    );
    expect(Object.keys(changes)).toEqual(['events']);
    expect(find(changes.events ?? [], 'door')).toMatchObject({
      ...place,
      eventName: { en: 'Gate' },
      genericProperties: {},
    });
  });

  const old = { url: 'old.mp3' };
  const asked = { tts: 'Hello', lang: 'en' };
  const spoken = { ...asked, url: 'new.mp3' };
  test.each<[what: string, own: ActionSettings, original: ActionSettings, played: ActionSettings]>([
    ['its own while the new speech is on its way', { sound: old }, { sound: asked }, { sound: old }],
    ['the new speech', { sound: old }, { sound: spoken }, { sound: spoken }],
    ['what is on its way where it has none', {}, { sound: asked }, { sound: asked }],
    ['nothing where it was removed', { sound: old }, {}, {}],
    [
      'its own in one language',
      { sound: { en: old, nl: old } },
      { sound: { en: asked, nl: spoken } },
      { sound: { en: old, nl: spoken } },
    ],
    [
      'its own on a page that has moved',
      { pages: [{ page: 1, sound: old }, { page: 2 }] },
      { pages: [{ page: 2 }, { page: 1, title: { en: 'Hi' }, sound: asked }] },
      { pages: [{ page: 2 }, { page: 1, title: { en: 'Hi' }, sound: old }] },
    ],
  ])('of sounds a copy plays %s, and is behind as long as it differs', (_, own, original, played) => {
    const holding = (settings: ActionSettings) =>
      before.actions.map(one => (one._id === 'pay' ? { ...one, genericProperties: settings } : one));
    const game = { ...location, actions: holding(own) };
    const changed = holding(original).map(one => (one._id === 'pay' ? later(one, { contentUpdated: 9 }) : one));
    const source = { ...before, actions: changed };
    const next = { ...game, ...changesByPush(game, source, { attributesCollection: fields(false) }, 'Location') };
    expect(find(next.actions, 'pay')?.genericProperties).toEqual(played);
    expect(outdated(next, source, 'actions')).toEqual(isSame(played, original) ? [] : ['pay']);
  });

  // What the page proposes, also when its author ticks that texts go along: nothing is picked.
  const proposed = (withOwn = false) => fields(!withOwn).map(one => ({ ...one, picked: [] }));
  const [question, answer] = [{ en: 'Who built the tower?' }, { en: 'Smith' }];
  const ownQuestion = { question: { en: 'Who sits on the horse?' }, answer: { en: 'Frederick' } };
  const ways = [{ targetEventId: 'wrong', key: { en: 'Back' } }];
  const image = { url: 'quay.png' };

  test.each<
    [what: string, kind: ActionKind, before: ActionSettings, own: ActionSettings, now: ActionSettings, ActionSettings]
  >([
    [
      'takes over all settings of one',
      'askopenquestion',
      { question },
      {},
      { question, timeoutLimit: 60 },
      { question, timeoutLimit: 60 },
    ],
    [
      'keeps its own question when another setting has changed',
      ...(['askopenquestion', { question, answer }, ownQuestion, { question, answer, looseMatching: true }] as const),
      { ...ownQuestion, looseMatching: true },
    ],
    [
      'asks whole what was a survey',
      ...(['askopenquestion', { question, isSurvey: true }, { question: ownQuestion.question }] as const),
      ...([
        { question, answer, isSurvey: false },
        { question, answer, isSurvey: false },
      ] as const),
    ],
    [
      'shows the picture of what was hidden',
      ...(['changemapoverlay', { visible: false }, {}, { visible: true, image }, { visible: true, image }] as const),
    ],
    [
      'says what the game type says after failures, and asks its own question',
      ...(['askopenquestion', { question, answer, errorMessageSetting: 'default' }, ownQuestion] as const),
      { question, answer, errorMessageSetting: 'custom', errorMessage: { en: 'No' } },
      { ...ownQuestion, errorMessageSetting: 'custom', errorMessage: { en: 'No' } },
    ],
    [
      'has no boxes for a long answer of its own',
      ...([
        'askopenquestion',
        { question, answer },
        ownQuestion,
        { question, answer: { en: '1791' }, codeInput: true },
      ] as const),
      { ...ownQuestion, codeInput: false },
    ],
    ['offers the ways of the game type', 'choicepicker', { options: [] }, {}, { options: ways }, { options: ways }],
  ])('as proposed, a copy %s', (_what, actionType, settings, own, changed, expected) => {
    const one = { ...before.actions[0], _id: 'one', actionType } as Action;
    const held = {
      ...location,
      actions: [...location.actions, { ...one, genericProperties: { ...settings, ...own } }],
    };
    const source = {
      ...before,
      actions: [...before.actions, later(one, { genericProperties: changed, contentUpdated: 9 })],
    };
    const next = { ...held, ...changesByPush(held, source, { attributesCollection: proposed() }, 'Location') };
    expect(find(next.actions, 'one')?.genericProperties).toEqual(expected);
    expect(lacksOf(next, source, 'Location').actions ?? []).not.toContain('timeoutLimit');
  });

  test('what nobody has changed in the game type stays a Location’s own, unless its author picks it', () => {
    const own = { ...ownQuestion, timeoutLimit: 600 };
    const ask = {
      ...before.actions[0],
      _id: 'one',
      actionType: 'askopenquestion',
      genericProperties: { question, answer },
    } as Action;
    const held = { ...location, actions: [...location.actions, { ...ask, genericProperties: own }] };
    const source = { ...after, actions: [...after.actions, { ...ask, seq: 9 }] };
    const settingsAfter = (attributesCollection: readonly PushedFields[]) =>
      find(changesByPush(held, source, { attributesCollection }, 'Location').actions ?? [], 'one');
    expect(settingsAfter(proposed(true))).toMatchObject({ seq: 9, genericProperties: own });
    const untold = fields(false).map(({ type, attributes }) => ({ type, attributes }));
    expect(settingsAfter(untold)).toEqual(settingsAfter(proposed(true)));
    const attributes = ['question'];
    expect(settingsAfter([{ type: 'actions', attributes, picked: attributes }])?.genericProperties).toEqual({
      ...{ question, answer },
      timeoutLimit: 600,
    });
  });

  test('whatever is passed on leads somewhere: what it names comes along, and stays while it is named', () => {
    const hint: PushedGame = {
      ...before,
      properties: [...before.properties, property('clues')],
      triggers: [...before.triggers, trigger('hint', 'blank')],
      actions: [
        ...before.actions,
        action('help', ['door', 1, null], 'fireblank', { appliesTo: 'self' }, { targetEventId: 'hint' }),
        action('count', ['hint', 0, null], 'changeproperty', {}, { property: 'clues' }),
      ],
    };
    const passed = (game: Location, source: PushedGame, ...kinds: ('events' | 'actions' | 'properties')[]) => {
      const attributesCollection = kinds.map(type => ({ type, attributes: fieldNames(type) }));
      const next = { ...game, ...changesByPush(game, source, { attributesCollection }, 'Location') };
      const isThere = [find(next.events, 'hint'), find(next.actions, 'count'), find(next.properties, 'clues')].map(
        Boolean,
      );
      return { next, isThere };
    };
    const { next, isThere } = passed(location, hint, 'actions');
    expect(isThere).toEqual([true, true, true]);
    expect(passed(next, before, 'events', 'properties').isThere).toEqual([true, true, true]);
    expect(passed(next, before, 'events', 'actions', 'properties').isThere).toEqual([false, false, false]);

    const ways = { options: [{ targetEventId: 'hint', key: { en: 'Help' } }] };
    const choose = later(before.actions[0] as Action, { genericProperties: ways });
    const source = { ...hint, actions: hint.actions.map(one => (one._id === 'choose' ? choose : one)) };
    const alone = { attributesCollection: fields(false), actionId: 'choose' };
    expect([standingOf(location, source, choose), changesByPush(location, source, alone, 'Location')]).toEqual([
      'lacks more',
      {},
    ]);
    expect(standingOf(next, source, choose)).toBe('behind');
    expect(changesByPush(next, source, alone, 'Location').actions?.[0]?.genericProperties).toEqual(ways);
  });

  test('a copy follows where a trigger or an older message has become another kind', () => {
    const old = [
      action('start', ['door', 1, 'read'], 'starttimer', {}, { targetEventId: 'clock' }),
      action('read', ['door', 2, null], 'sendmessage', { readConfirm: true, message: { en: 'Look up' } }),
    ];
    const held = {
      ...location,
      events: [...location.events, trigger('clock', 'timer')],
      actions: [...location.actions, ...old],
    };
    const pages = [{ page: 1, message: { en: 'Look down' } }];
    const source: PushedGame = {
      ...before,
      triggers: [...before.triggers, trigger('clock', 'blank')],
      actions: [
        ...before.actions,
        { ...(old[0] as Action), actionType: 'fireblank' },
        later(old[1] as Action, {
          actionType: 'sendassignmentmessage',
          genericProperties: { pages },
          contentUpdated: 9,
        }),
      ],
    };
    const next = { ...held, ...changesByPush(held, source, { attributesCollection: proposed() }, 'Location') };
    expect(find(next.events, 'clock')?.eventType).toBe('blank');
    expect(find(next.actions, 'start')?.actionType).toBe('fireblank');
    expect(find(next.actions, 'read')).toMatchObject({
      actionType: 'sendassignmentmessage',
      genericProperties: { pages: [{ page: 1, message: { en: 'Look up' } }] },
    });
  });

  test('one action comes alone', () => {
    const attributesCollection = fields(false);
    const changes = changesByPush(location, after, { attributesCollection, actionId: 'pay' }, 'Location');
    expect(Object.keys(changes)).toEqual(['actions']);
    expect(changes.actions?.filter((one, i) => one !== location.actions[i]).map(({ _id }) => _id)).toEqual(['pay']);
  });

  test('a planned group starts with the new values, one in play keeps its own', () => {
    const { game } = { game: gameOfGroup(location) };
    game.properties = game.properties.map(one => ({ ...one, value: 42 }));
    const values = (holder: Holder) => push(fields(true), game, holder).properties.map(({ value }) => value);
    expect(values('group')).toEqual([0, 0, 3]);
    expect(values('group in play')).toEqual([42, 42, 3]);
    const played = push(fields(false), game, 'group in play');
    expect(find(played.events, 'door')?.genericProperties).toEqual({});
    expect(lacksOf(played, after, 'group in play')).toEqual({});
  });
});

test.each([
  ['offers the new one, too', ['en', 'nl'], ['en', 'nl', 'de']],
  ['keeps its choice among the earlier ones', ['nl'], ['nl']],
])('a group of a game that gets a language %s', (_, groupLanguages, expected) => {
  const game = { gameLanguages: ['en', 'nl'] } as Location;
  expect(languagesAfter({ groupLanguages, game }, ['en', 'nl', 'de'])).toEqual(expected);
});

describe('a push', () => {
  let server: Server;
  beforeAll(async () => {
    server = await testServer();
    await makeWorld(server);
    await server.transaction(async () => {
      const location = await Games.findOne('locationA');
      if (!location) throw new Error('The world lacks locationA.');
      for (const _id of ['second', 'third']) await Games.insert({ ...location, _id });
    });
  });
  afterAll(() => server.close());

  const ask = (seconds: number) =>
    server.run(() =>
      GameTypeEventActions.update('questionA', draft => {
        draft.genericProperties.timeoutLimit = seconds;
        draft.version += 1;
      }),
    );
  const secondsIn = (actions: Location['actions'] | undefined) => actions?.[0]?.genericProperties.timeoutLimit;
  const inLocation = async (id: string) => secondsIn((await server.run(() => Games.findOne(id)))?.actions);
  const inGroup = async (id: string) => secondsIn((await server.run(() => Groups.findOne(id)))?.game.actions);
  const reaches = (jobId: string, expected: object, reader = 'adminA') =>
    eventually(async () => {
      const seen = (await readAs(server, reader, 'WorkerJobs', jobId, 'acme')).WorkerJobs;
      expect(seen).toEqual([{ _id: jobId, type: 'PushGameElements', ...expected }]);
    });

  test('reaches the customer’s own Locations of the game type, and their groups when it is asked to', async () => {
    await ask(20);
    await server.run(() => Groups.update('otherA', group => void Object.assign(group, { activated: false })));
    const all = ['locationA', 'second', 'third'];
    const updates = (scope: 'all' | 'actions' | 'events') =>
      callAs(server, 'adminA', checkPushUpdatesAvailable, scope, 'typeA', false);
    const lacks = { actions: ['timeoutLimit'] };
    expect(await updates('all')).toMatchObject(all.map(_id => ({ _id, gameName: { en: 'Town A' }, lacks })));
    expect([await updates('actions'), await updates('events')]).toEqual([['questionA'], false]);

    const first = await callAs(
      server,
      'adminA',
      pushGameElements,
      fields(true),
      ['locationA', 'locationB'],
      'typeA',
      null,
      false,
    );
    await reaches(first, { status: 'COMPLETE', progress: { total: 2, done: 2 } });
    expect([await inLocation('locationA'), await inLocation('second'), await inGroup('groupA')]).toEqual([
      20,
      undefined,
      undefined,
    ]);
    const one = await callAs(server, 'adminA', checkPushUpdatesAvailable, 'singleAction', 'questionA', true);
    expect(one).toEqual({ count: 2, ids: ['second', 'third'], waiting: 0 });
    // A planned group would play the old game, and one that has begun goes on with it, however old its game day.
    await server.run(() => Groups.update('groupA', group => void Object.assign(group, { groupGameDate: 0 })));
    expect(await updates('all')).toMatchObject([
      { _id: 'locationA', lacks: {}, groups: 1, playing: ['groupA'], groupsLack: lacks },
      { _id: 'second', lacks, groups: 0 },
      { _id: 'third', lacks, groups: 0 },
    ]);

    const second = await callAs(server, 'adminA', pushGameElements, fields(true), all, 'typeA', null, true);
    await reaches(second, { status: 'COMPLETE', progress: { total: 5, done: 5 } });
    expect([await inLocation('third'), await inGroup('groupA'), await inGroup('otherA')]).toEqual([20, 20, 20]);
    expect(await updates('all')).toEqual([]);
    const { user } = (await server.run(() => WorkerJobs.findOne(second))) ?? {};
    expect(user).toMatchObject({ _id: 'adminA', role: ['admin'] });
    expect((await readAs(server, 'adminB', 'WorkerJobs', second, 'acme')).WorkerJobs).toBeUndefined();
  });

  test('reaches the groups that play first, then those that are planned, then all others', async () => {
    await ask(22);
    const planned = await server.run(() => Groups.findOne('otherA'));
    const more = { old: { groupGameDate: 0 }, planned: { groupGameDate: today() } };
    for (const [_id, change] of Object.entries(more)) {
      await server.run(() =>
        Groups.insert({ ...(planned as Group), ...change, _id, groupName: _id, activated: false }),
      );
    }
    const reached: string[] = [];
    Groups.beforeUpdate(({ _id }) => void reached.push(_id));
    const jobId = await callAs(server, 'adminA', pushGameElements, fields(true), ['locationA'], 'typeA', null, true);
    await reaches(jobId, { status: 'COMPLETE', progress: { total: 5, done: 5 } });
    expect(reached).toEqual(['groupA', 'otherA', 'planned', 'old']);
    for (const _id of Object.keys(more)) await server.run(() => Groups.remove(_id));
  });

  test('is offered to the staff for all customers, or for the Locations of one', async () => {
    const { _groupId, ...location } = (await server.run(() => Games.findOne('third'))) ?? {};
    await server.run(() => inPartition('bolt', () => Games.insert({ ...(location as Location), _id: 'foreign' })));
    await ask(25);
    const single = async (customer?: string) => {
      const found = callAs(server, 'root', checkPushUpdatesAvailable, 'singleAction', 'questionA', true, customer);
      return ((await found) as PushUpdates['singleAction']).ids;
    };
    const all = async (customer?: string) => {
      const found = callAs(server, 'root', checkPushUpdatesAvailable, 'all', 'typeA', false, customer);
      return ((await found) as PushUpdates['all']).map(({ _id }) => _id);
    };
    for (const offered of [all, single]) {
      expect(await offered()).toEqual(['foreign', 'locationA', 'second', 'third']);
      expect(await offered('bolt')).toEqual(['foreign']);
    }
    await server.run(() => Games.remove('foreign'));
  });

  test('shows to the staff how far it is while they look at the customer', async () => {
    const jobId = await callAs(server, 'root', pushGameElements, fields(true), ['locationA'], 'typeA', null, false);
    await reaches(jobId, { status: 'COMPLETE', progress: { total: 1, done: 1 } }, 'root');
  });

  test('brings a new score to the teams that play already, and asks those to come for the address of a new mail', async () => {
    await server.run(async () => {
      await GameTypes.update('typeA', ({ genericProperties }) => {
        genericProperties.gameTypeSendEndEmail = true;
      });
      const score = await GameTypeProperties.findOne('scoreA');
      if (!score) throw new Error('The world lacks scoreA.');
      await GameTypeProperties.insert({ ...score, _id: 'coinsA', genericProperties: { propertyDefault: 3 } });
      await Teams.update('teamA', team => {
        for (const property of team.properties) property.value = 40;
      });
      const lastYear = (team: { lastUpdated: number }) => void Object.assign(team, { lastUpdated: 1 });
      await Teams.update('teamA2', lastYear);
    });
    const jobId = await callAs(server, 'adminA', pushGameElements, fields(true), ['locationA'], 'typeA', null, true);
    await reaches(jobId, { status: 'COMPLETE', progress: { total: 3, done: 3 } });
    const scoresOf = async (teamId: string) =>
      (await server.run(() => Teams.findOne(teamId)))?.properties.map(({ _id, value }) => [_id, value]);
    const brought = ['coinsA', 3];
    expect(await scoresOf('teamA')).toEqual([['scoreA', 40], brought]);
    await eventually(async () => expect(await scoresOf('teamA2')).toEqual([['scoreA', 0], brought]));
    expect((await server.run(() => Groups.findOne('groupA')))?.groupFields).toEqual(['email']);
  });

  test('goes on past a Location that fails, and takes that one up again after a restart', async () => {
    await ask(30);
    let isDamaged = true;
    Games.beforeUpdate(({ _id }) => {
      if (isDamaged && _id === 'second') throw new Error('Damaged');
    });
    const ids = ['second', 'locationA', 'third'];
    const jobId = await callAs(server, 'adminA', pushGameElements, fields(true), ids, 'typeA', null, true);
    await reaches(jobId, { status: 'RUNNING', progress: { total: 5, done: 4 } });
    expect([await inLocation('third'), await inGroup('groupA')]).toEqual([30, 30]);

    const { driver } = server;
    const { close } = driver;
    driver.close = async () => {};
    await server.close();
    driver.close = close;
    isDamaged = false;
    server = await testServer({ driver });
    await reaches(jobId, { status: 'COMPLETE', progress: { total: 5, done: 5 } });
    expect(await inLocation('second')).toBe(30);
  });

  test('is left to the worker where there is one', async () => {
    const push = () => callAs(server, 'adminA', pushGameElements, fields(true), ['third'], 'typeA', null, false);
    server.settings.public.WORKER_URL = 'https://worker.example';
    const jobId = await push();
    await sleep(300);
    await reaches(jobId, { status: 'PENDING' });
    server.settings.private.IS_WORKER = true;
    await push();
    await reaches(jobId, { status: 'COMPLETE', progress: { total: 1, done: 1 } });
  });
});
