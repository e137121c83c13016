import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { mailsOut } from '#allowances.ts';
import { keptMails } from '#platform/server/mail.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import { duplicateGameType } from '../content/copying-operations.ts';
import { noteStranger } from '../office/strangers.server.ts';
import { groupsToPlay } from '../play/groups-to-play.server.ts';
import type { Team } from '../play/teams.ts';
import { AccessCodes, BillingTags, Games, Groups, PrepaidTransactions, Teams } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { freshAccessCode } from './access-codes.ts';
import { activateGroup } from './activation.server.ts';
import { addGroup, addGroupsBatch, EmailNotification, toggleGroupLock, updateGroup } from './group-operations.ts';
import { type Group, todaysFirst } from './groups.ts';
import { updateGame } from './location-operations.ts';

const today = Date.UTC(2097, 4, 1) / 1000;
const day = 24 * 60 * 60;

let server: Server;
beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: today * 1000 + 1 });
  server = await testServer({
    settings: {
      public: { app: 'trovel', SERVER_URL: 'https://games.example' },
      private: { MAIL_ADMIN: 'operator@games.example', MAIL_FROM: 'Games <mail@games.example>' },
    },
  });
  await makeWorld(server);
});
afterAll(async () => {
  await server.close();
  vi.useRealTimers();
});

const request = {
  gameId: 'locationA',
  groupGameDate: '02-05-2097',
  groupLanguages: ['en'],
  groupTeamCount: 5,
};

const add = (attributes: Record<string, unknown>, who = 'adminA') =>
  callAs(server, who, addGroup, { ...request, ...attributes });
const read = async (groupId: string) => {
  const group = await server.run(() => Groups.findOne(groupId));
  if (!group) throw new Error(`There is no group ${groupId}.`);
  return group;
};

let noticed = 0;
beforeEach(async () => {
  noticed = (await keptMails(server)).length;
});
/** The notices to the operator that came since the test began. */
const expectNotices = (...texts: string[]) =>
  eventually(async () => {
    const mails = (await keptMails(server)).slice(noticed);
    expect(mails).toHaveLength(texts.length);
    for (const text of texts)
      expect(
        mails.some(({ html }) => html?.includes(text)),
        text,
      ).toBe(true);
  });

test('a group belongs to the Location’s customer, with its login, codes and tokens, whoever makes it', async () => {
  const groupId = await add({ groupName: ' Tour ', groupBillingTag: 'Spring', gameLinks: [] }, 'root');
  const group = await read(groupId);
  expect(group).toMatchObject({
    _groupId: ['acme', 'TrovelRoot'],
    groupName: 'Tour',
    groupGameDate: today + day,
    groupGameCode: group.groupAccessCode,
    groupIsTest: false,
    hasRandomLocations: false,
    createdBy: 'admin',
    user: 'root',
    game: { _id: 'locationA', gameName: { en: 'Town A' }, properties: [{ value: 0 }] },
  });
  expect(group.groupAccessCode).toMatch(/^[A-Z0-9]{6}$/);
  const { logToken, publicToken } = group;
  expect([logToken, publicToken]).toEqual([
    expect.stringMatching(/^[0-9a-f]{64}$/),
    expect.not.stringMatching(`${logToken}`),
  ]);
  expect(await server.run(() => Users.find({ groupId }))).toMatchObject([
    { username: 'Tour', group: 'acme', _groupId: ['acme', 'TrovelRoot'], roles: [{ role: 'group' }] },
  ]);
  expect(await server.run(() => AccessCodes.find({ groupId }, { sort: { isHost: 1 } }))).toMatchObject([
    { accessCode: group.groupAccessCode, groupName: 'Tour' },
    { accessCode: group.groupHostCode, isHost: true },
  ]);
  expect(await server.run(() => BillingTags.findOne(group.groupBillingTag ?? ''))).toMatchObject({
    name: 'Spring',
    _groupId: ['acme', 'TrovelRoot'],
  });
});

test('spreadsheet programs leave the codes of groups as they are', async () => {
  // Each 25th code that is drawn at random may look like a number or a day.
  const codes = await server.run(() => Promise.all(Array.from({ length: 500 }, freshAccessCode)));
  expect(codes.filter(code => /^\d+[A-Z]+\d+$/.test(code))).toEqual([]);
});

