import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import '../all.server.ts';
import { daySeconds, today } from '../places/game-day.ts';
import { DeleteFunctions } from '../played/delete-functions.server.ts';
import { countMonth } from '../played/month-snapshots.server.ts';
import { GroupStats, Groups, PrepaidTransactions, Teams } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { readMonth, writeMonth } from './months.ts';
import { Pricing } from './pricing.ts';
import { snapshotOf } from './snapshots.ts';
import type { GroupStatsSnapshot } from './statistics.ts';
import { getPrepaidTransactions } from './statistics-operations.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

const seen = async (userId: string | null, ...args: unknown[]) => readAs(server, userId, 'GroupStats', ...args);
const names = async (userId: string | null, ...args: unknown[]) => {
  const { GroupStats: snapshots = [], Groups: groups = [] } = await seen(userId, ...args);
  return [
    ...(snapshots as GroupStatsSnapshot[]).map(({ group }) => group.groupName),
    ...groups.map(({ _id }) => _id),
  ].sort();
};

test.each([
  ['Mar 2024', Date.UTC(2024, 2, 1), Date.UTC(2024, 3, 1)],
  ['Dec 2026', Date.UTC(2026, 11, 1), Date.UTC(2027, 0, 1)],
])('%s is a month', (text, start, end) => {
  expect(readMonth(text)).toEqual({ start, end });
  expect([writeMonth(start), writeMonth(end - 1)]).toEqual([text, text]);
});

/** The teams of groupA: one of March, one of February that still played in March, and one that never played. */
async function playForMonths(): Promise<void> {
  const times = {
    teamA: [Date.UTC(2024, 2, 10), Date.UTC(2024, 2, 12)],
    teamA2: [Date.UTC(2024, 1, 20), Date.UTC(2024, 2, 2)],
    idle: [Date.UTC(2024, 2, 10), Date.UTC(2024, 2, 10)],
  };
  await server.run(async () => {
    const like = await Teams.findOne('teamA');
    if (like) await Teams.insert({ ...like, _id: 'idle' });
    for (const [teamId, [created = 0, lastUpdated = 0]] of Object.entries(times)) {
      await Teams.update(teamId, team => void Object.assign(team, { created, lastUpdated }));
    }
  });
}

test('a month counts the groups that are played for longer, each once, with the teams of that month', async () => {
  await playForMonths();
  const snapshots = () => server.run(() => GroupStats.find({}));
  await server.run(() => countMonth('Mar 2024'));
  await server.run(() => countMonth('Mar 2024'));
  const [snapshot, ...others] = await snapshots();
  expect(others).toEqual([]);
  expect(snapshot).toMatchObject({
    group: { _id: 'groupA', groupGameDate: Date.UTC(2024, 2, 31, 23, 59, 59) / 1000 },
    teams: [{ _id: 'teamA2' }, { _id: 'teamA' }],
  });
  expect(await server.run(() => DeleteFunctions.interimGroupStats('none', 'Mar 2024'))).toMatchObject({ status: 404 });
});

test.each(['America/New_York', 'UTC', 'Pacific/Auckland'])(
  'in %s a game of the first day counts in its month',
  async zone => {
    vi.stubEnv('TZ', zone);
    onTestFinished(() => void vi.unstubAllEnvs());
    const played = { created: new Date(2025, 2, 1, 15).getTime(), lastUpdated: new Date(2025, 2, 1, 17).getTime() };
    const counted = await server.transaction(async () => {
      const [group, team] = [await Groups.findOne('groupB'), await Teams.findOne('teamB')];
      if (!group || !team) throw new Error('The world lacks groupB.');
      const dated = { ...group, groupGameDate: Date.UTC(2025, 2, 1) / 1000 };
      const id = await GroupStats.insert(snapshotOf(dated, [{ ...team, ...played }], []));
      const days = await Promise.all(['Feb 2025', 'Mar 2025'].map(month => Pricing.getGroupStatsForMonth(month)));
      await GroupStats.remove(id);
      return days.flat().flatMap(({ date, teamsCount }) => (teamsCount ? [date] : []));
    });
    expect(counted).toEqual(['1 Mar 2025']);
  },
);

