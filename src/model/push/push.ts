import { byId } from '#core/values.ts';
import { isSame } from '#platform/shared/changes.ts';
import { valueAt } from '#platform/shared/filters.ts';
import type { Action } from '../content/actions.ts';
import { startingValue } from '../content/casting.ts';
import { ofKind } from '../content/newer-message.ts';
import type { PropertyCopy } from '../content/properties.ts';
import type { TriggerCopy } from '../content/triggers.ts';
import type { Group } from '../places/groups.ts';
import type { Location } from '../places/locations.ts';
import { hasAllNamedBy, withAllNamed } from './all-named.ts';
import { type Lacks, wholeParts } from './lacks.ts';
import { type Part, type PushedGame, settingsOfGame, sides, unheld } from './parts.ts';
import { type PushRule, pushableFields } from './pushable-fields.ts';
import { behindIn, type Given, rulesOf, updated } from './taking-over.ts';
import { type PushedFields, type PushedKind, pushedKinds } from './worker-jobs.ts';

export interface Push {
  attributesCollection: readonly PushedFields[];
  /** One action alone. */
  actionId?: string | null;
}

/** Who holds a copy of the game. */
export type Holder = 'Location' | 'group' | 'group in play';

const ownOfActions = Object.entries(pushableFields.actions).flatMap(([name, { own }]) => (own ? name : []));

/** The names with what belongs to them: a question without its answers and pictures would be another one's. */
const completed = (kind: PushedKind, names: readonly string[]): readonly string[] =>
  kind === 'actions' && names.some(name => ownOfActions.includes(name)) ? [...names, ...ownOfActions] : names;

/** What a push gives of a kind to this holder; nothing when it isn't about the kind. */
function givenOf(kind: PushedKind, { attributesCollection, actionId }: Push, holder: Holder): Given | undefined {
  const asked = attributesCollection.filter(({ type }) => type === kind);
  const names = completed(
    kind,
    asked.flatMap(({ attributes }) => attributes),
  );
  if (!names.length || (actionId && kind !== 'actions')) return undefined;
  const stays = ({ inPlay, place }: PushRule) => (holder === 'group in play' && inPlay) || (actionId && place);
  const rules = rulesOf(kind, (rule, name) => (rule.always || names.includes(name)) && !stays(rule));
  const picked = asked.flatMap(({ picked = [] }) => picked);
  return { rules, picked: new Set(actionId ? names : completed(kind, picked)) };
}

/** The copy with the kinds that its elements have by now: triggers and actions change theirs together. */
function ofSameKinds(game: Location, source: PushedGame): Location {
  const [triggers, actions] = [byId(source.triggers), byId(source.actions)];
  const trigger = (copy: TriggerCopy) => {
    const { eventType = copy.eventType } = triggers.get(copy._id) ?? {};
    return eventType === copy.eventType ? copy : { ...copy, eventType };
  };
  const action = (copy: Action) => ofKind(copy, actions.get(copy._id)?.actionType ?? copy.actionType);
  return { ...game, events: game.events.map(trigger), actions: game.actions.map(action) };
}

/** The elements with one action as its original is now, unless that names what the copy of the game lacks. */
function withAction(game: Location, source: PushedGame, push: Push, holder: Holder): Partial<Location> {
  const original = source.actions.find(({ _id }) => _id === push.actionId);
  const given = givenOf('actions', push, holder);
  if (!original || !given || !hasAllNamedBy(original, game, source)) return {};
  const renewed = (copy: Action) => updated(ofKind(copy, original.actionType), original, 'actions', given);
  return { actions: game.actions.map(copy => (copy._id === original._id ? renewed(copy) : copy)) };
}