test('a Location that the staff copied to a customer makes groups of that customer, who also gets their tags', async () => {
  await callAs(server, 'root', duplicateGameType, 'typeA', 'en', 'acme', true, true);
  const copied = await server.run(() => Games.findOne({ user: 'root' }));
  const groupId = await add({ groupName: 'Copied', gameId: copied?._id });
  expect(await read(groupId)).toMatchObject({ _groupId: ['acme', 'TrovelRoot'] });
  expect(await server.run(() => Users.findOne({ groupId }))).toMatchObject({ group: 'acme' });
  await callAs(server, 'root', updateGame, copied?._id ?? '', { gameBillingTag: 'Autumn' });
  const tag = await server.run(() => BillingTags.findOne({ name: 'Autumn' }));
  expect(tag?._groupId).toEqual(['acme', 'TrovelRoot']);
});

const notOffered = 'You have provided a language that is not available for this location [fr,nl]';
const past = 'Unauthorized action - Cannot create a group with a game date in the past';
const invalid = 'Unauthorized action - Cannot create a group with an invalid game date';
const noCount = 'You must provide either the number of Teams (teamCount) or Players (playerCount)';
const prepaid = { groupPaymentMethod: 'prepaid' };

test.each<[Record<string, unknown>, number, string]>([
  [{ groupName: '  ' }, 422, 'Name of your Group cannot be empty'],
  [
    { groupName: 'x'.repeat(51) },
    422,
    'Name of your Group must contain a minimum of 1 and a maximum of 50 characters.',
  ],
  [{ groupName: 'groupA' }, 302, 'There’s already a group with this name. Choose another one.'],
  [{ groupName: 'PlayerB' }, 302, 'Username already exists'],
  [{ groupGameDate: '29-04-2097' }, 302, past],
  [{ groupGameDate: 'tomorrow' }, 302, invalid],
  [{ groupLanguages: [] }, 422, 'You must provide a Languages Array'],
  [{ gameId: 'locationB' }, 422, 'Invalid location ID'],
  [{ groupLanguages: ['en', 'fr', 'nl'] }, 422, notOffered],
  [{ groupTeamCount: 0 }, 422, noCount],
  [{ groupTeamCount: '' }, 422, noCount],
  [{ groupTeamCount: -2 }, 422, 'The number of Teams / Players has to be a minimum of 1.'],
  [{ groupValidity: 'ever' }, 422, 'Invalid value for Group validity.'],
  [{ groupPaymentMethod: 'cash' }, 422, 'Invalid value for Payment Method.'],
  [prepaid, 422, "Prepayment of Groups is only supported when using 'enforceTeamCount'"],
])('a group with %j is refused, and nothing of it stays', async (attributes, code, reason) => {
  const count = () => server.run(async () => [await Groups.count(), await Users.count(), await AccessCodes.count()]);
  const before = await count();
  await expect(add({ groupName: 'Refused', ...attributes })).rejects.toMatchObject({ code, reason });
  expect(await count()).toEqual(before);
});

test('a game that mails its teams makes them tell an address; a prepaid group is booked at once', async () => {
  const mail = (gameTypeSendScoresTo: 'fixed' | 'participants') =>
    server.run(() =>
      Games.update('locationA', ({ genericProperties }) => {
        Object.assign(genericProperties, { gameTypeSendEndEmail: true, gameTypeSendScoresTo });
      }),
    );
  await mail('participants');
  const groupId = await add({ groupName: 'Mailed', ...prepaid, enforceTeamCount: true });
  expect((await read(groupId)).groupFields).toEqual(['email']);
  await mail('fixed');
  expect(await read(await add({ groupName: 'Quiet' }))).not.toHaveProperty('groupFields');
  expect(await server.run(() => PrepaidTransactions.find({ groupId }))).toMatchObject([
    { groupName: 'Mailed', userCount: 5 },
  ]);

  const change = (attributes: object) =>
    callAs(server, 'adminA', updateGroup, { ...request, groupName: 'Mailed', groupId, ...attributes });
  expect(await change({ letItSnow: true })).toBe(1);
  expect(await read(groupId)).toMatchObject({ letItSnow: true, enforceTeamCount: true, groupPaymentMethod: 'prepaid' });
  await expect(change({ groupTeamCount: 6 })).rejects.toMatchObject({ code: 302 });
  await expect(change({ groupGameDate: '03-05-2097' })).rejects.toMatchObject({ code: 302 });
});

