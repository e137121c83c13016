import type { Team } from '../teams.ts';
import { type CompassChange, changeCompass } from './compass.ts';
import { endGameFor, type GameEnd } from './end-of-game.ts';
import { changeStates, type StateChange } from './trigger-states.ts';
import type { Effect } from './turn.ts';

/** A change that may reach every team of the group. */
export type TeamChange = StateChange | CompassChange | GameEnd;

/** Changes the team in place and gives what else is to do for it. */
export function changeTeam(team: Team, change: TeamChange): Effect[] {
  switch (change.change) {
    case 'trigger states':
      changeStates(team.events, change);
      return [];
    case 'compass':
      changeCompass(team.events, change);
      return [];
    case 'end of game':
      return endGameFor(team, change);
  }
}
