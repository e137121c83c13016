import { isRecord } from '#platform/shared/filters.ts';
import {
  flag,
  milliseconds,
  number,
  oneOf,
  orNull,
  record,
  type Shape,
  scalar,
  text,
} from '#platform/shared/shapes.ts';
import { actionKinds } from './action-kinds.ts';
import { actionSettings } from './action-settings.ts';
import { type Action, type ActionKind, GameTypeEventActions } from './actions.ts';
import { gameTypeFields } from './game-type-operations.ts';
import { type GameType, GameTypes } from './game-types.ts';
import { GameTypeProperties, type PropertyCopy, type PropertyType } from './properties.ts';
import { propertyFields } from './property-operations.ts';
import { partial, shapesOf } from './setting-rules.ts';
import { triggerFields } from './trigger-operations.ts';
import { GameTypeEvents, type LatLng, type TriggerCopy, type TriggerKind } from './triggers.ts';

// How the parts of a game are read, in a game type and in all copies of it. What authors set has its shape beside the
// rule by which it is sent; here stands what the system writes.

/** A trigger or an action of a kind that only another version knows stays in its game. */
const anyKind: Shape<string> = text;

/** The fields that each part of a game has. */
const part = { gameTypeId: text, created: milliseconds, lastUpdated: milliseconds, version: number };

/** A point on the map; numbers beyond the map are none. */
export const point: Shape<LatLng> = {
  read(value) {
    const { lat, lng } = isRecord(value) ? value : {};
    const isOnMap = typeof lat === 'number' && Math.abs(lat) <= 90 && typeof lng === 'number';
    return isOnMap ? (value as unknown as LatLng) : undefined;
  },
};

const propertyType = oneOf('number', 'boolean', 'string');
const propertyOf = (propertyType: Shape<PropertyType>) => {
  const { propertyName, genericProperties, ...others } = shapesOf(propertyFields);
  return record<PropertyCopy>({ ...part, propertyName, propertyType, genericProperties }, { ...others, value: scalar });
};
export const property = propertyOf(propertyType);

const { eventName, genericProperties: triggerSettings, ...ofTrigger } = shapesOf(triggerFields);
export const trigger = record<TriggerCopy>(
  { ...part, eventType: anyKind as Shape<TriggerKind>, eventName, genericProperties: triggerSettings },
  { ...ofTrigger, latlng: point, hidden: flag, active: orNull(flag), visible: orNull(flag) },
);

export const kind = oneOf(...(Object.keys(actionKinds) as ActionKind[]));
export const action = record<Action>({
  ...part,
  gameTypeEventId: text,
  actionType: anyKind as Shape<ActionKind>,
  genericProperties: partial(actionSettings).shape,
  nextActions: record<Action['nextActions']>({}),
});

const { gameTypeName, genericProperties, ...ofGameType } = shapesOf(gameTypeFields);
export const gameSettings = genericProperties;
GameTypes.readAs(
  record<GameType>(
    { gameTypeName, genericProperties, created: milliseconds, lastUpdated: milliseconds, version: number },
    ofGameType,
  ),
);
// A stored document can't be left out: a type that can't be read counts as text.
GameTypeProperties.readAs(propertyOf({ ...propertyType, none: 'string' }));
GameTypeEvents.readAs(trigger);
GameTypeEventActions.readAs(action);