test('a batch is numbered and shares a new tag; a taken number stops it, a refused one stops only itself', async () => {
  const batch = (attributes: Record<string, unknown>, count: unknown, start?: unknown) =>
    callAs(server, 'adminA', addGroupsBatch, { ...request, ...attributes }, count, start);
  const names = async (groupIds: string[]) => Promise.all(groupIds.map(async id => (await read(id)).groupName));
  const trips = await batch({ groupName: 'Trip', groupBillingTag: 'Trips' }, '2', '7');
  expect(await names(trips)).toEqual(['Trip_B_7', 'Trip_B_8']);
  const [tag, ...others] = await server.run(() => BillingTags.find({ name: 'Trips' }));
  expect([others, await Promise.all(trips.map(async id => (await read(id)).groupBillingTag))]).toEqual([
    [],
    [tag?._id, tag?._id],
  ]);
  await expect(batch({ groupName: 'Trip' }, 3, 5)).rejects.toMatchObject({ code: 302 });
  expect(await server.run(() => Groups.findOne({ groupName: 'Trip_B_5' }))).toBeUndefined();
  await expect(batch({ groupName: 'Trip' }, 101)).rejects.toMatchObject({ reason: 'Max Batch Groups count is 100' });

  await server.run(() => Users.insert({ _id: 'namesake', username: 'Hike_B_2' }));
  await expect(batch({ groupName: 'Hike' }, 3)).rejects.toMatchObject({ reason: 'Username already exists' });
  expect(await server.run(() => Groups.count({ groupName: { in: ['Hike_B_1', 'Hike_B_3'] } }))).toBe(2);
});

test('the operator hears of crowds that come today', async () => {
  const groupId = await add({ groupName: '<i>Fair', groupGameDate: '01-05-2097', groupTeamCount: 10 });
  await add({ groupName: 'Trial', groupGameDate: '01-05-2097', groupIsTest: true });
  const change = (groupTeamCount: number) =>
    callAs(server, 'adminA', updateGroup, {
      groupId,
      groupName: '<i>Fair',
      groupGameDate: '01-05-2097',
      groupTeamCount,
    });
  await change(12);
  await change(11);
  await expectNotices('The group has 10 concurrent', 'The group has 12 concurrent');
  expect((await keptMails(server)).at(-1)).toMatchObject({
    from: '"Trovel Platform" <mail@games.example>',
    to: 'operator@games.example',
    html: expect.stringContaining("A Group, '&#60;i&#62;Fair' was just"),
    subject: 'ACTION REQUIRED | Check scaling for trovel (https://games.example)',
  });
  // Whom the operator doesn't know can't bury them.
  await server.run(() => noteStranger('bolt', '4.4.4.4'));
  const crowd = { gameId: 'locationB', groupName: 'Crowd', groupGameDate: '01-05-2097' };
  const other = await add(crowd, 'adminB');
  for (let groupTeamCount = 6; groupTeamCount < mailsOut.notices + 20; groupTeamCount++)
    await callAs(server, 'adminB', updateGroup, { ...request, ...crowd, groupId: other, groupTeamCount });
  await expectNotices(...Array(2 + mailsOut.notices).fill('The group has'));
  // Neither can visitors who start games themselves, nor do they keep the operator from hearing of the customer's groups.
  const visitors = { groupName: 'Lobby', groupTeamCount: 1, lobbyGroup: true };
  for (let i = 0; i < mailsOut.notices + 5; i++) await server.run(() => EmailNotification(visitors));
  await change(13);
  await expectNotices(...Array(3 + 2 * mailsOut.notices).fill('The group has'));
});

