import { isSame } from '#platform/shared/changes.ts';
import { isRecord, valueAt } from '#platform/shared/filters.ts';
import { startingValue } from '../content/casting.ts';
import type { GameType } from '../content/game-types.ts';
import type { Elements } from '../content/in-use.ts';
import type { PropertyCopy } from '../content/properties.ts';
import { withWorkingSounds } from '../content/working-sound.ts';
import { type PushedFields, type PushedKind, pushedKinds } from '../office/worker-jobs.ts';
import type { PartitionedDocument } from '../partitions.ts';
import type { Location } from '../places/locations.ts';
import { type Lacks, wholeParts } from './lacks.ts';
import { type PushRule, pushableFields } from './pushable-fields.ts';

/** A game type as it is now. */
export interface PushedGame extends Elements {
  gameType: GameType;
}

export interface Push {
  attributesCollection: readonly PushedFields[];
  /** One action alone. */
  actionId?: string | null;
}

/** Who holds a copy of the game. */
export type Holder = 'Location' | 'group' | 'group in play';

/** An element of a game type or a copy of one; or the general settings of either, seen as one. */
interface Part extends PartitionedDocument {
  version: number;
  contentUpdated?: number;
  genericProperties: object;
}

const withoutGaps = <T extends object>(record: T): T =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;

/** The general settings of a game type, by the names under which they are pushed. */
export const settingsOfType = ({ _id, version, contentUpdated, genericProperties, gameTypeLinks }: GameType) =>
  withoutGaps({
    _id,
    version,
    contentUpdated,
    genericProperties,
    gameTypeLinks,
    gameTypeLanguages: genericProperties.gameTypeLanguages ?? [],
  });

const settingsOfGame = (game: Location) =>
  withoutGaps({
    _id: game.gameTypeId,
    version: game.gameTypeVersion,
    contentUpdated: game.gameTypeContentUpdated,
    genericProperties: game.genericProperties,
    gameTypeLinks: game.gameLinks,
    gameTypeLanguages: game.gameLanguages,
  });

/** The copies and the originals of each kind. */
function sides(game: Location, { gameType, properties, triggers, actions }: PushedGame) {
  return {
    general: [[settingsOfGame(game)], [settingsOfType(gameType)]],
    properties: [game.properties, properties],
    events: [game.events, triggers],
    actions: [game.actions, actions],
  } satisfies Record<PushedKind, [Part[], readonly Part[]]>;
}

type Rules = readonly (readonly [name: string, rule: PushRule])[];

const rulesOf = (kind: PushedKind, holds: (rule: PushRule, name: string) => unknown): Rules =>
  Object.entries(pushableFields[kind]).filter(([name, rule]) => holds(rule, name));

const ofEachKind = (holds: (rule: PushRule) => unknown): Record<PushedKind, Rules> => ({
  general: rulesOf('general', holds),
  properties: rulesOf('properties', holds),
  events: rulesOf('events', holds),
  actions: rulesOf('actions', holds),
});
const own = ofEachKind(rule => rule.own);
const shared = ofEachKind(rule => !rule.own);
const inPlay = ofEachKind(rule => rule.inPlay);

const fieldOf = (part: Part, name: string, { beside }: PushRule): unknown =>
  Reflect.get(beside ? part : part.genericProperties, name);

/** A value as people gave it: forms make empty lists and texts of missing ones, and nobody changed anything by that. */
const given = (value: unknown): unknown =>
  (Array.isArray(value) || isRecord(value)) && !Object.keys(value).length ? undefined : value;

const differing = (a: Part, b: Part, rules: Rules): string[] =>
  rules.flatMap(([name, rule]) => (isSame(given(fieldOf(a, name, rule)), given(fieldOf(b, name, rule))) ? [] : [name]));

const isEqual = (a: Part, b: Part, rules: Rules): boolean => !differing(a, b, rules).length;

/** The copy with these fields as the original has them; the very same when nothing changes. */
function updated<P extends Part>(copy: P, original: Part, kind: PushedKind, rules: Rules): P {
  const source = {
    ...original,
    genericProperties: withWorkingSounds(copy.genericProperties, original.genericProperties),
  };
  const taken = (beside: boolean) =>
    Object.fromEntries(
      rules
        .filter(([, rule]) => beside === (rule.beside ?? false))
        .map(([name, rule]) => [name, fieldOf(source, name, rule)]),
    );
  const next = {
    ...copy,
    ...taken(true),
    genericProperties: withoutGaps({ ...copy.genericProperties, ...taken(false) }),
  };
  // Fields that a push left out can still be pushed later: only a copy that has everything is up to date.
  if (isEqual(next, original, shared[kind])) next.version = original.version;
  if (isEqual(next, original, own[kind])) next.contentUpdated = original.contentUpdated;
  const whole = withoutGaps(next);
  return isSame(whole, copy) ? copy : whole;
}