test('statistics show a month to its customer, without what they don’t count', async () => {
  const [snapshot] = (await seen('adminA', 'Mar 2024', null, null, 'acme')).GroupStats as GroupStatsSnapshot[];
  expect(snapshot).toEqual({
    _id: expect.any(String),
    gameDay: Date.UTC(2097, 4, 1) / 1000,
    group: {
      _id: 'groupA',
      groupName: 'groupA',
      // In every time zone a day of March.
      groupGameDate: Date.UTC(2024, 2, 31) / 1000,
      game: { _id: 'locationA', gameName: { en: 'Town A' } },
    },
    teams: [
      { _id: 'teamA2', teamName: 'teamA2', created: expect.any(Number), lastUpdated: expect.any(Number) },
      { _id: 'teamA', teamName: 'teamA', created: expect.any(Number), lastUpdated: expect.any(Number) },
    ],
    devices: [],
  });
  expect(await names('adminA', 'May 2024')).toEqual([]);
  expect(await names('root', 'Mar 2024', null, null, 'acme')).toEqual(['groupA']);
  expect((await seen('hostA', null, 'groupA', null, 'acme')).GroupStats).toMatchObject([
    { teams: [{ teamName: 'teamA2', properties: [{ _id: 'scoreA' }] }, {}] },
  ]);
});

test.each<[string | null, ...unknown[]]>([
  [null, 'Mar 2024', null, null, 'acme'],
  ['playerA', 'Mar 2024', null, null, 'acme'],
  ['playerA', null, 'groupA', null, 'acme'],
  ['leaderA', 'Mar 2024', null, null, 'acme'],
  ['hostA', null, 'otherA', null, 'acme'],
  ['apiA', 'planning', null, null, 'acme'],
  ['adminB', 'Mar 2024', null, null, 'acme'],
  ['adminB', null, 'groupA', null, 'acme'],
  ['leaderB', null, 'groupA', null, 'bolt'],
])('statistics show nothing to %s of %j %j', async (...args) => {
  expect(await names(...args)).toEqual([]);
});

test('the planning shows one page of the customer’s coming groups, by billing tag', async () => {
  await server.run(async () => {
    const like = await Groups.findOne('groupA');
    if (!like) throw new Error('The world lacks groupA.');
    for (const [name, days, tags] of [
      ['today', 0, {}],
      ['soon', 1, { groupBillingTag: 'spring' }],
      ['later', 2, { game: { ...like.game, gameBillingTag: 'spring' } }],
      ['past', -2, { groupBillingTag: 'spring' }],
      ['archived', 3, { archived: true }],
    ] as const) {
      await Groups.insert({ ...like, ...tags, _id: name, groupName: name, groupGameDate: today() + days * daySeconds });
    }
    await Groups.remove({ _id: { in: ['groupA', 'otherA'] } });
  });
  const page = (itemsPerPage: number, page: number, billingTag = 'all') =>
    names('adminA', 'planning', null, { itemsPerPage, page, billingTag }, 'acme');
  expect(await page(25, 0)).toEqual(['later', 'soon', 'today']);
  expect([await page(2, 0), await page(2, 1), await page(2, 2)]).toEqual([['soon', 'today'], ['later'], []]);
  expect([await page(25, 0, 'spring'), await page(25, 0, 'untagged')]).toEqual([['later', 'soon'], ['today']]);
});

test('groups that were paid for when they were made show in their month, to their customer and the staff', async () => {
  await server.run(async () => {
    const paid = { groupId: 'gone', userCount: 3 };
    await PrepaidTransactions.insert({
      ...paid,
      groupName: 'a',
      partition: 'acme',
      created: new Date('2024-03-31T23:59Z'),
    });
    await PrepaidTransactions.insert({ ...paid, groupName: 'b', partition: 'bolt', created: new Date('2024-03-01') });
    await PrepaidTransactions.insert({ ...paid, groupName: 'c', partition: 'acme', created: new Date('2024-04-01') });
    const tagged = { ...paid, groupId: 'later', groupName: 'd', partition: 'acme' };
    await PrepaidTransactions.insert({ ...tagged, created: new Date('2024-04-02') });
  });
  const paid = async (userId: string, customer?: string) =>
    (await callAs(server, userId, getPrepaidTransactions, 'Mar 2024', customer)).map(one => one.groupName).sort();
  expect([await paid('adminA'), await paid('adminA', 'acme'), await paid('adminA', 'bolt')]).toEqual([
    ['a'],
    ['a'],
    [],
  ]);
  expect([await paid('root'), await paid('root', 'acme')]).toEqual([['a', 'b'], ['a']]);

  const ofTag = async (tag?: string) =>
    (await callAs(server, 'adminA', getPrepaidTransactions, 'Apr 2024', null, tag)).map(one => one.groupName).sort();
  expect([await ofTag(), await ofTag('spring'), await ofTag('untagged')]).toEqual([['c', 'd'], ['d'], ['c']]);
});