test('an update keeps the name, the codes and the game; test groups stay such', async () => {
  const groupId = await add({ groupName: 'Kept' });
  const before = await read(groupId);
  const change = (attributes: object) =>
    callAs(server, 'adminA', updateGroup, { ...request, groupName: 'Kept', groupId, ...attributes });
  await expect(change({ groupName: 'Other' })).rejects.toMatchObject({
    reason: 'Name of your Group cannot be updated - stick with Kept',
  });
  await change({ groupIsReview: true, gameName: { en: 'Other' }, groupGPX: null, groupHostCode: 'MINE00' });
  expect(await read(groupId)).toEqual({
    ...before,
    groupIsReview: true,
    groupIsTest: true,
    groupGPX: null,
    lastUpdated: expect.any(Number),
  });
  await expect(change({})).rejects.toMatchObject({
    reason: "Unauthorized action - Cannot update an existings Groups 'test' mode.",
  });
});

test('a group for one time ends with the day after its first team was made, on the player’s own calendar', async () => {
  const activated = async (groupName: string, groupValidity: string) => {
    const groupId = await add({ groupName, groupValidity, groupGameDate: '01-12-2097' });
    await server.transaction(async () => activateGroup(await read(groupId), '30-04-2097'));
    return read(groupId);
  };
  expect(await activated('Once', 'onetime_until')).toMatchObject({ activated: true, groupGameDate: today });
  expect(await activated('Often', 'until')).toMatchObject({
    activated: true,
    groupGameDate: Date.UTC(2097, 11) / 1000,
  });
  await expectNotices("'Once'");
});

test('the game leader locks and unlocks the group; two who lock it at once have it locked', async () => {
  for (const locked of [true, false]) {
    await callAs(server, 'hostA', toggleGroupLock, 'groupA');
    expect(await read('groupA')).toMatchObject({ locked });
  }
  for (const who of ['hostA', 'leaderA']) await callAs(server, who, toggleGroupLock, 'groupA', true);
  expect(await read('groupA')).toMatchObject({ locked: true });
  await callAs(server, 'hostA', toggleGroupLock, 'groupA', false);
});

test('a game leader finds the games of today, wherever that is, and those that are played late', async () => {
  // It is the evening of the day before in America.
  await add({ groupName: 'Denver', groupGameDate: '30-04-2097' });
  const made = { groupGameDate: '20-05-2097', groupValidity: 'onetime_until' };
  const auckland = await add({ groupName: 'Auckland', ...made });
  await add({ groupName: 'Planned', ...made });
  const late = await add({ groupName: 'Late', groupGameDate: '01-05-2097' });
  const over = await add({ groupName: 'Over', groupGameDate: '01-05-2097' });
  const camp = await add({ groupName: 'Camp', groupGameDate: '01-05-2097' });
  // Guests who booked for a day may play on later ones, too.
  const booked = await add({ groupName: 'Booked', groupGameDate: '30-05-2097' });
  await server.transaction(async () => {
    await activateGroup(await read(auckland), '02-05-2097');
    for (const [groupId, hours, begun] of [
      [late, 2, 3],
      [over, 30, 33],
      // In the morning of its third day nobody has played for long.
      [camp, 25, 47],
    ] as const) {
      await Groups.update(
        groupId,
        group => void Object.assign(group, { groupGameDate: today - 9 * day, activated: true }),
      );
      const [lastUpdated, playsSince = 0] = [hours, begun].map(ago => Date.now() - ago * 3_600_000);
      // Its players have looked at the game on the day before.
      const before = playsSince - day * 1000;
      const like = { ...((await Teams.findOne('teamA')) as Team), created: before, firstSeen: before };
      // The camp began before an update to this version.
      const begins = groupId !== camp && { playsSince };
      await Teams.insert({ ...like, _id: `team ${hours}`, groupId, lastUpdated, ...begins } as Team);
    }
    await Groups.update(booked, group => void Object.assign(group, { bookedDay: today }));
  });
  const listed = JSON.stringify(await readAs(server, 'leaderA', 'Groups'));
  const names = ['Denver', 'Auckland', 'Planned', 'Late', 'Over', 'Camp', 'Booked'];
  const found = names.filter(name => listed.includes(name));
  expect(found).toEqual(['Denver', 'Auckland', 'Late', 'Camp', 'Booked']);
  const { Groups: all = [] } = await readAs(server, 'leaderA', 'Groups');
  const sorted = (all as unknown as Group[]).toSorted(todaysFirst(today)).map(({ groupName }) => groupName);
  expect(sorted.filter(name => name !== 'Camp' && names.includes(name))).toEqual([
    'Booked',
    'Auckland',
    'Late',
    'Denver',
  ]);
  // What is played stays in a short list, whatever is planned.
  const short = JSON.stringify(await readAs(server, 'leaderA', 'Groups', null, null, 2, 365));
  expect(names.filter(name => short.includes(name))).toEqual(['Late', 'Camp']);

  // Corrections reach the same ones, as long as a team hasn't ended its game.
  // A game that guests have opened from home is dated before the day on which they come.
  await server.run(() => Groups.update(booked, group => void Object.assign(group, { groupGameDate: today - 2 * day })));
  const corrected = () =>
    server.run(async () => {
      const names: string[] = [];
      for await (const { groupName } of groupsToPlay()) names.push(groupName);
      return names.filter(name => ['Denver', 'Late', 'Over', 'Camp', 'Booked'].includes(name)).sort();
    });
  expect(await corrected()).toEqual(['Booked', 'Camp', 'Denver', 'Late']);
  await server.run(() => Teams.update('team 2', team => void Object.assign(team, { placesAtEnd: {} })));
  expect(await corrected()).toEqual(['Booked', 'Camp', 'Denver']);

  // Which groups are old is known by now; who plays in them is asked each time.
  await server.run(() => Teams.update('team 30', team => void Object.assign(team, { lastUpdated: Date.now() })));
  expect(JSON.stringify(await readAs(server, 'leaderA', 'Groups'))).toContain('"Over"');
});

