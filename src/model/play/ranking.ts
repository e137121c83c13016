import { sortArrayByProps } from '#core/values.ts';
import { isSame } from '#platform/shared/changes.ts';
import { byPlace } from '../content/by-place.ts';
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
