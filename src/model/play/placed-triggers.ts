import type { TriggerCopy } from '../content/triggers.ts';
import type { Team } from './teams.ts';

/**
 * A team's triggers, followed by those that players placed on the map for all teams. Such a copy shows and fires for each
 * team as the team's own trigger does, unless its chain changed it for the team.
 */
export function withPlacedTriggers(
  { events, placedEvents = [] }: Pick<Team, 'events' | 'placedEvents'>,
  placed: readonly TriggerCopy[],
): TriggerCopy[] {
  const changed = new Map(placedEvents.map(trigger => [trigger.placementId, trigger]));
  const own = new Map(events.map(trigger => [trigger._id, trigger]));
  return [
    ...events,
    ...placed.map(copy => {
      const { genericProperties } = changed.get(copy.placementId) ?? own.get(copy._id) ?? copy;
      return { ...copy, genericProperties };
    }),
  ];
}