test('each role reads the groups that it covers, with the fields of its screens', async () => {
  const groups = async (who: string, ...args: unknown[]) => (await readAs(server, who, 'Groups', ...args)).Groups ?? [];
  const secrets = /HOST|CODE|loggroup|publicgroup|water/;

  const [own, ...others] = await groups('playerA', 'locationA', 'otherA', null, null, 'acme');
  expect([own?._id, others]).toEqual(['groupA', []]);
  expect(own).toMatchObject({ groupName: 'groupA', game: { gameName: { en: 'Town A' }, properties: [{ value: 0 }] } });
  expect(JSON.stringify(own)).not.toMatch(secrets);

  const [led] = await groups('hostA', null, 'groupA', 50, 1, 'acme');
  expect(led).toMatchObject({ groupAccessCode: 'CODEgroupA', game: { actions: [{ _id: 'questionA' }] } });
  expect(JSON.stringify(led)).not.toMatch(/HOST|publicgroup/);
  expect(await groups('hostA', null, 'otherA', 50, 1, 'acme')).toEqual([]);
  expect(await groups('leaderA', null, 'groupB', 50, 1, 'bolt')).toEqual([]);

  const listed = async (limit: number, days: number) =>
    (await groups('leaderA', null, null, limit, days, 'acme')).map(group => group._id);
  expect(await listed(50, 1)).toEqual(expect.arrayContaining(['groupA', 'otherA']));
  expect(await listed(1, 1)).toHaveLength(1);
  // The leader's own groups stand before the games that visitors start.
  const [next = ''] = await listed(1, 1);
  const startedByVisitors = (lobbyGroup: boolean) =>
    server.run(() => Groups.update(next, group => void Object.assign(group, { lobbyGroup })));
  await startedByVisitors(true);
  expect(await listed(1, 1)).not.toEqual([next]);
  await startedByVisitors(false);
  expect((await listed(50, 365)).length).toBeGreaterThan((await listed(50, 1)).length);
  expect(JSON.stringify(await groups('leaderA'))).not.toMatch(secrets);

  const edited = await groups('adminA', 'locationA', 'groupA', null, null, 'acme');
  expect(edited.filter(group => group._id === 'groupA').map(group => JSON.stringify(group).includes('water'))).toEqual([
    false,
    true,
  ]);
  expect(await groups('adminA', 'locationB', 'groupB', null, null, 'bolt')).toEqual([]);

  await server.run(() => Users.update('adminA', ({ roles }) => void roles?.push({ role: 'gameleader' })));
  const listedForBoth = (await groups('adminA', null, null, 50, 1, 'acme')).map(group => group._id);
  expect(listedForBoth).toEqual(expect.arrayContaining(['groupA', 'otherA']));
  expect(await groups('adminA', null, 'groupA', 50, 1, 'acme')).toEqual([led]);
});