/**
 * What a push changes in a copy of the game; nothing when all is there already. Beside the chosen fields it brings what
 * is new of a kind and takes away what is gone. What the Location placed on its map, and what play has changed, stay.
 */
export function changesByPush(game: Location, source: PushedGame, push: Push, holder: Holder): Partial<Location> {
  const isPlayed = holder === 'group in play';

  function rulesFor(kind: PushedKind): Rules {
    const names = push.attributesCollection.flatMap(({ type, attributes }) => (type === kind ? attributes : []));
    if (!names.length || (push.actionId && kind !== 'actions')) return [];
    return rulesOf(
      kind,
      ({ always, inPlay }, name) => (always ? !push.actionId : names.includes(name)) && !(isPlayed && inPlay),
    );
  }

  function take<P extends Part>(kind: PushedKind, copies: P[], originals: readonly P[]): P[] {
    const rules = rulesFor(kind);
    if (!rules.length) return copies;
    const known = new Map(copies.map(copy => [copy._id, copy]));
    const renewed = (original: P): P => {
      const copy = known.get(original._id);
      return copy ? updated(copy, original, kind, rules) : unheld(original);
    };
    if (!push.actionId) return originals.map(renewed);
    const one = originals.find(({ _id }) => _id === push.actionId);
    return copies.map(copy => (one && one._id === copy._id ? renewed(one) : copy));
  }

  function withValue(property: PropertyCopy): PropertyCopy {
    if (holder === 'Location' || (isPlayed && property.value !== undefined)) return property;
    const value = startingValue(property);
    return value === property.value ? property : { ...property, value };
  }

  const both = sides(game, source);
  const [settings = settingsOfGame(game)] = take('general', ...both.general);
  const properties = take('properties', ...both.properties);
  const next: Partial<Location> = {
    gameTypeVersion: settings.version,
    gameTypeContentUpdated: settings.contentUpdated,
    genericProperties: settings.genericProperties,
    gameLinks: settings.gameTypeLinks,
    gameLanguages: settings.gameTypeLanguages,
    properties: properties === game.properties ? properties : properties.map(withValue),
    events: take('events', ...both.events),
    actions: take('actions', ...both.actions),
  };
  return Object.fromEntries(Object.entries(next).filter(([name, value]) => !isSame(value, valueAt(game, name))));
}

/** An original without the partitions that hold it: a copy belongs where its game does. */
const unheld = <P extends Part>(original: P): P => withoutGaps({ ...original, _groupId: undefined });

/** The fields in which the original has changed since, unless the copy has them as they are now. */
const behindIn = (copy: Part, original: Part, kind: PushedKind): string[] => [
  ...(copy.version === original.version ? [] : differing(copy, original, shared[kind])),
  ...(copy.contentUpdated === original.contentUpdated ? [] : differing(copy, original, own[kind])),
];

/** The ids of what a push of this kind can change in a Location: what is new of it, has changed or is gone. */
export function outdated(game: Location, source: PushedGame, kind: PushedKind): string[] {
  const [copies, originals]: [readonly Part[], readonly Part[]] = sides(game, source)[kind];
  const known = new Map(copies.map(copy => [copy._id, copy]));
  const changed = originals.filter(original => {
    const copy = known.get(original._id);
    known.delete(original._id);
    return !copy || behindIn(copy, original, kind).length > 0;
  });
  return [...changed.map(({ _id }) => _id), ...known.keys()];
}

/** The fields of a game type that a copy of the game lacks and can still get. */
export function lacksOf(game: Location, source: PushedGame, holder: Holder): Lacks {
  const all = pushedKinds.map(kind => {
    const stays = (name: string) => holder === 'group in play' && inPlay[kind].some(([one]) => one === name);
    const [copies, originals]: [readonly Part[], readonly Part[]] = sides(game, source)[kind];
    const known = new Map(copies.map(copy => [copy._id, copy]));
    const names = originals.flatMap(original => {
      const copy = known.get(original._id);
      return copy ? behindIn(copy, original, kind).filter(name => !stays(name)) : [wholeParts];
    });
    const isGone = copies.some(({ _id }) => !originals.some(original => original._id === _id));
    return [kind, [...new Set(isGone ? [...names, wholeParts] : names)]] as const;
  });
  return Object.fromEntries(all.filter(([, names]) => names.length));
}

/** Whether the two differ in what Locations may have of their own. */
export const hasOtherContent = (kind: PushedKind, a: Part, b: Part): boolean => !isEqual(a, b, own[kind]);
