import { oneByOne } from '#platform/server/one-by-one.ts';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import type { Filter } from '#platform/shared/documents.ts';
import { dayOf, daySeconds, today } from '../places/game-day.ts';
import { type Group, Groups } from '../places/groups.ts';
import { Teams } from './teams.ts';

/** Milliseconds since a team's last play in which it may well play now. */
const latelyMs = 2 * dayMs;

const unarchived = { archived: { not: true } } as const;

/** Groups whose game day is long over, and that teams still enter: some go on for years. */
async function groupsPlayedOn(among: Filter<Group>): Promise<string[]> {
  const lately = serverNow() - latelyMs;
  const old = { ...among, groupGameDate: { lt: dayOf(lately) - daySeconds }, activated: true, ...unarchived };
  const groups = (await Groups.find(old, { fields: ['groupName'] })).map(({ _id }) => _id);
  const teams = await Teams.find({ groupId: { in: groups }, lastUpdated: { gte: lately } }, { fields: ['groupId'] });
  return [...new Set(teams.map(({ groupId }) => groupId))];
}

/** Asks for those of some groups that are planned or play. */
export async function plannedOrPlaying(among: Filter<Group>): Promise<Filter<Group>> {
  const some = [{ groupGameDate: { gte: today() } }, { _id: { in: await groupsPlayedOn(among) } }];
  return { ...among, or: some, ...unarchived };
}

/** The groups that are planned or play: of one Location, or all. */
export async function* groupsToPlay(gameId?: string): AsyncGenerator<Group> {
  // Each holds a whole game.
  yield* oneByOne(Groups, await plannedOrPlaying(gameId === undefined ? {} : { 'game._id': gameId }), { limit: 10 });
}
