import { serverNow } from '#platform/shared/clock.ts';
import { type Month, monthOf } from '../office/months.ts';
import { isPlayedIn, monthSnapshotOf, snapshotOf } from '../office/snapshots.ts';
import { GroupStats, ofMonth } from '../office/statistics.ts';
import type { Group } from '../places/groups.ts';
import type { Device } from '../play/devices.ts';
import type { Team } from '../play/teams.ts';

/** The snapshots by which a group counts in a month: never more than one, since what is counted twice is billed twice. */
export const countedIn = (groupId: string, month: Month) => ({ 'group._id': groupId, ...ofMonth(month) });

/** Counts a group that has ended in the month of its game day. The other months of its play keep what they counted. */
export async function countEnded(group: Group, teams: readonly Team[], devices: readonly Device[]): Promise<void> {
  await GroupStats.remove(countedIn(group._id, monthOf(group.groupGameDate * 1000)));
  await GroupStats.insert(snapshotOf(group, teams, devices));
  await countLastMonths(group, teams, devices);
}

/** Counts a group that ends in this month and the last one, for which no night's snapshots may have come yet. */
export async function countLastMonths(group: Group, teams: readonly Team[], devices: readonly Device[]): Promise<void> {
  const now = monthOf(serverNow());
  for (const month of [monthOf(now.start - 1), now]) {
    const isPlayed = teams.some(team => isPlayedIn(month, team));
    if (!isPlayed || (await GroupStats.count(countedIn(group._id, month)))) continue;
    await GroupStats.insert(monthSnapshotOf(month, group, teams, devices));
  }
}
