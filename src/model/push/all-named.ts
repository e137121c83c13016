import { byId } from '#core/values.ts';
import type { Action } from '../content/actions.ts';
import { chainsIn } from '../content/linked-order.ts';
import type { PropertyCopy } from '../content/properties.ts';
import { propertiesNamedBy, triggersNamedBy } from '../content/references.ts';
import type { Trigger, TriggerCopy } from '../content/triggers.ts';
import type { Location } from '../places/locations.ts';
import { type PushedGame, unheld } from './parts.ts';

/** The ids of the triggers and properties that an action names under its trigger. */
const namedBy = (action: Action, trigger: Trigger | undefined): string[] => [
  ...triggersNamedBy(action),
  ...propertiesNamedBy(action, trigger),
];

/** Whether a copy has all that an action names, as the game type has it: alone, the action would lead nowhere there. */
export function hasAllNamedBy(action: Action, { events, properties }: Location, source: PushedGame): boolean {
  const named = namedBy(action, byId(source.triggers).get(action.gameTypeEventId));
  const [triggers, scores] = [byId(events), byId(properties)];
  return (
    source.triggers.every(({ _id, eventType }) => !named.includes(_id) || triggers.get(_id)?.eventType === eventType) &&
    source.properties.every(({ _id }) => !named.includes(_id) || scores.has(_id))
  );
}

type Parts = Pick<Location, 'properties' | 'events' | 'actions'>;

/**
 * The copy with all that its elements name, whatever a push was for. What is new comes along; what the game type has no
 * longer stays while something leads there that doesn't in the game type. The actions of triggers that have gone go, too.
 */
export function withAllNamed(next: Parts, before: Parts, source: PushedGame): Parts {
  const actions = byId(source.actions);
  const originals = byId([...source.triggers, ...source.properties]);
  const known = byId<TriggerCopy>([...before.events, ...source.triggers.map(unheld)]);
  const chains = chainsIn(next.actions);
  const chainsOfGone = chainsIn(before.actions.filter(({ gameTypeEventId }) => !originals.has(gameTypeEventId)));
  const chainOf = (id: string) => chains.get(id) ?? chainsOfGone.get(id) ?? [];
  const leadsTo = (action: Action, trigger: Trigger) => {
    const original = actions.get(action._id);
    const isLost = (id: string) => !originals.has(id) && original && namedBy(original, trigger).includes(id);
    return namedBy(action, trigger).filter(id => !isLost(id));
  };

  const triggers = byId(next.events);
  const named = new Set<string>();
  const reach = (id: string) => {
    named.add(id);
    const found = triggers.has(id) ? undefined : known.get(id);
    if (found) triggers.set(id, found);
  };
  for (const id of chains.keys()) if (originals.has(id)) reach(id);
  // What is reached joins the triggers, and is looked at in its turn.
  for (const trigger of triggers.values()) {
    const { blankEventUponPlacement: tied, eventQuizMode, eventQuizModeProperties = [] } = trigger.genericProperties;
    if (tied) reach(tied);
    if (eventQuizMode) eventQuizModeProperties.forEach(reach);
    for (const action of chainOf(trigger._id)) leadsTo(action, trigger).forEach(reach);
  }

  const has = byId(next.properties);
  const properties = byId<PropertyCopy>([...before.properties, ...source.properties.map(unheld)]);
  const withoutActions = [...triggers.keys()].filter(id => !chains.has(id));
  return {
    properties: [...next.properties, ...[...properties.values()].filter(({ _id }) => named.has(_id) && !has.has(_id))],
    events: [...triggers.values()],
    actions: [
      ...next.actions.filter(({ gameTypeEventId }) => triggers.has(gameTypeEventId)),
      ...withoutActions.flatMap(chainOf),
    ],
  };
}
