import { trimString } from '#core/texts.ts';
import type { PartitionedDocument } from '../partitions.ts';
import type { Location } from '../places/locations.ts';
import type { Action } from './actions.ts';
import type { Elements } from './in-use.ts';
import { chainsIn, linked } from './linked-order.ts';
import { type Renames, repointAction, repointTrigger } from './references.ts';
import type { Texts } from './texts.ts';

/** From the id of each copied element to the id of its copy. */
export interface CopiedIds {
  properties: ReadonlyMap<string, string>;
  triggers: ReadonlyMap<string, string>;
  actions: ReadonlyMap<string, string>;
}

/** Makes the ids of copies, each for its collection. */
export type NewId = (collection: 'GameTypeProperties' | 'GameTypeEvents' | 'GameTypeEventActions') => string;

/** The new id of a copied element; any other keeps its id, such as a trigger beside the copied ones. */
const follow = (ids: ReadonlyMap<string, string>) => (id: string) => ids.get(id) ?? id;

const renames = ({ properties, triggers }: CopiedIds): Renames => ({
  property: follow(properties),
  trigger: follow(triggers),
});

/** A record without the partitions that hold it: its copy belongs where it is stored. */
export function unbound<T extends PartitionedDocument>({ _groupId, ...record }: T): Omit<T, '_groupId'> {
  return record;
}

function repointChain<A extends Action>(action: A, ids: CopiedIds): A {
  const { default: next } = action.nextActions;
  return {
    ...repointAction(action, renames(ids)),
    gameTypeEventId: follow(ids.triggers)(action.gameTypeEventId),
    nextActions: { default: next && follow(ids.actions)(next) },
  };
}

/**
 * Copies of elements for a game type, with new ids and everything that they refer to among them pointing at the copies.
 * Chains run through copies alone, also where a source's chain was broken.
 */
export function copyElements({ properties, triggers, actions }: Elements, gameTypeId: string, newId: NewId) {
  const fresh = (records: readonly { _id: string }[], collection: Parameters<NewId>[0]) =>
    new Map(records.map(({ _id }) => [_id, newId(collection)]));
  const ids: CopiedIds = {
    properties: fresh(properties, 'GameTypeProperties'),
    triggers: fresh(triggers, 'GameTypeEvents'),
    actions: fresh(actions, 'GameTypeEventActions'),
  };
  const copy = <T extends PartitionedDocument>(record: T, copies: ReadonlyMap<string, string>) => ({
    ...unbound(record),
    _id: follow(copies)(record._id),
    gameTypeId,
  });

  return {
    ids,
    properties: properties.map(property => copy(property, ids.properties)),
    triggers: triggers.map(trigger => copy(repointTrigger(trigger, renames(ids)), ids.triggers)),
    actions: [...chainsIn(actions).values()]
      .flatMap(linked)
      .map(action => copy(repointChain(action, ids), ids.actions)),
  };
}

/** The elements that some triggers of a game type bring along: themselves and their actions. */
export function elementsOf(triggerIds: readonly string[], { triggers, actions }: Elements): Elements {
  const wanted = new Set(triggerIds);
  return {
    properties: [],
    triggers: triggers.filter(({ _id }) => wanted.has(_id)),
    actions: actions.filter(({ gameTypeEventId }) => wanted.has(gameTypeEventId)),
  };
}

/** A Location of the source as one of the copied game type: its elements carry the ids of the copies. */
export function repointLocation(location: Location, gameTypeId: string, ids: CopiedIds): Omit<Location, '_id'> {
  const { _id, _groupId, ...kept } = location;
  const move = <T extends { _id: string }>(record: T, copies: ReadonlyMap<string, string>) => ({
    ...record,
    _id: follow(copies)(record._id),
    gameTypeId,
  });
  return {
    ...kept,
    gameTypeId,
    properties: location.properties.map(property => move(property, ids.properties)),
    events: location.events.map(trigger => move(repointTrigger(trigger, renames(ids)), ids.triggers)),
    actions: location.actions.map(action => move(repointChain(action, ids), ids.actions)),
  };
}

const shortened = (text: string, length: number): string =>
  text.length > length ? `${trimString(text, length - 1, true).trimEnd()}…` : text;

/** The name of a copy in every language, within a number of letters: what tells copies apart is always there. */
export const copiedName = (name: Texts, mark: string, letters: number): Texts => {
  const ending = ` (${mark})`;
  return Object.fromEntries(
    Object.entries(name).map(([language, text]) => [
      language,
      (shortened(text, letters - ending.length) + ending).trim(),
    ]),
  );
};
