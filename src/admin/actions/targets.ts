import { rulesOf } from '#model/content/action-kinds.ts';
import type { ActionKind } from '#model/content/actions.ts';
import type { Trigger } from '#model/content/triggers.ts';
import { clientState } from '#platform/client/page.ts';
import { activeEvent } from '../gametype/editor-state.ts';
import type { ActionValues } from './action-values.ts';
import { getEventById, getEvents } from './editing-level.ts';

/** Whether a new action of the kind may name several triggers: each then gets an action of its own. */
export const takesSeveral = (kind: ActionKind): boolean =>
  ['latlng', 'user'].includes(rulesOf(kind).target ?? '') && kind !== 'changelatlngcompass';

/**
 * The triggers on which a new action can work, in their order. No action starts, stops or fires the trigger that it
 * belongs to, nor one that fires when players place another.
 */
export function targetsFor(kind: ActionKind): readonly Trigger[] {
  const { target, placedBy } = rulesOf(kind);
  const open = clientState.get(activeEvent);
  return getEvents().filter(({ _id, eventType, genericProperties }) => {
    if (eventType !== target) return false;
    if (eventType === 'timer' || eventType === 'blank') return _id !== open && !genericProperties.tied;
    // A placed trigger can be changed by its own actions, and by those of the trigger that fires when it is placed.
    const isOwn = [_id, genericProperties.blankEventUponPlacement].includes(open ?? '');
    const placedByPlayers = genericProperties.eventPlacement === 'user';
    if (kind === 'changelatlngcompass' || !placedBy) return true;
    return placedBy === 'players' ? placedByPlayers : !placedByPlayers || isOwn;
  });
}

/** The triggers that were chosen for a new action, without those that another author has removed since. */
export const chosenTargets = ({ targetEventId }: Pick<ActionValues, 'targetEventId'>): string | string[] | undefined =>
  Array.isArray(targetEventId) ? targetEventId.filter(id => id === 'all' || getEventById(id)) : targetEventId;

/**
 * The triggers for which a save makes an action each. All of them are those that the form offers: the server's own "all"
 * lacks a place that players choose, also under that place itself, where it may be the only one.
 */
export function targetsToSave(values: ActionValues): string | string[] | undefined {
  const chosen = chosenTargets(values);
  return Array.isArray(chosen) && chosen.includes('all') ? targetsFor(values.actionType).map(({ _id }) => _id) : chosen;
}

/**
 * Whether a change reaches the own team alone: a trigger that players place is there for that team. `open` is the
 * trigger that the action belongs to.
 */
export function concernsOneTeam(
  { actionType, targetEventId }: ActionValues,
  open: Pick<Trigger, '_id' | 'genericProperties'> | undefined,
): boolean {
  if (!open || rulesOf(actionType).placedBy !== 'others' || actionType === 'changelatlngcompass') return false;
  const target = typeof targetEventId === 'string' ? getEventById(targetEventId) : undefined;
  return (
    open.genericProperties.eventPlacement === 'user' || target?.genericProperties.blankEventUponPlacement === open._id
  );
}

/** The hidden triggers that an action of the open trigger can fire. */
export const blankEvents = (): readonly Trigger[] => targetsFor('fireblank');
