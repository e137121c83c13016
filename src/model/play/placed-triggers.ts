import type { TriggerCopy, TriggerSettings } from '../content/triggers.ts';
import type { Team } from './teams.ts';

/** A trigger that players placed, as it is for a team: its chain or the end of the game may have changed it. */
export function placedFor(
  { placedEvents, placesAtEnd }: Pick<Team, 'placedEvents' | 'placesAtEnd'>,
  { placementId, genericProperties }: TriggerCopy,
): TriggerSettings {
  const changed = placedEvents?.find(trigger => trigger.placementId === placementId);
  if (changed || !placesAtEnd) return changed?.genericProperties ?? genericProperties;
  const { eventActiveTimeout, ...state } = genericProperties;
  return { ...state, ...placesAtEnd };
}

/** A team's triggers, followed by those that players placed on the map for all teams. */
export const withPlacedTriggers = (
  team: Pick<Team, 'events' | 'placedEvents' | 'placesAtEnd'>,
  placed: readonly TriggerCopy[],
): TriggerCopy[] => [...team.events, ...placed.map(copy => ({ ...copy, genericProperties: placedFor(team, copy) }))];
