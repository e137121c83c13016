import type { Group } from '#model/places/groups.ts';
import { eldestFirst, HighScoreHelpers, type HighscoreEntry } from '#model/play/ranking.ts';
import { Teams } from '#model/play/teams.ts';
import { published } from '#model/published.ts';

/** The values of all teams, of which there may be tens of thousands: names and looks of scores come with the group. */
export const scoresOfTeams = published.TeamsList({ which: false, scores: 'values' });

/** Ranks the teams of the group, by the scores of these ids, else by those that the author marked. */
export function rankingOf({ game }: Pick<Group, 'game'>, propsList?: readonly string[]): HighscoreEntry[] {
  const known = new Map(game.properties.map(property => [property._id, property]));
  const teams = Teams.live.find({}, eldestFirst).map(({ _id, teamName, properties = [] }) => {
    const scores = properties.map(score => ({ ...score, ...known.get(score._id), value: score.value }));
    return { _id, teamName, properties: scores };
  });
  return HighScoreHelpers.prepareData(teams, false, propsList);
}
