import { outsidePartitions, transaction } from '#platform/server/binding.ts';
import { repeatingJob } from '#platform/server/jobs.ts';
import { eachMonth } from '#platform/server/rhythms.ts';
import { type Month, readMonth, writeMonth } from '../office/months.ts';
import { lastSecondOf, monthSnapshotOf } from '../office/snapshots.ts';
import { GroupStats } from '../office/statistics.ts';
import { lockGroup } from '../places/group-lock.ts';
import { type Group, Groups } from '../places/groups.ts';
import { Devices } from '../play/devices.ts';
import { Teams } from '../play/teams.ts';
import { isPlayedForEver } from './archiving.server.ts';
import type { ServerStatus } from './archiving.ts';

/** They are heavy, and nobody counts them. */
const withoutTriggers = { fields: { without: ['events'] } };

/** Counts a group in the statistics of a month ("MMM YYYY"), though it is still played. */
export async function interimGroupStats(groupId: string, period: string): Promise<ServerStatus> {
  const month = readMonth(period);
  if (!month) throw new RangeError(`There is no month ${period}.`);
  return outsidePartitions(() =>
    transaction(async () => {
      await lockGroup(groupId);
      const group = await Groups.findOne(groupId);
      if (!group) return { status: 404, message: `Group '${groupId}' Not Found` };
      if (isPlayedForEver(group)) return { status: 200, message: `Group ${groupId} is not counted by the month` };
      const [teams, devices] = [await Teams.find({ groupId }, withoutTriggers), await Devices.find({ groupId })];
      // What is counted twice is billed twice.
      await GroupStats.remove({ 'group._id': groupId, 'group.groupGameDate': lastSecondOf(month) });
      await GroupStats.insert(monthSnapshotOf(month, group, teams, devices));
      return { status: 200, message: `Group ${groupId} is counted in ${period}` };
    }),
  );
}

/** Groups that are not archived and have their game day, by which they are counted at their end, in another month. */
async function* groupsOfOtherMonths({ start, end }: Month): AsyncGenerator<Group> {
  const isOther = { or: [{ groupGameDate: { lt: start / 1000 } }, { groupGameDate: { gte: end / 1000 } }] };
  for (let after = ''; ; ) {
    const filter = { ...isOther, archived: { not: true }, _id: { gt: after } } as const;
    const [group] = await Groups.find(filter, { sort: { _id: 1 }, limit: 1 });
    if (!group) return;
    yield group;
    after = group._id;
  }
}

/** Takes the snapshots of a month that has ended. */
export async function countMonth(period: string): Promise<void> {
  const month = readMonth(period);
  if (!month) return;
  const within = { gte: month.start, lt: month.end };
  for await (const { _id: groupId } of groupsOfOtherMonths(month)) {
    const isPlayed = await Teams.count({ groupId, or: [{ created: within }, { lastUpdated: within }] });
    if (isPlayed) await interimGroupStats(groupId, period);
  }
}

repeatingJob(
  'month snapshots',
  eachMonth,
  ({ due }) => countMonth(writeMonth(Date.UTC(due.getUTCFullYear(), due.getUTCMonth() - 1))),
  // Each group has a transaction of its own, and a second run changes nothing.
  { outside: true },
);
