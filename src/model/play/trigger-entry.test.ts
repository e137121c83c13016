import { afterAll, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { eachDay, oneHappening } from '#allowances.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { eventually } from '#tests/support/eventually.ts';
import { stores } from '#tests/support/stores.ts';
import '../mails/game-mails.server.ts';
import './messages.server.ts';
import '../mails/game-mails.server.ts';
import './trigger-entry.server.ts';
import './upload-directives.server.ts';
import '../shapes.server.ts';
import { countForPlayers, countToday, whoUses } from '../office/daily-use.server.ts';
import { noteStranger, Strangers } from '../office/strangers.server.ts';
import { gameOfTeam } from '../places/copy-model.ts';
import { Alerts, Answers, Groups, LiveLogItems, Messages, Teams, Uploads } from '../registry.ts';
import { people } from '../testing/people.ts';
import { makeWorld } from '../testing/world.server.ts';
import { getLatestAlert } from './alert-operations.ts';
import { TestGame } from './engine/test-game.ts';
import { createMessage } from './message-operations.ts';
import type { AnswerData, Verdict } from './progress.ts';
import type { Team } from './teams.ts';
import { handleEventTriggered, handleEventTriggeredBulk, startEventStepTimerForTeam } from './trigger-entry.ts';

const chains: ConstructorParameters<typeof TestGame>[0] = {
  well: { kind: 'qrcode', actions: [['changeproperty', { operator: 'sum', value: 10 }, 'points']] },
  bomb: { kind: 'timer', actions: [['changeproperty', { operator: 'sum', value: 1 }, 'points']] },
  fuse: { kind: 'timer', actions: [['changeteamvisible', { visible: true }]] },
  tower: {
    actions: [
      ['changelatlngvisible', { value: true, appliesTo: 'group' }, 'well'],
      ['sendchatmessage', { message: { en: 'The well is open' }, appliesTo: 'group' }],
    ],
  },
  lunch: {
    settings: { eventMultiUse: true },
    kind: 'manual',
    actions: [
      ['sendchatmessage', { message: { en: 'Lunch' }, appliesTo: 'group' }],
      ['changeproperty', { operator: 'sum', value: 1 }, 'points'],
    ],
  },
  flood: {
    actions: [
      ['changelatlngvisible', { value: false, appliesTo: 'group' }, 'well'],
      ['sendchatmessage', { message: { en: 'The well is full' }, appliesTo: 'group' }],
    ],
  },
  gate: { actions: [['changelatlngvisible', { value: true, appliesTo: 'group' }, 'bard']] },
  bard: {
    actions: [
      ['sendchatmessage', { message: { en: 'Once' }, appliesTo: 'group' }],
      ['sendchatmessage', { message: { en: 'upon' } }],
      ['sendchatmessage', { message: { en: 'a' } }],
      ['sendchatmessage', { message: { en: 'time' } }],
    ],
  },
  horn: { settings: { eventMultiUse: true }, actions: [['callwebhook', { callWebhookUrl: 'https://site.example' }]] },
  quiz: { settings: { eventMultiUse: true }, actions: [['askopenquestion', { answer: { en: 'red' } }]] },
  ask: { actions: [['askopenquestion', { openDirect: true, answer: { en: 'red' }, timeoutLimit: 1 }]] },
  shot: { actions: [['askphoto', { manualCheck: true }]] },
};

describe.each(stores)('on $store', ({ open }) => {
  let server: Server;
  let teams: readonly Team[];
  beforeAll(async () => {
    server = await testServer({ driver: await open() });
    await makeWorld(server);
    teams = await server.run(() => Teams.find({}));
  });
  // Each test begins with a game that nobody has played.
  beforeEach(() =>
    server.transaction(async () => {
      for (const played of [Alerts, Answers, LiveLogItems, Messages, Teams, Uploads]) await played.remove({});
      const { group } = new TestGame(chains);
      await Groups.update('groupA', draft => void Object.assign(draft, { game: group.game, archived: false }));
      await Teams.insertMany(teams);
      await Teams.updateMany({ groupId: 'groupA' }, draft => void Object.assign(draft, gameOfTeam(group)));
    }),
  );
  afterAll(() => server.close());

  const teamOf = (id: string) => server.run(() => Teams.findOne(id));
  const pointsOf = async (id: string) => (await teamOf(id))?.properties.find(({ _id }) => _id === 'points')?.value;
  const lastUse = async () => [(await teamOf('teamA'))?.lastUpdated, (await teamOf('teamA2'))?.lastUpdated];
  const statusAt = async (eventId: string) =>
    (await teamOf('teamA'))?.eventSteps?.find(entry => entry.eventId === eventId)?.userAction?.status;
  const trigger = (who: string, key: string, data?: AnswerData | Verdict) =>
    callAs(server, who, handleEventTriggered, 'groupA', 'teamA', key, data);

  test('two phones that enter one trigger at the same moment score once', async () => {
    const results = await Promise.all([trigger(people.player, 'well'), trigger(people.player, 'well')]);
    expect(results[0]).toMatchObject({ targetTeam: { _id: 'teamA', name: 'teamA' }, groupId: 'groupA' });
    expect(await pointsOf('teamA')).toBe(10);
    expect((await teamOf('teamA'))?.eventSteps).toHaveLength(1);
  });

  test('a change for all reaches every team, and its message each chat among the customer’s records', async () => {
    await trigger(people.player, 'well');
    const [own = 0, others] = await lastUse();
    await trigger(people.player, 'tower');
    // The other team doesn't count as in use by that.
    expect(await lastUse()).toEqual([expect.toSatisfy(time => time > own), others]);
    const seen = (events: readonly { _id: string; genericProperties: { eventVisible?: boolean } }[] = []) =>
      events.find(({ _id }) => _id === 'well')?.genericProperties.eventVisible;
    const group = await server.run(() => Groups.findOne('groupA'));
    expect([seen((await teamOf('teamA2'))?.events), seen(group?.game.events)]).toEqual([true, true]);
    const messages = await server.run(() => Messages.find({}, { sort: { 'to.teamId': 1 } }));
    expect(messages).toMatchObject(
      ['teamA', 'teamA2'].map(teamId => ({ to: { teamId }, from: 'host', _groupId: ['acme', 'TrovelRoot'] })),
    );
  });

  test('of too many teams for one moment the latest are reached first, and they alone hear a message', async () => {
    const { _id, ...team } = (await teamOf('teamA2')) as Team;
    const ids = ['team1', 'team2', 'team3', 'team4'];
    await server.run(async () => {
      for (const [i, one] of ids.entries()) await Teams.insert({ ...team, _id: one, created: team.created + i });
    });
    const usual = { ...oneHappening };
    Object.assign(oneHappening, { ofTeams: 1, ofEarlierTeams: 1, said: 100 });
    onTestFinished(() => void Object.assign(oneHappening, usual));
    await trigger(people.player, 'flood');
    const dry = async () =>
      (await server.run(() => Teams.find({ groupId: 'groupA' }, { sort: { _id: 1 } })))
        .filter(({ events }) => !events.find(event => event._id === 'well')?.genericProperties.eventVisible)
        .map(one => one._id);
    expect(await dry()).toEqual(expect.arrayContaining(['team4', 'teamA']));
    await eventually(async () => expect(await dry()).toEqual([...ids, 'teamA', 'teamA2']));
    expect(await server.run(() => Messages.find({}))).toMatchObject([{ to: { teamId: 'team4' } }]);
  });

  test('a team whose record is damaged holds nobody up, and keeps what only another version can read', async () => {
    const damage = { fields: 'newer', events: [null, ...((await teamOf('teamA2'))?.events ?? [])] };
    await server.run(() => Teams.updateMany({ groupId: 'groupA' }, team => void Object.assign(team, damage)));
    await trigger(people.player, 'gate');
    const states = (await server.run(() => Teams.find({ groupId: 'groupA' }))).map(({ fields, events }) => [
      fields,
      events.find(({ _id }) => _id === 'bard')?.genericProperties.eventVisible,
    ]);
    expect(states).toEqual(Array(2).fill([undefined, true]));
    const stored = await server.run(() => server.store.findVersioned(Teams, { _id: { in: ['teamA', 'teamA2'] } }));
    expect(stored.map(({ document }) => document)).toMatchObject(Array(2).fill({ fields: 'newer' }));
  });

  test('messages of one chain stand in the chat in its order', async () => {
    await trigger(people.player, 'bard');
    const chat = await server.run(() => Messages.find({ 'to.teamId': 'teamA' }, { sort: { createdAt: 1 } }));
    expect(chat.map(({ message }) => message).join(' ')).toBe('Once upon a time');
  });

  test('messages that a phone has kept while it was away stand in the chat in its order', async () => {
    const team = { teamId: 'teamA', groupId: 'groupA' };
    const letters = [...'abcdefghijklmnopqrstuvwxyz'];
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    for (const message of letters) {
      await callAs(server, people.player, createMessage, { message }, team, 'host', 'TeamToHost');
    }
    const chat = await server.run(() => Messages.find({ to: 'host' }, { sort: { createdAt: 1 } }));
    expect(chat.map(({ message }) => message)).toEqual(letters);
  });

  test('a message of another team bears its name, and brings neither links nor others’ files', async () => {
    const [from, to] = ['teamA2', 'teamA'].map(teamId => ({ teamId, groupId: 'groupA' }));
    const link = { linkUrl: { en: 'https://evil.example' }, linkText: { en: 'Your prize' } };
    const send = (path: string) => {
      const sent = { message: 'Hello', image: { url: 'https://evil.example/a.png', path }, ...link };
      return callAs(server, people.player, createMessage, sent, from ?? 'host', to ?? 'host', 'TeamToTeam');
    };
    await expect(send('user-generated/photos/groupB/a.png')).rejects.toMatchObject({ code: 403 });
    await send('user-generated/photos/groupA/a.png');
    const received = await server.run(() => Messages.findOne({ type: 'TeamToTeam' }));
    expect(received).toMatchObject({ message: `${(await teamOf('teamA2'))?.teamName}: Hello` });
    expect(received?.image).toMatchObject({ url: '/files/user-generated/photos/groupA/a.png' });
    expect(Object.keys(received ?? {}).filter(key => key.startsWith('link'))).toEqual([]);
  });

  test('customers whom the operator doesn’t know have a day’s web calls, and the live log says which are left out or fail', async () => {
    await server.transaction(async () => {
      await noteStranger('acme', '1.1.1.1');
      const { name } = await whoUses('acme');
      await countToday(`web calls of ${name}`, eachDay.webCallsOfStrangers - 1);
    });
    const told = (words: string) =>
      server.run(async () =>
        (await LiveLogItems.find({ eventId: 'horn' })).filter(({ validateStepResult: { message = '' } }) =>
          message.includes(words),
        ),
      );
    await trigger(people.player, 'horn');
    expect(await told('left out')).toHaveLength(0);
    await trigger(people.player, 'horn');
    const line = { teamId: 'teamA', _groupId: ['acme', 'TrovelRoot'] };
    expect(await told('left out')).toMatchObject([line]);
    // Nobody answers there, also when it is tried again.
    await eventually(async () => expect(await told('site.example can’t be reached')).toMatchObject([line]));
    await server.run(() => Strangers.remove({}));
  });

  test('where players store without an end, the game goes on, and answers and the live log leave out what comes', async () => {
    const kept = () => server.run(async () => [await Answers.count(), await LiveLogItems.count()]);
    const before = await kept();
    await server.transaction(() => countForPlayers('groupA', 'acme', eachDay.recordsOfPlayers + 1));
    await trigger(people.player, 'quiz');
    await trigger(people.player, 'quiz', { answer: 'red' });
    expect([await statusAt('quiz'), await kept()]).toEqual([undefined, before]);
    await server.transaction(() => countForPlayers('groupA', 'acme', -eachDay.recordsOfPlayers));
    await trigger(people.player, 'quiz');
    expect(await kept()).toEqual([before[0], Number(before[1]) + 1]);
  });

  test('a timer fires its trigger at its end', async () => {
    const before = (await pointsOf('teamA2')) as number;
    const seconds = { timeout: 0.2, units: 'seconds' };
    const start = Date.now();
    await callAs(server, people.leader, handleEventTriggered, 'groupA', 'teamA2', 'bomb', null, seconds, true);
    await eventually(async () => expect(await pointsOf('teamA2')).toBe(before + 1));
    expect(Date.now() - start).toBeGreaterThan(150);
  });

  test('players start no countdown: the game would pass over its own', async () => {
    await callAs(server, people.player, handleEventTriggered, 'groupA', 'teamA', 'fuse', null, 60, true);
    const fuse = (await teamOf('teamA'))?.eventSteps?.find(({ eventId }) => eventId === 'fuse');
    expect(fuse).toMatchObject({ eventId: 'fuse', actionId: null });
    expect(fuse).not.toHaveProperty('timer');
  });

  test('a question opens on a phone that was away, and expires', async () => {
    await trigger(people.player, 'ask');
    expect(await callAs(server, people.player, getLatestAlert, 'teamA', null)).toMatchObject({ linkId: 'ask' });
    await callAs(server, people.player, startEventStepTimerForTeam, 'teamA', 'ask', null, 1000);
    await eventually(async () => expect(await statusAt('ask')).toBe('expired'));
    expect(await callAs(server, people.player, getLatestAlert, 'teamA', null)).toBeNull();
  });

  test('only a game leader judges a photo', async () => {
    const record = { groupId: 'groupA', teamId: 'teamA', created: 1, lastUpdated: 1 };
    await server.run(() => Uploads.insert({ _id: 'photo', fileInfo: { url: 'photo.jpg' }, ...record }));
    await trigger(people.player, 'shot');
    await trigger(people.player, 'shot', { photoId: 'photo' });
    await trigger(people.player, 'shot', { photoId: 'photo', approved: true });
    expect(await statusAt('shot')).toBe('pending');
    const used = await lastUse();
    await trigger(people.host, 'shot', { photoId: 'photo', approved: true });
    expect([await statusAt('shot'), await lastUse()]).toEqual([undefined, used]);
    expect(await server.run(() => Answers.find({}))).toMatchObject([{ answer: 'photo', correct: true }]);
    expect(await server.run(() => LiveLogItems.count({ eventId: 'shot' }))).toBe(3);
  });

  test('a game leader fires a trigger for all, and what it says to all comes once', async () => {
    await trigger(people.player, 'well');
    const before = await pointsOf('teamA2');
    const used = await lastUse();
    await callAs(server, people.leader, handleEventTriggeredBulk, 'groupA', 'well');
    expect(await pointsOf('teamA2')).toBe((before as number) + 10);
    expect(await lastUse()).toEqual(used);
    expect(await pointsOf('teamA')).toBe(10);
    await callAs(server, people.leader, handleEventTriggeredBulk, 'groupA', 'lunch');
    await callAs(server, people.leader, handleEventTriggeredBulk, 'groupA', 'lunch');
    expect([await pointsOf('teamA'), await pointsOf('teamA2')]).toEqual([12, 12]);
    expect(await server.run(() => Messages.count({ message: 'Lunch' }))).toBe(4);
  });

  test('a team that awaits its players counts once its game leader has fired something for it alone', async () => {
    const awaits = (team: Team) => void Object.assign(team, { awaitsPlayers: true });
    await server.run(() => Teams.updateMany({ groupId: 'groupA' }, awaits));
    await callAs(server, 'hostA', handleEventTriggeredBulk, 'groupA', 'lunch', 0, false);
    expect((await teamOf('teamA'))?.isLed).toBeUndefined();
    await trigger('hostA', 'lunch');
    expect([(await teamOf('teamA'))?.isLed, (await teamOf('teamA2'))?.isLed]).toEqual([true, undefined]);
  });

  test('nothing happens in an archived group, and nobody plays for a strange team', async () => {
    await expect(callAs(server, people.player, handleEventTriggered, 'groupA', 'teamB', 'well')).rejects.toMatchObject({
      code: 404,
    });
    await server.run(() => Groups.update('groupA', group => void Object.assign(group, { archived: true })));
    expect(await trigger(people.player, 'well')).toBeNull();
  });
});
