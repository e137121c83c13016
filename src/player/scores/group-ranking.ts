import type { Group } from '#model/places/groups.ts';
import { eldestFirst, type HighscoreEntry, isInPlay, rankingOf } from '#model/play/ranking.ts';
import { Teams } from '#model/play/teams.ts';
import { published } from '#model/published.ts';

/** The values of all teams, of which there may be tens of thousands: names and looks of scores come with the group. */
export const scoresOfTeams = published.TeamsList({ which: false, scores: 'values' });

/** The ranking of the group's teams, as it shows on phones. */
export const rankingOfGroup = ({ game }: Pick<Group, 'game'>): HighscoreEntry[] =>
  rankingOf(game, Teams.live.find({}, eldestFirst));

/** The teams from which one chooses, ranked by these scores: those that nobody plays yet only while there are no others. */
export function teamsToChoose({ game }: Pick<Group, 'game'>, ownId: string, by: readonly string[]): HighscoreEntry[] {
  const teams = Teams.live.find({}, eldestFirst);
  const all = !teams.some(team => team._id !== ownId && isInPlay(team));
  return rankingOf(game, teams, { by, all });
}
