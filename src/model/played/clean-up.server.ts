import { transaction } from '#platform/server/binding.ts';
import { eachAlone } from '#platform/server/each-alone.ts';
import { repeatingJob } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { everyNight } from '#platform/server/rhythms.ts';
import { GroupStats } from '../office/statistics.ts';
import { lastForgottenDay, today, writeGameDay } from '../places/game-day.ts';
import { lockGroup } from '../places/group-lock.ts';
import { type Group, Groups } from '../places/groups.ts';
import { Games } from '../places/locations.ts';
import { Answers } from '../play/answers.ts';
import { Devices } from '../play/devices.ts';
import { LiveLogItems } from '../play/live-log.ts';
import { Teams } from '../play/teams.ts';
import { Uploads } from '../play/uploads.ts';
import { isPlayedForEver } from './archiving.server.ts';
import { countEnded, countLastMonths } from './counting.server.ts';

/** Removes groups half a year after their game day. What was counted of them stays, without contact data. */
export const cleanupGroups = (): Promise<void> =>
  eachAlone(forgottenGroups(), group => transaction(() => removeGroup(group)));

function forgottenGroups() {
  const groupGameDate = { lte: lastForgottenDay(today()) };
  return oneByOne(_id =>
    Groups.find({ groupGameDate, _id }, { fields: ['groupName', 'groupGameDate'], sort: { _id: 1 }, limit: 1 }),
  );
}

/** Counts a group that was never archived. What a month's statistics hold of it already isn't counted again. */
async function countForgotten(groupId: string): Promise<void> {
  const group = await Groups.findOne(groupId);
  if (!group || group.archived || isPlayedForEver(group)) return;
  const teams = await Teams.find({ groupId });
  if (!teams.length) return;
  const count = (await GroupStats.count({ 'group._id': groupId })) ? countLastMonths : countEnded;
  await count(group, teams, await Devices.find({ groupId }));
}

async function removeGroup({
  _id: groupId,
  groupName,
  groupGameDate,
}: Pick<Group, '_id' | 'groupName' | 'groupGameDate'>): Promise<void> {
  await lockGroup(groupId);
  // The game may have been moved to another day since the group was chosen for removal.
  if (!(await Groups.count({ _id: groupId, groupGameDate }))) return;
  await countForgotten(groupId);
  await Groups.remove(groupId);
  const uploads = await Uploads.remove({ groupId });
  // These records stay in the database until a group is archived, and this one never was.
  for (const records of [LiveLogItems, Answers, Devices]) await records.remove({ groupId });
  await GroupStats.updateMany({ 'group._id': groupId }, snapshot => {
    for (const team of snapshot.teams) team.fields = null;
  });
  log('Removed group', { groupName, uploads, gameDay: writeGameDay(groupGameDate), groupId });
}

/** Removes archived Locations that have no groups left. */
export async function cleanupGames(): Promise<void> {
  await eachAlone(await Games.find({ archived: true }, { fields: ['archived'] }), ({ _id }) =>
    transaction(async () => {
      if (!(await Groups.count({ 'game._id': _id }))) await Games.remove(_id);
    }),
  );
}

repeatingJob(
  'clean-up',
  everyNight,
  () => eachAlone([cleanupGroups, cleanupGames], cleanUp => cleanUp()),
  // Each group and Location goes in a transaction of its own.
  { outside: 'database' },
);
