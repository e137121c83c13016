import { sortArrayByProps } from '#core/values.ts';
import { isSame } from '#platform/shared/changes.ts';
import { byPlace } from '../content/by-place.ts';
import { startingValue } from '../content/casting.ts';
import type { PropertyCopy } from '../content/properties.ts';
import { type Team, Teams } from './teams.ts';

/** One team's line of the ranking. */
export interface HighscoreEntry {
  teamId: string;
  teamName: string;
  teamPlayerCount?: Team['teamPlayerCount'];
  /** The properties that count, the most important first; then the others, where all were asked for. */
  properties: PropertyCopy[];
  /** All values of the team, in one text. */
  sortKey: string;
  /** The place, from 1. Teams that are equal in all their values share one, and the one after it is left out. */
  position: number;
}

/** What a ranking shows of a team. */
export interface ScoreLine extends Pick<HighscoreEntry, 'teamId' | 'teamName' | 'position'> {
  properties: Pick<PropertyCopy, '_id' | 'value' | 'propertyName' | 'genericProperties'>[];
}

/** A team that is still on its way to a phone comes without properties. */
type RankedTeam = Pick<Team, '_id' | 'teamName' | 'teamPlayerCount'> & Partial<Pick<Team, 'properties'>>;

const isScore = ({ propertyType, propertyAppliesTo }: PropertyCopy) =>
  propertyType === 'number' && propertyAppliesTo === 'player';

/** The order of teams with equal scores: the same everywhere, or two of them would read that they won. */
export const eldestFirst = { sort: { created: 1 } } as const;

/** The fields of a team from which a ranking is made, beside its values. */
export const rankedFields = ['teamName', 'awaitsPlayers', 'isLed'] as const satisfies (keyof Team)[];

type ListedTeam = RankedTeam & Pick<Team, 'awaitsPlayers' | 'isLed'>;

/** Whether a team takes part: one that was made in advance would win with what nobody has spent. */
export const isInPlay = ({ awaitsPlayers, isLed }: Pick<Team, 'awaitsPlayers' | 'isLed'>): boolean =>
  !awaitsPlayers || !!isLed;

interface RankedGame {
  /** The properties of the group's game; absent in snapshots that came without them. */
  properties?: readonly PropertyCopy[];
}

/** A team's values as its group's game has them by now: the office may have changed or removed scores since they began. */
function valuesIn({ properties: known }: RankedGame, { properties: own }: RankedTeam): PropertyCopy[] {
  if (!known || !own) return own ?? [];
  const values = new Map(own.map(({ _id, value }) => [_id, value]));
  return known
    .filter(({ propertyAppliesTo }) => propertyAppliesTo === 'player')
    .map(property => ({ ...property, value: values.get(property._id) ?? startingValue(property) }));
}

interface RankingOptions {
  /** Also the teams that still await their players. */
  all?: boolean;
  /** All values of each team, after those that count. */
  allValues?: boolean;
  /** The properties that count, in place of those that the author marked. */
  by?: readonly string[];
}

/** The ranking of a group's teams: the same on phones, in mails, for game leaders and on paper. */
export const rankingOf = (
  game: RankedGame,
  teams: readonly ListedTeam[],
  { all = false, allValues = false, by }: RankingOptions = {},
): HighscoreEntry[] =>
  HighScoreHelpers.prepareData(
    teams.filter(team => all || isInPlay(team)).map(team => ({ ...team, properties: valuesIn(game, team) })),
    allValues,
    by,
  );

export const HighScoreHelpers = {
  /**
   * Ranks teams, by default those of the replica, by the properties of these ids, else by those that the author marked.
   * With `allprops` the numbers count where nothing is marked, and each line ends with the team's other properties.
   */
  prepareData(
    teams: readonly RankedTeam[] = Teams.live.find({}, eldestFirst),
    allprops = false,
    propsList?: readonly string[] | null,
  ): HighscoreEntry[] {
    const isChosen = ({ _id, propertyShowHighscore }: PropertyCopy) =>
      propsList ? propsList.includes(_id) : propertyShowHighscore === true;
    const lines = teams.map(team => {
      const all = [...(team.properties ?? [])].sort(byPlace);
      const chosen = all.filter(isChosen);
      const properties = chosen.length || !allprops ? chosen : all.filter(isScore);
      const others = all.filter(one => allprops && !one.propertyShowHighscore && !properties.includes(one));
      return { team, properties, others, values: all.map(({ value }) => String(value ?? '')) };
    });
    let position = 1;
    return sortArrayByProps(lines).map(({ team, properties, others, values }, i, sorted) => {
      // Values are compared one by one: teams with 11 and 1 points don't share a place with teams that have 1 and 11.
      if (!isSame(values, sorted[i - 1]?.values)) position = i + 1;
      const { _id: teamId, teamName, teamPlayerCount } = team;
      const shown = [...properties, ...others];
      return { teamId, teamName, teamPlayerCount, properties: shown, sortKey: values.join(''), position };
    });
  },
};
