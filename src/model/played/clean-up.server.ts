import { setImmediate as othersTurn } from 'node:timers/promises';
import { eachAlone } from '#platform/server/each-alone.ts';
import { repeatingJob } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { transaction } from '#platform/server/partitions-and-locks.ts';
import { partsOf } from '#platform/server/portions.ts';
import { everyNight } from '#platform/server/rhythms.ts';
import type { Draft, Filter } from '#platform/shared/documents.ts';
import { GroupStats } from '../office/statistics.ts';
import { daySeconds, lastForgottenDay, today, writeGameDay } from '../places/game-day.ts';
import { lockGroup } from '../places/group-lock.ts';
import { type Group, Groups } from '../places/groups.ts';
import { Games } from '../places/locations.ts';
import { Answers } from '../play/answers.ts';
import { type DeviceRecord, Devices } from '../play/devices.ts';
import { LiveLogItems } from '../play/live-log.ts';
import { type Message, Messages } from '../play/messages.ts';
import { type Team, Teams } from '../play/teams.ts';
import { Tracks } from '../play/tracks.ts';
import { Uploads } from '../play/uploads.ts';
import { isPlayedForEver } from './archiving.server.ts';
import { countEnded, countLastMonths } from './counting.server.ts';
import { filesNamedIn, gatherUnnamedFiles, removeGatheredFiles } from './group-files.server.ts';

/**
 * Removes groups half a year after their game day, or after their last play: some go on for years. What was counted of them
 * stays, without contact data.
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
      if (await Teams.count({ groupId, lastUpdated: { gte: keptFrom } })) return true;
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

/** How many teams are forgotten at a time: others have their turns in between. */
const atOnce = 10;

/**
 * Removes what names the players of teams that last played before a time, and while the game goes on what they sent, too.
 * Of one that is over, that stays until the day which its pages name.
 */
async function forgetPlayers(groupId: string, before: number): Promise<void> {
  const { forgottenUntil: from = 0 } = (await Groups.findOne(groupId)) ?? {};
  const lastUpdated = { gte: from, lt: before };
  const old = await Teams.find({ groupId, lastUpdated }, { fields: ['teamName'] });
  await eachAlone(partsOf(old, atOnce), async some => {
    await othersTurn();
    await transaction(async () => {
      await lockGroup(groupId);
      // A team that has come back meanwhile plays again, and keeps them.
      const which = { _id: { in: some.map(({ _id }) => _id) }, lastUpdated };
      const teamIds = (await Teams.find(which, { fields: ['teamName'] })).map(({ _id }) => _id);
      await Teams.updateMany({ _id: { in: teamIds } }, forgetPlayer);
      await Devices.updateMany({ teamId: { in: teamIds } }, forgetOwner);
      await Tracks.remove({ groupId, team: { in: teamIds } });
      if (!(await Groups.count({ _id: groupId, archived: true }))) await removeSent(groupId, teamIds);
    });
  });
  await removeGatheredFiles(groupId);
  // The statistics of earlier months hold no contact data any more, and those of later ones no team of that time.
  const counted = { gte: from / 1000, lt: before / 1000 + 31 * daySeconds };
  await GroupStats.updateMany({ 'group._id': groupId, 'group.groupGameDate': counted }, ({ group, teams }) => {
    const isOver = group.groupGameDate * 1000 < before;
    for (const team of teams) if (isOver || team.lastUpdated < before) forgetContact(team);
  });
  await Groups.update(groupId, group => void Object.assign(group, { forgottenUntil: before }));
}

/** Removes the photos, videos and chats of some teams. */
async function removeSent(groupId: string, teamIds: readonly string[]): Promise<void> {
  const ofTeams = { teamId: { in: teamIds } };
  const written: Filter<Message> = { 'from.teamId': { in: teamIds } };
  const received: Filter<Message> = { 'to.teamId': { in: teamIds } };
  // By the teams alone: all other messages of a game that goes on for years would be read for each few of them.
  const chats = { or: [written, received] };
  const sent = [...(await Uploads.find(ofTeams)), ...(await Messages.find(chats))];
  await Uploads.remove(ofTeams);
  await Messages.remove(chats);
  await gatherUnnamedFiles(groupId, filesNamedIn(sent, groupId));
}

const forgetContact = (team: Pick<Team, 'fields'>): void => {
  if (team.fields) team.fields = null;
};

const forgetOwner = (device: Partial<DeviceRecord>): void => {
  delete device.playerName;
};

function forgetPlayer(team: Draft<Team>): void {
  forgetContact(team);
  if (team.currentMain) forgetOwner(team.currentMain);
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
