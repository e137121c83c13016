import type { TriggerCopy } from '../../content/triggers.ts';
import { placedFor } from '../placed-triggers.ts';
import type { Outcome } from '../progress.ts';
import { withId } from './find-record.ts';
import { passes, type Step } from './turn.ts';

/** Lets the team put a copy of the trigger on the map. Several triggers are placed in the order in which they came. */
export function placeUserLatLng({ turn, team, action }: Step): Outcome {
  const trigger = withId(team.events, action.targetEventId);
  if (!trigger) return passes('There is no such event to place on the map');
  team.placeableEvents = [...(team.placeableEvents ?? []), { ...trigger, placementId: turn.randomText(10) }];
  return passes('You can now place an event on the map');
}

/**
 * The triggers among which an action finds those that it changes for its team. In the chain of a trigger that was placed,
 * and of the blank one tied to it, that trigger is the one at this place: others of its kind stay as they are.
 */
export function triggersInReach({ turn, team, entry }: Step, targets: readonly string[]): readonly TriggerCopy[] {
  const { placementId } = entry;
  const placed = placementId && turn.group.events?.find(trigger => trigger.placementId === placementId);
  if (!placed || !targets.includes(placed._id)) return team.events;
  team.placedEvents ??= [];
  let changed = team.placedEvents.find(trigger => trigger.placementId === placementId);
  if (!changed) {
    changed = { ...placed, genericProperties: { ...placedFor(team, placed) } };
    team.placedEvents.push(changed);
  }
  return [changed, ...team.events];
}
