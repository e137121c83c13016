import { getCastedValue } from '#core/values.ts';
import { Failure } from '#platform/shared/failures.ts';
import { rulesOf } from './action-kinds.ts';
import type { Action, ActionSettings } from './actions.ts';
import type { Property, PropertySettings, PropertyType, PropertyValue } from './properties.ts';

/** A value in its property's type, as it is stored. Zero and empty values stay as they come. */
function cast<V>(value: V, type: PropertyType | undefined): V | PropertyValue {
  if (!value && value !== false) return value;
  const casted = getCastedValue(value, type);
  if (Number.isNaN(casted)) throw new Failure(422, `"${value}" is not a number`);
  return casted;
}

/** The author's settings of a property, its starting value in the property's own type. */
export const castPropertySettings = (settings: PropertySettings, type: PropertyType): PropertySettings =>
  'propertyDefault' in settings ? { ...settings, propertyDefault: cast(settings.propertyDefault, type) } : settings;

/** The author's settings of an action, `value` in the type that the action works with; the same at every level. */
export function castActionSettings(
  settings: ActionSettings,
  { actionType, propertyType }: Pick<Action, 'actionType' | 'propertyType'>,
): ActionSettings {
  if (!('value' in settings)) return settings;
  return { ...settings, value: cast(settings.value, rulesOf(actionType).switches ? 'boolean' : propertyType) };
}

const nothing: Record<PropertyType, PropertyValue> = { number: 0, boolean: false, string: '' };

/** What a property starts with in play. */
export function startingValue({ propertyType, genericProperties }: Property): PropertyValue {
  const given = genericProperties.propertyDefault;
  return given === undefined || given === null || given === '' ? nothing[propertyType] : cast(given, propertyType);
}
