import { oneByOne } from '#platform/server/one-by-one.ts';
import { currentPartition } from '#platform/server/partitions-and-locks.ts';
import { serverRunning } from '#platform/server/running.ts';
import type { Server } from '#platform/server/server.ts';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import type { Filter } from '#platform/shared/documents.ts';
import { firstOpenDay } from '../places/game-day.ts';
import { type Group, Groups } from '../places/groups.ts';
import { type Team, Teams } from './teams.ts';

const unarchived = { archived: { not: true } } as const;

/** Those of some groups whose game day is over, or the day that they booked. Where nobody archives them there are thousands. */
const ofEarlierDays = async (among: Filter<Group>): Promise<string[]> => {
  const day = firstOpenDay();
  const old = { or: [{ groupGameDate: { lt: day } }, { bookedDay: { lt: day } }], ...unarchived };
  return (await Groups.find({ and: [among, old] }, { fields: ['groupName'] })).map(({ _id }) => _id);
};

/** Those of some groups in which one of these teams has played within so many milliseconds. */
async function playedWithin(time: number, groupIds: readonly string[], ofTeams: Filter<Team> = {}): Promise<string[]> {
  const playing = { ...ofTeams, groupId: { in: groupIds }, lastUpdated: { gte: serverNow() - time } };
  return [...new Set((await Teams.find(playing, { fields: ['groupId'] })).map(({ groupId }) => groupId))];
}

/** Milliseconds since a team's last play for which its game leader finds a group of an earlier day. */
const lateGameMs = 12 * 60 * 60_000;

/** Milliseconds since a team's last play for which a game of several days rests: over a night, or a weekend. */
const longestRestMs = 3 * dayMs;

type Playtime = Pick<Team, 'created' | 'firstSeen' | 'playsSince' | 'lastUpdated'>;

// Teams that play since an earlier version lack `playsSince`.
const isLong = ({ created, firstSeen = created, playsSince = firstSeen, lastUpdated }: Playtime) =>
  lastUpdated - playsSince > lateGameMs;

/** Those of some groups that are played over several days, and rest: in the morning nobody has played for long. */
async function resting(groupIds: readonly string[]): Promise<string[]> {
  const now = serverNow();
  const open = { groupId: { in: groupIds }, placesAtEnd: null } as const;
  const lately = { lastUpdated: { gte: now - longestRestMs }, created: { lt: now - lateGameMs } };
  const teams = await Teams.find(
    { ...open, ...lately },
    { fields: ['groupId', 'created', 'firstSeen', 'playsSince', 'lastUpdated'] },
  );
  return teams.filter(isLong).map(({ groupId }) => groupId);
}

interface Earlier {
  readonly until: number;
  readonly groupIds: Promise<string[]>;
}

const known = new WeakMap<Server, Map<string, Earlier>>();

/** Milliseconds for which the groups of earlier days are known to game leaders' lists: only the next day brings more. */
const knownFor = 10 * 60_000;

/**
 * Those of some groups that are played later than planned: one comes a week late, others go on for days or years. Game leaders' lists
 * ask for them anew whenever one of their groups changes.
 */
export async function lateGames(among: Filter<Group>): Promise<string[]> {
  const { server } = serverRunning();
  const all = known.get(server) ?? new Map<string, Earlier>();
  known.set(server, all);
  const now = serverNow();
  for (const [key, { until }] of all) if (until <= now) all.delete(key);

  const key = JSON.stringify([firstOpenDay(), currentPartition(), among]);
  const earlier = all.get(key) ?? { until: now + knownFor, groupIds: ofEarlierDays(among) };
  all.set(key, earlier);
  earlier.groupIds.catch(() => all.delete(key));
  const groupIds = await earlier.groupIds;
  return [...new Set([...(await playedWithin(lateGameMs, groupIds)), ...(await resting(groupIds))])];
}

/** Asks for those of some groups that are planned or play. */
export async function plannedOrPlaying(among: Filter<Group>): Promise<Filter<Group>> {
  // A team that has ended its game may look at it for hours.
  const begun = await ofEarlierDays({ and: [among, { activated: true }] });
  const playedOn = [...(await playedWithin(dayMs, begun, { placesAtEnd: null })), ...(await resting(begun))];
  const coming = { gte: firstOpenDay() };
  return { ...among, or: [{ groupGameDate: coming }, { bookedDay: coming }, { _id: { in: playedOn } }], ...unarchived };
}

/** The groups that are planned or play: of one Location, or all. */
export async function* groupsToPlay(gameId?: string): AsyncGenerator<Group> {
  // Each holds a whole game.
  yield* oneByOne(Groups, await plannedOrPlaying(gameId === undefined ? {} : { 'game._id': gameId }), { limit: 10 });
}
