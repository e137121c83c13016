import { oneByOne } from '#platform/server/one-by-one.ts';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import type { Filter } from '#platform/shared/documents.ts';
import { firstOpenDay } from '../places/game-day.ts';
import { type Group, Groups } from '../places/groups.ts';
import { type Team, Teams } from './teams.ts';

const unarchived = { archived: { not: true } } as const;

/**
 * Those of some groups whose game day is over, and that teams still play: one comes a week late, others go on for years. They
 * count when one of these teams has played within so many milliseconds.
 */
export async function groupsPlayedOn(
  among: Filter<Group>,
  within: number,
  ofTeams: Filter<Team> = {},
): Promise<string[]> {
  const old = { groupGameDate: { lt: firstOpenDay() }, activated: true, ...unarchived };
  const groups = (await Groups.find({ and: [among, old] }, { fields: ['groupName'] })).map(({ _id }) => _id);
  const playing = { ...ofTeams, groupId: { in: groups }, lastUpdated: { gte: serverNow() - within } };
  return [...new Set((await Teams.find(playing, { fields: ['groupId'] })).map(({ groupId }) => groupId))];
}

/** Asks for those of some groups that are planned or play. */
export async function plannedOrPlaying(among: Filter<Group>): Promise<Filter<Group>> {
  // A team that has ended its game may look at it for hours.
  const playedOn = await groupsPlayedOn(among, dayMs, { placesAtEnd: null });
  return { ...among, or: [{ groupGameDate: { gte: firstOpenDay() } }, { _id: { in: playedOn } }], ...unarchived };
}

/** The groups that are planned or play: of one Location, or all. */
export async function* groupsToPlay(gameId?: string): AsyncGenerator<Group> {
  // Each holds a whole game.
  yield* oneByOne(Groups, await plannedOrPlaying(gameId === undefined ? {} : { 'game._id': gameId }), { limit: 10 });
}
