import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { deflateSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { runCall } from '#platform/server/calls.ts';
import { nextRun } from '#platform/server/jobs.ts';
import { keptMails } from '#platform/server/mail.ts';
import { eachMonth } from '#platform/server/rhythms.ts';
import type { Server } from '#platform/server/server.ts';
import { storage } from '#platform/server/storage/storage.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import { type Month, monthOf, writeMonth } from '../office/months.ts';
import { createEasyAccessToken } from '../places/code-login.ts';
import { daySeconds, monthsBefore, today, writeGameDay } from '../places/game-day.ts';
import { addGroup } from '../places/group-operations.ts';
import type { Group } from '../places/groups.ts';
import { appoint } from '../play/appointments.ts';
import type { Device } from '../play/devices.ts';
import type { LiveLogItem } from '../play/live-log.ts';
import { createMessage, newMessage } from '../play/message-operations.ts';
import {
  AccessCodes,
  Answers,
  Devices,
  Games,
  GroupStats,
  Groups,
  LiveLogItems,
  Messages,
  Teams,
  Uploads,
} from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { archiveGroup, removeGame } from './archiving.ts';
import { isCounted } from './counting.server.ts';
import { DeleteFunctions } from './delete-functions.server.ts';
import { countMonth } from './month-snapshots.server.ts';
import { archiveLogs, playedRecords } from './played-records.server.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

test.each([
  ['a line for each', (items: LiveLogItem[]) => archiveLogs('long', items)],
  [
    'all in one line, as earlier versions wrote them',
    (items: LiveLogItem[]) =>
      storage().put('user-generated/logs/long/log-long', deflateSync(JSON.stringify(items)), 'text/plain'),
  ],
])('archived records are read again: %s', async (_, keep) => {
  const items = Array.from(
    { length: 250 },
    (_, i): LiveLogItem => ({
      ...{ _id: `step${i}`, groupId: 'long', teamId: 'team', eventId: 'trigger', createdAt: new Date(1e12 - i) },
      ...{ validateStepResult: { message: `[Line\n\u2028${i}],` }, chainIndex: 0 },
    }),
  );
  for (const some of [items, items.slice(0, 1), []]) {
    await server.run(() => keep(some));
    const { steps } = await server.run(() => playedRecords({ _id: 'long', archived: true } as Group));
    expect(steps).toEqual(some);
  }
});

const add = (groupName: string, customer: 'A' | 'B' = 'A', more = {}): Promise<string> =>
  callAs(server, `admin${customer}`, addGroup, {
    gameId: `location${customer}`,
    groupName,
    groupGameDate: writeGameDay(today()),
    groupLanguages: ['en'],
    groupTeamCount: 2,
    ...more,
  });

/** The group was played half a year ago, or some days less. */
const playHalfAYearAgo = (groupId: string, days = 0) =>
  server.run(() =>
    Groups.update(groupId, group => {
      group.groupGameDate = monthsBefore(today(), 6) + days * daySeconds;
    }),
  );

const step = (groupId: string, second: number) =>
  LiveLogItems.insert({
    groupId,
    teamId: `${groupId}Team`,
    eventId: 'triggerA',
    createdAt: new Date(Date.UTC(2097, 4, 1, 12, 0, second)),
    validateStepResult: { message: `step ${second}` },
    chainIndex: 0,
    _groupId: ['acme'],
  });

/** A team with two phones that has sent an answer and a photo, and whose countdown runs. */
async function play(groupId: string): Promise<void> {
  const teamId = `${groupId}Team`;
  const phone = (name: string, main: boolean): Omit<Device, '_id'> => ({
    ...{ deviceId: `id of ${name}`, deviceName: `model of ${name}`, playerName: name },
    ...{ teamId, groupId, main, created: 5 },
  });
  const timer = { status: 'RUNNING', started: 1, endDateTime: Date.now() + 60_000, visible: true } as const;
  const happening = { what: 'timer ends', eventId: 'triggerA' } as const;
  await server.run(async () => {
    const like = await Teams.findOne('teamA');
    if (!like) throw new Error('The world lacks teamA.');
    await Teams.insert({
      ...like,
      _id: teamId,
      groupId,
      created: 10,
      lastUpdated: 20,
      currentMain: phone('Ada', true),
      eventSteps: [{ eventId: 'triggerA', step: 0, timer: { ...timer, cronJobId: `timer-${teamId}-triggerA` } }],
    });
    await appoint(groupId, { job: `timer-${teamId}-triggerA`, at: timer.endDateTime, teamId, happening });
    await Devices.insert(phone('Ada', true));
    await Devices.insert(phone('Grace', false));
    await step(groupId, 1);
    await step(groupId, 2);
    await Answers.insert({
      groupId,
      teamId,
      actionId: 'questionA',
      answer: 'water',
      correct: true,
      _groupId: ['acme'],
    });
    await Uploads.insert({ fileInfo: {}, groupId, teamId, created: 1, lastUpdated: 1, _groupId: ['acme'] });
  });
}

const counts = (groupId: string) =>
  server.run(() =>
    Promise.all([LiveLogItems, Answers, Devices, AccessCodes, Users].map(records => records.count({ groupId }))),
  );
const snapshotsOf = (groupId: string) => server.run(() => GroupStats.find({ 'group._id': groupId }));

test('nothing changes while the storage fails; then a group is archived once, and its snapshot names no phones', async () => {
  const groupId = await add('Harbour');
  await play(groupId);
  const before = await counts(groupId);
  const blocked = join(server.data, 'files/user-generated/answers');
  await mkdir(join(blocked, '..'), { recursive: true });
  await writeFile(blocked, '');
  expect(await callAs(server, 'adminA', archiveGroup, groupId)).toEqual({
    status: 502,
    message: expect.stringMatching(/^Logs archiving error: ./),
  });
  expect(await counts(groupId)).toEqual(before);
  expect(await server.run(() => Groups.findOne(groupId))).not.toHaveProperty('archived');
  expect(await snapshotsOf(groupId)).toEqual([]);

  await rm(blocked);
  const both = await Promise.all(['adminA', 'root'].map(who => callAs(server, who, archiveGroup, groupId)));
  expect(both.map(({ status }) => status).sort()).toEqual([200, 302]);
  expect(both).toContainEqual({ status: 200, message: `Group ${groupId} removed` });
  expect(await callAs(server, 'adminA', archiveGroup, groupId)).toEqual({
    status: 302,
    message: `Group '${groupId}' was already archived`,
  });

  const team = { teamId: `${groupId}Team`, groupId };
  const late = callAs(server, 'leaderA', createMessage, { message: 'Where are you?' }, 'host', team);
  await expect(late).rejects.toMatchObject({ code: 410, reason: expect.stringContaining('This game is over') });

  expect(await counts(groupId)).toEqual([0, 0, 0, 0, 0]);
  const [snapshot, ...others] = await snapshotsOf(groupId);
  expect(others).toEqual([]);
  expect(snapshot).toMatchObject({
    _groupId: ['acme', 'TrovelRoot'],
    group: { _id: groupId, groupName: 'Harbour' },
    gameTypeId: 'typeA',
    teams: [
      { teamName: 'teamA', lastUpdated: 20, events: null, eventSteps: null, fields: { email: 'a@team.example' } },
    ],
    devices: [{ playerName: null, deviceId: null, deviceName: null, created: 5, lastUpdated: 20 }],
  });
  expect(snapshot?.group.archived).toBeUndefined();
  expect(JSON.stringify(snapshot)).not.toMatch(/Ada|Grace/);

  await server.run(async () => {
    const group = await Groups.findOne(groupId);
    if (!group) throw new Error('The group is gone.');
    expect(group).toMatchObject({ archived: true, logsArchive: true, answersArchived: true });
    expect(await Teams.findOne({ groupId })).toMatchObject({ archived: true, lastUpdated: 20 });
    expect(await Uploads.findOne({ groupId })).toMatchObject({ archived: true });
    expect(await nextRun(`timer-${groupId}Team-triggerA`)).toBeUndefined();
    const { steps, answers } = await playedRecords(group);
    expect(steps.map(({ validateStepResult: { message } }) => message)).toEqual(['step 2', 'step 1']);
    expect(answers).toMatchObject([{ answer: 'water', correct: true, createdAt: expect.any(Date) }]);
  });
});

test('what teams record while the storage works is archived too, however quick they are', async () => {
  const groupId = await add('Rally');
  await play(groupId);
  const files = await server.run(() => storage());
  const put = files.put.bind(files);
  let second = 2;
  const slow = vi.spyOn(files, 'put').mockImplementation(async (key, body, type) => {
    if (key.includes('/logs/') && second < 5) await server.run(() => step(groupId, ++second));
    await put(key, body, type);
  });
  expect(await callAs(server, 'adminA', archiveGroup, groupId)).toMatchObject({ status: 200 });
  await eventually(async () => expect((await counts(groupId))[0]).toBe(0));
  slow.mockRestore();
  const steps = await server.run(async () => {
    const group = await Groups.findOne(groupId);
    return group && (await playedRecords(group)).steps;
  });
  expect(steps?.map(({ validateStepResult: { message } }) => message)).toEqual(
    [5, 4, 3, 2, 1].map(second => `step ${second}`),
  );
});

test('the records of months are each there once, while they leave the database a part at a time', async () => {
  const groupId = await add('Season');
  const common = { groupId, teamId: 'x', eventId: 'triggerA', chainIndex: 0, _groupId: ['acme'] };
  const steps = Array.from({ length: 2500 }, (_, i) => ({
    ...common,
    createdAt: new Date(1e12 + i),
    validateStepResult: { message: String(i) },
  }));
  await server.transaction(() => LiveLogItems.insertMany(steps));
  expect(await callAs(server, 'adminA', archiveGroup, groupId)).toMatchObject({ status: 200 });
  const written = () =>
    server.run(async () =>
      (await playedRecords({ _id: groupId, archived: true } as Group)).steps.map(one => one.createdAt),
    );
  const newestFirst = steps.map(({ createdAt }) => createdAt).reverse();
  expect(await written()).toEqual(newestFirst);
  await eventually(async () => expect((await counts(groupId))[0]).toBe(0));
  expect(await written()).toEqual(newestFirst);
});

test('a group of another customer is not there, nor is its Location', async () => {
  expect(await callAs(server, 'adminB', archiveGroup, 'groupA')).toEqual({
    status: 404,
    message: "Group 'groupA' Not Found",
  });
  await callAs(server, 'adminB', removeGame, 'locationA');
  await server.run(async () => {
    expect(await Games.findOne('locationA')).not.toHaveProperty('archived');
    expect(await Groups.findOne('groupA')).not.toHaveProperty('archived');
  });
});

test('an archived name is free for another customer, whose players stay when the old group goes half a year later', async () => {
  const old = await add('Tour');
  await play(old);
  await callAs(server, 'adminA', archiveGroup, old);
  const fresh = await add('Tour', 'B');
  await play(fresh);
  await playHalfAYearAgo(old);
  await server.run(DeleteFunctions.cleanupGroups);

  await server.run(async () => {
    expect([
      await Groups.findOne(old),
      await Teams.findOne({ groupId: old }),
      await Uploads.findOne({ groupId: old }),
    ]).toEqual([undefined, undefined, undefined]);
    const { groupAccessCode = '' } = (await Groups.findOne(fresh)) ?? {};
    expect(await callAs(server, null, createEasyAccessToken, groupAccessCode)).toHaveProperty('stamped.token');
    await server.accounts.login('password', { user: 'Tour', password: groupAccessCode }, 'test');
  });
  expect(await snapshotsOf(old)).toMatchObject([
    { group: { groupName: 'Tour' }, teams: [{ fields: null, created: 10 }] },
  ]);
});

test('a group that nobody archived goes with all that was recorded in it; one day younger, it stays', async () => {
  const [old, young] = [await add('Old'), await add('Young')];
  await play(old);
  await playHalfAYearAgo(old);
  await playHalfAYearAgo(young, 1);
  await server.run(DeleteFunctions.cleanupGroups);
  expect(await server.run(() => Groups.find({ _id: { in: [old, young] } }))).toMatchObject([{ groupName: 'Young' }]);
  expect(await counts(old)).toEqual([0, 0, 0, 0, 0]);
  // The group was played all the same, so it is counted.
  expect(await snapshotsOf(old)).toMatchObject([{ group: { groupName: 'Old' }, teams: [{ fields: null }] }]);
});

test('a game that goes on for years stays until nobody has played for half a year, and forgets those who played before', async () => {
  const groupId = await add('Museum');
  await play(groupId);
  await playHalfAYearAgo(groupId);
  const limit = (monthsBefore(today(), 6) + daySeconds) * 1000;
  const visit = (_id: string, created: number, lastUpdated: number) =>
    server.run(async () => {
      const like = await Teams.findOne('teamA');
      if (like) await Teams.insert({ ...like, _id, groupId, created, lastUpdated });
      await Uploads.insert({ fileInfo: {}, groupId, teamId: _id, created, lastUpdated, _groupId: ['acme'] });
      for (const media of [{}, { image: { url: '/photo.jpg' } }]) {
        await Messages.insert(newMessage({}, { message: _id, ...media }, { teamId: _id, groupId }, 'host'));
      }
    });
  await visit('spring', limit - 2000, limit - 1000);
  await visit('autumn', limit - 1000, limit);
  const month = monthOf(limit - 1000);
  await server.run(() => countMonth(writeMonth(month.start)));
  const left = () =>
    server.run(async () => {
      const teams = await Teams.find({ groupId, _id: { in: ['spring', 'autumn'] } });
      const [snapshot] = await GroupStats.find({ 'group._id': groupId });
      return {
        contacts: teams.map(({ _id, fields }) => [_id, !!fields]),
        counted: snapshot?.teams.map(({ _id, fields }) => [_id, !!fields]),
        photos: (await Uploads.find({ groupId })).map(({ teamId }) => teamId),
        chats: (await Messages.find({ 'from.groupId': groupId })).map(({ message }) => message).sort(),
      };
    });
  await server.run(DeleteFunctions.cleanupGroups);
  expect(await left()).toEqual({
    contacts: [
      ['autumn', true],
      ['spring', false],
    ],
    counted: expect.arrayContaining([['spring', false]]),
    photos: ['autumn'],
    chats: ['autumn', 'autumn'],
  });
  // Nobody has come for half a year.
  await server.run(() => Teams.update('autumn', team => void Object.assign(team, { lastUpdated: limit - 1 })));
  await server.run(DeleteFunctions.cleanupGroups);
  expect(await server.run(() => Groups.findOne(groupId))).toBeUndefined();
});

test('a group that can’t be removed keeps no other one', async () => {
  const [damaged = '', whole = ''] = [await add('Ship'), await add('Shore')].sort();
  for (const groupId of [damaged, whole]) await playHalfAYearAgo(groupId);
  vi.spyOn(Groups, 'remove').mockRejectedValueOnce(new Error('Damaged'));
  const left = async () =>
    (await server.run(() => Groups.find({ _id: { in: [damaged, whole] } }))).map(({ _id }) => _id);
  await expect(server.run(DeleteFunctions.cleanupGroups)).rejects.toThrow('Damaged');
  expect(await left()).toEqual([damaged]);
  await server.run(DeleteFunctions.cleanupGroups);
  expect(await left()).toEqual([]);
});

const thisMonth = monthOf(Date.now());
const lastMonth = monthOf(thisMonth.start - 1);
const endOf = ({ end }: Month) => end / 1000 - 1;

test.each([
  ['this month, counted by the nights before', today(), true, [endOf(lastMonth), today()]],
  ['last month, before its night', lastMonth.start / 1000, false, [lastMonth.start / 1000, endOf(thisMonth)]],
])('a group of %s, counts once in each month of its play', async (_name, groupGameDate, isCounted, days) => {
  const groupId = await add(`Long ${groupGameDate}`);
  await play(groupId);
  await server.run(async () => {
    await Groups.update(groupId, group => void Object.assign(group, { groupGameDate }));
    const times = { created: thisMonth.start - 1000, lastUpdated: thisMonth.start + 1000 };
    await Teams.update({ groupId }, team => void Object.assign(team, times));
    for (const { start } of isCounted ? [lastMonth, thisMonth] : []) await countMonth(writeMonth(start));
  });
  await callAs(server, 'adminA', archiveGroup, groupId);
  await server.run(() => countMonth(writeMonth(thisMonth.start)));
  const counted = (await snapshotsOf(groupId)).map(({ group }) => group.groupGameDate);
  expect(counted.sort()).toEqual(days);
});

test('a month that was counted keeps its days when teams come back, and gets their last scores', async () => {
  const groupId = await add('Back');
  await play(groupId);
  const [played, idle] = [`${groupId}Team`, `${groupId}Idle`];
  const day = lastMonth.start + 10 * daySeconds * 1000;
  const change = (changes: object, ...teams: string[]) =>
    Teams.updateMany({ _id: { in: teams } }, team => void Object.assign(team, changes));
  await server.run(async () => {
    await Groups.update(groupId, group => void Object.assign(group, { groupGameDate: day / 1000 }));
    const like = await Teams.findOne(played);
    if (like) await Teams.insert({ ...like, _id: idle });
    await change({ created: day, lastUpdated: day }, played, idle);
    await change({ lastUpdated: day + 1000 }, played);
    await countMonth(writeMonth(lastMonth.start));
    await change({ lastUpdated: thisMonth.start, teamPlayerCount: 7 }, played, idle);
    // The support device leads from now on.
    await Devices.updateMany({ teamId: played }, device => void Object.assign(device, { main: !device.main }));
    await Devices.remove({ teamId: played, main: false });
  });
  await callAs(server, 'adminA', archiveGroup, groupId);
  const snapshots = await snapshotsOf(groupId);
  const months = snapshots.map(({ group, devices }) => [monthOf(group.groupGameDate * 1000).start, devices.length]);
  expect(months.sort()).toEqual([
    [lastMonth.start, 1],
    [thisMonth.start, 0],
  ]);
  const counted = snapshots.flatMap(({ group, teams }) =>
    teams.map(team => [monthOf(group.groupGameDate * 1000).start, team._id, team.lastUpdated, team.teamPlayerCount]),
  );
  expect(counted.sort()).toEqual([
    [lastMonth.start, idle, day, 7],
    [lastMonth.start, played, day + 1000, 7],
    [thisMonth.start, idle, thisMonth.start, 7],
    [thisMonth.start, played, thisMonth.start, 7],
  ]);
});

test('archiving adds no days to a month that was counted, and in which nobody played', async () => {
  const groupId = await add('Later');
  await play(groupId);
  const created = lastMonth.start - 10 * daySeconds * 1000;
  await server.run(async () => {
    await Groups.update(groupId, group => void Object.assign(group, { groupGameDate: lastMonth.start / 1000 }));
    const times = { created, lastUpdated: thisMonth.start };
    await Teams.update({ groupId }, team => void Object.assign(team, times));
  });
  await callAs(server, 'adminA', archiveGroup, groupId);
  const ends = (await snapshotsOf(groupId)).flatMap(({ teams }) => teams.map(({ lastUpdated }) => lastUpdated));
  expect(ends.sort()).toEqual([created, thisMonth.start]);
});

test('a month is counted once its snapshots are taken, not while they fail and are tried again', async () => {
  const night = eachMonth(new Date(lastMonth.end - 1));
  const counted = (next: number) =>
    server.run(async () => {
      // Leased, so that it doesn't run now.
      const lease = `UPDATE jobs SET due = $1, leased = now() + interval '20 seconds' WHERE name = 'month snapshots'`;
      await server.driver.query(lease, [next]);
      return isCounted(lastMonth);
    });
  expect(await counted(night.getTime())).toBe(false);
  expect(await counted(night.getTime() + 2000)).toBe(false);
  expect(await counted(eachMonth(night).getTime())).toBe(true);
  await server.driver.query(`UPDATE jobs SET leased = NULL WHERE name = 'month snapshots'`);
});

test('a removed Location archives its open groups, and goes when none of them is left', async () => {
  await server.run(async () => {
    const location = await Games.findOne('locationB');
    if (location) await Games.insert({ ...location, _id: 'pier' });
  });
  const [first, second] = [await add('P1', 'B', { gameId: 'pier' }), await add('P2', 'B', { gameId: 'pier' })];
  await callAs(server, 'adminB', removeGame, 'pier');
  const archived = () => server.run(() => Groups.count({ _id: { in: [first, second] }, archived: true }));
  await eventually(async () => expect(await archived()).toBe(2));
  const isThere = () => server.run(async () => (await Games.count({ _id: 'pier' })) === 1);
  await server.run(DeleteFunctions.cleanupGames);
  expect(await isThere()).toBe(true);
  await server.run(() => Groups.remove({ 'game._id': 'pier' }));
  await server.run(DeleteFunctions.cleanupGames);
  expect(await isThere()).toBe(false);
});

test('a game that mails its results when it is archived does so once, one mail a language, also when that takes several tries', async () => {
  const groupId = await add('Mailed');
  await play(groupId);
  await server.run(() =>
    Groups.update(groupId, ({ game }) => {
      Object.assign(game.genericProperties, {
        gameTypeSendEndEmail: true,
        gameTypeSendScoresTo: 'fixed',
        gameTypeSendScoresToAddress: { en: 'en@acme.example', de: 'de@acme.example', nl: '' },
      });
    }),
  );
  const mailed = async () => (await keptMails(server)).map(({ to }) => to).filter(to => String(to).includes('@acme'));
  const both = ['de@acme.example', 'en@acme.example'];
  const call = (again: boolean) =>
    runCall(server, { userId: 'adminA', address: 'test' }, archiveGroup, [groupId], 'broken off', { again });
  const silent = vi.spyOn(await server.run(() => storage()), 'put').mockReturnValue(new Promise(() => {}));
  void call(false);
  await eventually(async () => expect((await mailed()).sort()).toEqual(both));
  silent.mockRestore();
  // The leases end, as at the next start.
  await server.driver.query('DELETE FROM turns');
  const failing = vi.spyOn(await server.run(() => storage()), 'put').mockRejectedValue(new Error('away'));
  expect(await call(true)).toContain('Logs archiving error');
  failing.mockRestore();
  expect(await callAs(server, 'adminA', archiveGroup, groupId)).toMatchObject({ status: 200 });
  await eventually(async () =>
    expect(await server.driver.query(`SELECT name FROM jobs WHERE kind IN ('scores mail', 'mail')`)).toEqual([]),
  );
  expect((await mailed()).sort()).toEqual(both);
});

test('teams that play after a try that failed get their results at the next one, and the others none again', async () => {
  const groupId = await add('Season of mails');
  await play(groupId);
  await server.run(() =>
    Groups.update(groupId, ({ game }) => void Object.assign(game.genericProperties, { gameTypeSendEndEmail: true })),
  );
  const before = (await keptMails(server)).length;
  const mailed = async () => (await keptMails(server)).slice(before).map(({ to }) => to);
  const failing = vi.spyOn(await server.run(() => storage()), 'put').mockRejectedValue(new Error('away'));
  expect(await callAs(server, 'adminA', archiveGroup, groupId)).toMatchObject({ status: 502 });
  failing.mockRestore();
  await expect.poll(mailed).toEqual(['a@team.example']);
  await server.run(async () => {
    const like = await Teams.findOne(`${groupId}Team`);
    const fields = { email: 'late@team.example', hasEmail: true };
    if (like) await Teams.insert({ ...like, _id: `${groupId}Late`, lastUpdated: Date.now(), fields });
  });
  expect(await callAs(server, 'adminA', archiveGroup, groupId)).toMatchObject({ status: 200 });
  await expect.poll(mailed).toEqual(['a@team.example', 'late@team.example']);
});
