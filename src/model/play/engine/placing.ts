import type { Outcome } from '../steps.ts';
import { withId } from './find-record.ts';
import { passes, type Step } from './turn.ts';

/** Lets the team put a copy of the trigger on the map. Several triggers are placed in the order in which they came. */
export function placeUserLatLng({ turn, team, action }: Step): Outcome {
  const trigger = withId(team.events, action.targetEventId);
  if (!trigger) return passes('There is no such event to place on the map');
  team.placeableEvents = [...(team.placeableEvents ?? []), { ...trigger, placementId: turn.randomText(10) }];
  return passes('You can now place an event on the map');
}
