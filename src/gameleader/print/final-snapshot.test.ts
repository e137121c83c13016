import { expect, test } from 'vitest';
import type { GroupStatsSnapshot } from '#model/office/statistics.ts';
import { finalSnapshot } from './final-snapshot.ts';

const day = 86_400;
const snapshot = (groupGameDate: number, teams: number) =>
  ({ group: { groupGameDate }, teams: Array(teams) }) as Pick<GroupStatsSnapshot, 'group' | 'teams'>;

test('the sheet shows the end of a game that was played for months, not its fullest month', () => {
  const group = { groupGameDate: 40 * day };
  // Months bear their last second.
  const [may, june, end] = [snapshot(31 * day - 1, 9), snapshot(61 * day - 1, 9), snapshot(40 * day, 3)];
  expect(finalSnapshot(group, [may, end, june])).toBe(end);
  expect(finalSnapshot(group, [may, june])).toBe(june);
  expect(finalSnapshot(group, [])).toBeUndefined();
});
