import { expect, onTestFinished, test } from 'vitest';
import type { PlayedDevice, PlayedTeam } from './statistics.ts';
import { type CountedSnapshot, findMaxConcurrentUsersCount, usageOfDays } from './usage-days.ts';

const time = (text: string) => new Date(text).getTime();
const used = (created: string, lastUpdated: string) => ({ created: time(created), lastUpdated: time(lastUpdated) });
const team = (...times: Parameters<typeof used>) => used(...times) as PlayedTeam;
const device = (...times: Parameters<typeof used>) => used(...times) as PlayedDevice;
const snapshot = (teams: PlayedTeam[], more: Partial<CountedSnapshot> = {}): CountedSnapshot => ({
  group: {},
  teams,
  devices: [],
  ...more,
});

test.each([
  ['a night', '2022-06-10 23:50', '2022-06-11 00:30', 'Jun 2022', [10]],
  ['four days', '2022-06-10 12:00', '2022-06-13 12:00', 'Jun 2022', [10, 12, 13]],
  ['four days of the year before', '2021-05-10 12:00', '2021-05-13 12:00', 'May 2021', [10, 11, 12, 13]],
  ['days before the change', '2022-05-30 12:00', '2022-06-03 12:00', 'May 2022', [30, 31]],
  ['the same days after the change', '2022-05-30 12:00', '2022-06-03 12:00', 'Jun 2022', [1, 2, 3]],
  ['a team that never played', '2022-06-10 12:00', '2022-06-10 12:00', 'Jun 2022', []],
  ['a last sign of life at midnight', '2022-06-10 12:00', '2022-06-12 00:00', 'Jun 2022', [10, 12]],
])('%s (%s to %s) counts in %s on %j', (_what, created, lastUpdated, period, days) => {
  const usage = usageOfDays(period, [snapshot([team(created, lastUpdated)])]);
  expect(usage.flatMap(({ teamsCount }, i) => (teamsCount ? [i + 1] : []))).toEqual(days);
});

test('a customer anywhere reads the days that the bill counts', () => {
  const figures = () => usageOfDays('Jun 2022', [snapshot([team('2022-06-10T23:50Z', '2022-06-13T00:30Z')])]);
  const onServer = figures();
  onTestFinished(() => {
    process.env.TZ = 'UTC';
  });
  for (const zone of ['Pacific/Auckland', 'America/Los_Angeles']) {
    process.env.TZ = zone;
    expect(new Date().getTimezoneOffset()).not.toBe(0);
    expect(figures()).toEqual(onServer);
  }
});

test('a day tells its teams in their order, the prepaid ones, and the devices that count as users', () => {
  const teams = [team('2024-03-05 11:00', '2024-03-05 13:00'), team('2024-03-05 10:00', '2024-03-05 12:00')];
  const prepaid = [team('2024-03-05 11:30', '2024-03-05 12:30')];
  const devices = Array.from({ length: 10 }, (_, i) => device('2024-03-05 11:00', `2024-03-05 1${i < 2 ? 1 : 4}:01`));
  const ofDay = (count: number) =>
    usageOfDays('Mar 2024', [
      snapshot(teams, { devices: devices.slice(0, count) }),
      snapshot(prepaid, { group: { groupPaymentMethod: 'prepaid' } }),
    ])[4];
  expect(ofDay(10)).toMatchObject({
    date: '5 Mar 2024',
    teams: [{ created: time('2024-03-05 10:00') }, { length: 2 * 3_600_000 }, {}],
    teamsCount: 3,
    prepaid: 1,
    supportDevices: 10,
    concurrentUsers: 4,
  });
  expect(ofDay(6)).toMatchObject({ supportDevices: 6, concurrentUsers: 3 });
});

test('a month without usage has all its days', () => {
  const days = usageOfDays('Feb 2024', []);
  expect(days).toHaveLength(29);
  expect(days[28]).toEqual({
    date: '29 Feb 2024',
    teams: [],
    teamsCount: 0,
    prepaid: 0,
    supportDevices: 0,
    concurrentUsers: 0,
  });
  expect(usageOfDays('planning', [])).toEqual([]);
});

test.each([
  [[], 0],
  [[[10, 10]], 0],
  [
    [
      [10, 20],
      [20, 30],
    ],
    1,
  ],
  [
    [
      [10, 20],
      [15, 30],
    ],
    2,
  ],
  [
    [
      [0, 9],
      [1, 3],
      [2, 5],
      [4, 6],
      [7, 8],
    ],
    3,
  ],
])('of %j at most %i are open at once', (intervals: number[][], most) => {
  expect(findMaxConcurrentUsersCount(intervals.map(([start = 0, end = 0]) => ({ start, end })))).toBe(most);
});
