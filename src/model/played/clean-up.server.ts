import { transaction } from '#platform/server/binding.ts';
import { eachAlone } from '#platform/server/each-alone.ts';
import { repeatingJob } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { everyNight } from '#platform/server/rhythms.ts';
import { GroupStats } from '../office/statistics.ts';
import { daySeconds, lastForgottenDay, today, writeGameDay } from '../places/game-day.ts';
import { lockGroup } from '../places/group-lock.ts';
import { type Group, Groups } from '../places/groups.ts';
import { Games } from '../places/locations.ts';
import { Answers } from '../play/answers.ts';
import { Devices } from '../play/devices.ts';
import { LiveLogItems } from '../play/live-log.ts';
import { Messages } from '../play/messages.ts';
import { noUse, type Team, Teams } from '../play/teams.ts';
import { Uploads } from '../play/uploads.ts';
import { isPlayedForEver } from './archiving.server.ts';
import { countEnded, countLastMonths } from './counting.server.ts';

/**
 * Removes groups half a year after their game day, or after the last play of one that isn't archived: some go on for years.
 * What was counted of them stays, without contact data.
 */
export async function cleanupGroups(): Promise<void> {
  const lastDay = lastForgottenDay(today());
  const old = oneByOne(Groups, { groupGameDate: { lte: lastDay } }, { fields: ['groupName'], limit: 1 });
  const keptFrom = (lastDay + daySeconds) * 1000;
  await eachAlone(old, async ({ _id: groupId }) => {
    const isPlayed = await transaction(async () => {
      await lockGroup(groupId);
      // The group may have been moved to another day since it was chosen.
      const group = await Groups.findOne({ _id: groupId, groupGameDate: { lte: lastDay } });
      if (!group) return false;
      if (!group.archived && (await Teams.count({ groupId, lastUpdated: { gte: keptFrom } }))) return true;
      await removeGroup(group);
      return false;
    });
    if (isPlayed) await forgetPlayers(groupId, keptFrom);
  });
}

/** Counts a group that was never archived. Teams in a month's statistics already aren't counted again. */
async function countForgotten(group: Group): Promise<void> {
  const { _id: groupId } = group;
  if (group.archived || isPlayedForEver(group)) return;
  const teams = await Teams.find({ groupId });
  if (!teams.length) return;
  const count = (await GroupStats.count({ 'group._id': groupId })) ? countLastMonths : countEnded;
  await count(group, teams, await Devices.find({ groupId }));
}

async function removeGroup(group: Group): Promise<void> {
  const { _id: groupId, groupName, groupGameDate } = group;
  await countForgotten(group);
  await Groups.remove(groupId);
  const uploads = await Uploads.remove({ groupId });
  // These records stay in the database until a group is archived, and this one never was.
  for (const records of [LiveLogItems, Answers, Devices]) await records.remove({ groupId });
  await GroupStats.updateMany({ 'group._id': groupId }, snapshot => {
    snapshot.teams.forEach(forgetContact);
  });
  log('Removed group', { groupName, uploads, gameDay: writeGameDay(groupGameDate), groupId });
}

/** Removes the contact data and photos of teams that played before a time, from a game that goes on. */
async function forgetPlayers(groupId: string, before: number): Promise<void> {
  const { playersForgotten: from = 0 } = (await Groups.findOne(groupId)) ?? {};
  const lastUpdated = { gte: from, lt: before };
  const old = oneByOne(Teams, { groupId, lastUpdated }, { fields: ['teamName'], limit: 100 });
  const forgotten: string[] = [];
  await eachAlone(old, ({ _id: teamId }) =>
    transaction(async () => {
      await lockGroup(groupId);
      // A team that has come back meanwhile plays again, and keeps them.
      if (!(await Teams.updateMany({ _id: teamId, lastUpdated }, forgetContact, noUse))) return;
      await Uploads.remove({ teamId });
      forgotten.push(teamId);
    }),
  );
  const isMedia = [{ image: { not: null } }, { video: { not: null } }];
  await Messages.remove({ 'from.groupId': groupId, 'from.teamId': { in: forgotten }, or: isMedia });
  // The statistics of earlier months hold no contact data any more, and those of later ones no team of that time.
  const counted = { gte: from / 1000, lt: before / 1000 + 31 * daySeconds };
  await GroupStats.updateMany({ 'group._id': groupId, 'group.groupGameDate': counted }, ({ group, teams }) => {
    const isOver = group.groupGameDate * 1000 < before;
    for (const team of teams) if (isOver || team.lastUpdated < before) forgetContact(team);
  });
  await Groups.update(groupId, group => void Object.assign(group, { playersForgotten: before }));
}

const forgetContact = (team: Pick<Team, 'fields'>): void => {
  if (team.fields) team.fields = null;
};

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
