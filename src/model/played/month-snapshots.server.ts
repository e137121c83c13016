import { eachAlone } from '#platform/server/each-alone.ts';
import { repeatingJob } from '#platform/server/jobs.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { outsidePartitions, transaction } from '#platform/server/partitions-and-locks.ts';
import { eachMonth, timesSince } from '#platform/server/rhythms.ts';
import { readMonth, writeMonthBefore } from '../office/months.ts';
import { monthSnapshotOf } from '../office/snapshots.ts';
import { GroupStats } from '../office/statistics.ts';
import { lockGroup } from '../places/group-lock.ts';
import { Groups } from '../places/groups.ts';
import { Devices } from '../play/devices.ts';
import { eldestFirst } from '../play/ranking.ts';
import { Teams } from '../play/teams.ts';
import { isPlayedForEver } from './archiving.server.ts';
import type { ServerStatus } from './archiving.ts';
import { countedIn, monthlyCount } from './counting.server.ts';

/** Teams without their triggers, which are heavy, and which no statistics read. */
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
      const done: ServerStatus = { status: 200, message: `Group ${groupId} is counted in ${period}` };
      const [teams, devices] = [
        await Teams.find({ groupId }, { ...eldestFirst, ...withoutTriggers }),
        await Devices.find({ groupId }),
      ];
      const counted = countedIn(groupId, month);
      // An archived group was counted as it was archived, together with its phones, whose records are gone now.
      if (group.archived && (await GroupStats.count(counted))) return done;
      await GroupStats.remove(counted);
      await GroupStats.insert(monthSnapshotOf(month, group, teams, devices));
      return done;
    }),
  );
}

const openGroups = () => oneByOne(Groups, { archived: { not: true } }, { fields: ['groupName'], limit: 1 });

/** Takes the snapshots of a month that has ended, on which its workbook rests, of archived groups and all others. */
export async function countMonth(period: string): Promise<void> {
  const month = readMonth(period);
  if (!month) return;
  const within = { gte: month.start, lt: month.end };
  await eachAlone(openGroups(), async ({ _id: groupId }) => {
    const isPlayed = await Teams.count({ groupId, or: [{ created: within }, { lastUpdated: within }] });
    if (isPlayed) await interimGroupStats(groupId, period);
  });
}

repeatingJob(
  monthlyCount,
  eachMonth,
  ({ due }) => eachAlone(timesSince(due, eachMonth).map(writeMonthBefore), countMonth),
  // Each group has a transaction of its own, and a second run changes nothing.
  { outside: 'database' },
);
