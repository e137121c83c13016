import type { TriggerCopy } from '../../content/triggers.ts';
import { placedFor } from '../placed-triggers.ts';
import type { Outcome } from '../progress.ts';
import type { Team } from '../teams.ts';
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
  return placed && targets.includes(placed._id) ? [ownCopy(team, placed), ...team.events] : team.events;
}

/** The copies of a trigger that this team put on the map, oldest first. */
export const placedByTeam = ({ turn, team }: Step, target: string): TriggerCopy[] =>
  (turn.group.events ?? [])
    .filter(({ _id, placementId = '' }) => _id === target && team.placements?.includes(placementId))
    .map(placed => ownCopy(team, placed));

/** A placed trigger as it is for this team, to be changed for it alone. */
export function ownCopy(team: Team, placed: TriggerCopy): TriggerCopy {
  team.placedEvents ??= [];
  const known = team.placedEvents.find(({ placementId }) => placementId === placed.placementId);
  if (known) return known;
  const own = { ...placed, genericProperties: { ...placedFor(team, placed) } };
  team.placedEvents.push(own);
  return own;
}
