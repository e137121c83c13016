import { nextRun } from '#platform/server/jobs.ts';
import { eachMonth } from '#platform/server/rhythms.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { type Month, monthOf } from '../office/months.ts';
import { isPlayedIn, monthSnapshotOf, snapshotOf } from '../office/snapshots.ts';
import { GroupStats, type GroupStatsSnapshot, ofMonth } from '../office/statistics.ts';
import type { Group } from '../places/groups.ts';
import type { Device } from '../play/devices.ts';
import type { Team } from '../play/teams.ts';

/** The snapshots by which a group counts in a month: never more than one, since what is counted twice is billed twice. */
export const countedIn = (groupId: string, month: Month) => ({ 'group._id': groupId, ...ofMonth(month) });

/** The job that takes the snapshots of a month as soon as it is over. */
export const monthlyCount = 'month snapshots';

/**
 * Whether the snapshots of a month have all been taken: whoever stands in none of them didn't play in it. A count that has
 * failed comes again a little later; only after one that succeeded are the next month's snapshots to come.
 */
export async function isCounted(month: Month): Promise<boolean> {
  const next = await nextRun(monthlyCount);
  return !!next && next >= eachMonth(eachMonth(new Date(month.end - 1)));
}

/**
 * Counts a group that has ended in the month of its game day. The other months of its play keep what they counted, and so do
 * the days of that month once it is over and may be billed: teams that came back since then add none, and phones that have
 * left stay.
 */
export async function countEnded(group: Group, teams: readonly Team[], devices: readonly Device[]): Promise<void> {
  const month = monthOf(group.groupGameDate * 1000);
  const snapshot = countedIn(group._id, month);
  const billed = month.end <= serverNow() ? await GroupStats.findOne(snapshot) : undefined;
  const counted = billed ?? ((await isCounted(month)) ? { teams: [], devices: [] } : undefined);
  await GroupStats.remove(snapshot);
  await GroupStats.insert({
    ...snapshotOf(group, counted ? playedUntil(counted.teams, teams) : teams, devices),
    ...(counted && { devices: counted.devices }),
  });
  await countLastMonths(group, teams, devices);
}

/**
 * The teams as they are now, with the last play that a snapshot has of them. Teams that had never played aren't in it.
 */
function playedUntil(before: GroupStatsSnapshot['teams'], teams: readonly Team[]): Team[] {
  const lastPlay = new Map(before.map(({ _id, lastUpdated }) => [_id, lastUpdated]));
  return teams.map(team => ({ ...team, lastUpdated: lastPlay.get(team._id) ?? team.created }));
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
