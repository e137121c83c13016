/*
 * Checks the calculations behind the statistics pages: months and dates as text, the sums of a
 * month, which groups count as played on a day, and which snapshot of a group tells. The snapshots
 * are built by hand with just the fields these functions read.
 */
import { expect, test } from 'vitest';
import type { GroupStatsSnapshot } from '#model/office/statistics.ts';
import type { UsageDay } from '#model/office/usage-days.ts';
import { inNumbers, months, readDay } from './periods.ts';
import { fullestSnapshot, playedOn } from './played-groups.ts';
import { sumUp } from './usage-sums.ts';

test('the months go back to January 2016', () => {
  // Ten full years of 12 months and the 12 of 2026 make 132. The 21st keeps the month the same in
  // UTC whatever the time zone of the machine.
  const all = months(new Date(2026, 11, 21));
  expect([all.length, all[0], all[1], all.at(-1)]).toEqual([132, 'Dec 2026', 'Nov 2026', 'Jan 2016']);
  expect([inNumbers('1 Mar 2027', '/'), inNumbers('21 Dec 2026')]).toEqual(['01/03/2027', '21122026']);
});

test('a month adds up all its days, also those without users at the same time', () => {
  const day = (teamsCount: number, prepaid: number, concurrentUsers: number): UsageDay => ({
    date: '',
    teams: [],
    supportDevices: 0,
    teamsCount,
    prepaid,
    concurrentUsers,
  });
  const days = [day(5, 2, 14), day(3, 0, 8), day(0, 0, 0)];
  // The total is 8 teams - 2 prepaid + 4 newly prepaid = 10; only the day with 14 users exceeds
  // the capacity of 10, by 4.
  expect(sumUp(days, 10, 4)).toEqual({ teams: 8, prepaid: 2, concurrentUsers: 22, overCapacity: 4, total: 10 });
  expect(sumUp(days, 10, undefined).total).toBeUndefined();
});

const time = (text: string) => new Date(`2024-03-${text}`).getTime();
/**
 * `more` goes into the group, not the snapshot, so a gameDay has to be added outside. The game day
 * is 4 March, in seconds.
 */
const snapshot = (_id: string, times: [string, string][], more: object = {}) =>
  ({
    _id,
    group: { _id: 'group', groupGameDate: Date.UTC(2024, 2, 4) / 1000, ...more },
    teams: times.map(([created, lastUpdated]) => ({ created: time(created), lastUpdated: time(lastUpdated) })),
  }) as unknown as GroupStatsSnapshot;

test('a day shows the groups in use from their first to their last day', () => {
  const snapshots = [
    snapshot('long', [['03 18:00', '05 01:00']]),
    snapshot('early', [
      ['02 10:00', '04 12:00'],
      ['02 11:00', '02 11:00'],
    ]),
    snapshot('unused', [['01 10:00', '01 10:00']]),
    snapshot('test', [['03 18:00', '05 01:00']], { groupIsTest: true }),
    snapshot('empty', []),
  ];
  const shown = (day: string) => playedOn(readDay(`${day}032024`), snapshots).map(({ snapshotId }) => snapshotId);
  // "unused" has no team updated after its creation, so it falls back to its game day, the 4th,
  // and sorts last for want of a first login.
  expect(['01', '02', '03', '04', '05', '06'].map(shown)).toEqual([
    [],
    ['early'],
    ['early', 'long'],
    ['early', 'long', 'unused'],
    ['long'],
    [],
  ]);
  // The second team of "early" was never updated, which leaves one; without a devices list the
  // support count is not available.
  expect(playedOn(readDay('02032024'), snapshots)[0]).toMatchObject({ actualTeamCount: 1, supportCount: 'N/A' });

  // What was written for a month bears its last day.
  const ofMonth = { ...snapshot('month', [['03 18:00', '03 20:00']]), gameDay: readDay('03032024') };
  // The gameDay of the snapshot takes the place of the group's own 4 March.
  expect(playedOn(readDay('03032024'), [ofMonth])).toMatchObject([{ groupGameDate: readDay('03032024') }]);
});

test('of a group’s snapshots the one with most teams tells, the last of several', () => {
  // The ids are the places in this list, so "2" is the later of the two snapshots with two teams.
  const [small, first, last] = [[1], [1, 2], [1, 2]].map((teams, i) =>
    snapshot(
      `${i}`,
      teams.map(() => ['01', '02']),
    ),
  );
  expect(fullestSnapshot([first, last, small].flatMap(found => found ?? []))?._id).toBe('2');
  expect(fullestSnapshot([])).toBeUndefined();
});
