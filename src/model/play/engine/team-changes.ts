import { current, isDraft, produce } from 'immer';
import type { TriggerCopy } from '../../content/triggers.ts';
import type { Team } from '../teams.ts';
import { type CompassChange, changeCompass } from './compass.ts';
import { endBesidePlaces, endGameFor, type GameEnd, withEndedPlaces } from './end-of-game.ts';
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

/**
 * Does the same for one of hundreds of teams that come from the store. Its triggers are exchanged, not changed in place, so
 * that teams go on sharing them.
 */
export function changeStored(team: Team, change: TeamChange): Effect[] {
  const events = isDraft(team.events) ? current(team.events) : team.events;
  if (change.change === 'end of game') {
    team.events = withEndedPlaces(events, change.places);
    return endBesidePlaces(team, change);
  }
  team.events = produce(events, drafts => changeTriggers(drafts, change));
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