function withKinds(game: Location, source: PushedGame, push: Push, holder: Holder): Partial<Location> {
  const given = {
    general: givenOf('general', push, holder),
    properties: givenOf('properties', push, holder),
    events: givenOf('events', push, holder),
    actions: givenOf('actions', push, holder),
  };
  function take<P extends Part>(kind: PushedKind, copies: P[], originals: readonly P[]): P[] {
    const asked = given[kind];
    if (!asked) return copies;
    const known = byId(copies);
    return originals.map(original => {
      const copy = known.get(original._id);
      return copy ? updated(copy, original, kind, asked) : unheld(original);
    });
  }
  function withValue(property: PropertyCopy): PropertyCopy {
    const keepsValue = holder === 'group in play' || !given.properties;
    if (holder === 'Location' || (keepsValue && property.value !== undefined)) return property;
    const value = startingValue(property);
    return value === property.value ? property : { ...property, value };
  }

  const [settings = settingsOfGame(game)] = take('general', ...sides(game, source).general);
  const general = {
    gameTypeVersion: settings.version,
    gameTypeContentUpdated: settings.contentUpdated,
    genericProperties: settings.genericProperties,
    gameLinks: settings.gameTypeLinks,
    gameLanguages: settings.gameTypeLanguages,
  };
  if (!given.properties && !given.events && !given.actions) return general;
  const before = given.events || given.actions ? ofSameKinds(game, source) : game;
  const both = sides(before, source);
  const elements = {
    properties: take('properties', ...both.properties),
    events: take('events', ...both.events),
    actions: take('actions', ...both.actions),
  };
  const { properties, ...others } = withAllNamed(elements, before, source);
  return { ...general, ...others, properties: properties.map(withValue) };
}

/**
 * What a push changes in a copy of the game; nothing when all is there already. It brings whole what the game type has
 * changed, with what is new of a kind, and takes away what is gone. What the copy has of its own stays unless the author
 * picked it, as does what the Location placed on its map, and what play has changed.
 */
export function changesByPush(game: Location, source: PushedGame, push: Push, holder: Holder): Partial<Location> {
  const next = (push.actionId ? withAction : withKinds)(game, source, push, holder);
  return Object.fromEntries(Object.entries(next).filter(([name, value]) => !isSame(value, valueAt(game, name))));
}

/**
 * The languages that a group offers to its players after a push: those that came to its game, too, unless it has chosen
 * among the languages before.
 */
export function languagesAfter({ groupLanguages = [], game }: Pick<Group, 'groupLanguages' | 'game'>, now: string[]) {
  const before = game.gameLanguages ?? [];
  const offersAll = before.length > 0 && before.every(language => groupLanguages.includes(language));
  return offersAll ? [...new Set([...groupLanguages, ...now])] : groupLanguages;
}

/** The ids of what a push of this kind can change in a Location: what is new of it, has changed or is gone. */
export function outdated(game: Location, source: PushedGame, kind: PushedKind): string[] {
  const [copies, originals]: [readonly Part[], readonly Part[]] = sides(game, source)[kind];
  const known = byId(copies);
  const changed = originals.filter(original => {
    const copy = known.get(original._id);
    known.delete(original._id);
    return !copy || behindIn(copy, original, kind).length > 0;
  });
  return [...changed.map(({ _id }) => _id), ...known.keys()];
}

/** Whether the Location's copy of an action is older, and then whether it can get that action alone. */
export function standingOf(game: Location, source: PushedGame, action: Action): 'up to date' | 'behind' | 'lacks more' {
  const copy = game.actions.find(({ _id }) => _id === action._id);
  const names = copy ? behindIn(copy, action, 'actions') : [];
  if (names.every(name => pushableFields.actions[name]?.place)) return 'up to date';
  return hasAllNamedBy(action, game, source) ? 'behind' : 'lacks more';
}

/** The fields of a game type that a copy of the game lacks and can still get. */
export function lacksOf(game: Location, source: PushedGame, holder: Holder): Lacks {
  const all = pushedKinds.map(kind => {
    const stays = (name: string) => holder === 'group in play' && pushableFields[kind][name]?.inPlay;
    const [copies, originals]: [readonly Part[], readonly Part[]] = sides(game, source)[kind];
    const known = byId(copies);
    const names = originals.flatMap(original => {
      const copy = known.get(original._id);
      return copy ? behindIn(copy, original, kind).filter(name => !stays(name)) : [wholeParts];
    });
    const isGone = copies.some(({ _id }) => !originals.some(original => original._id === _id));
    return [kind, [...new Set(isGone ? [...names, wholeParts] : names)]] as const;
  });
  return Object.fromEntries(all.filter(([, names]) => names.length));
}
