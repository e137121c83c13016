import type { TriggerCopy } from '../../content/triggers.ts';
import type { Team } from '../teams.ts';
import { type CompassChange, changeCompass } from './compass.ts';
import { endGameFor, type GameEnd } from './end-of-game.ts';
import { changeStates, type StateChange } from './trigger-states.ts';
import type { Effect } from './turn.ts';

/** A change that may reach every team of the group. */
export type TeamChange = StateChange | CompassChange | GameEnd;

/** Changes the team in place and gives what else is to do for it. */
export function changeTeam(team: Team, change: TeamChange): Effect[] {
  if (change.change === 'end of game') return endGameFor(team, change);
  changeTriggers(team.events, change);
  changePlaced(team.placedEvents, change);
  return [];
}

/** Changes triggers that players placed, of which several may be of one kind. */
export function changePlaced(placed: readonly TriggerCopy[] = [], change: TeamChange): void {
  if (change.change !== 'end of game') for (const trigger of placed) changeTriggers([trigger], change);
}

function changeTriggers(triggers: readonly TriggerCopy[], change: StateChange | CompassChange): void {
  if (change.change === 'compass') changeCompass(triggers, change);
  else changeStates(triggers, change);
}
