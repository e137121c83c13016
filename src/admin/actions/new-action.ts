import { rulesOf } from '#model/content/action-kinds.ts';
import type { ActionKind } from '#model/content/actions.ts';
import type { Property } from '#model/content/properties.ts';
import { type ActionValues, newValues, textsOf } from './action-values.ts';
import { getProperties } from './editing-level.ts';
import { takesSeveral, targetsFor } from './targets.ts';

/** The properties on which a new action of the kind can work. */
export function propertiesFor(kind: ActionKind): readonly Property[] {
  const { property } = rulesOf(kind);
  if (!property) return [];
  return property === 'any' ? getProperties() : getProperties('number', true);
}

/** The operator and value that the form shows first for a property, by its type. */
export function startWith(kind: ActionKind, property: Property | undefined): Partial<ActionValues> {
  const type = property?.propertyType;
  const change = type === 'number' ? 'sum' : 'assignValue';
  return {
    property: property?._id,
    operator: kind === 'checkproperty' ? 'equalTo' : change,
    value: type === 'boolean' ? true : '',
  };
}

/** The values with which the form of a new action begins: the first of everything that has to be chosen. */
export function startValues(kind: ActionKind): ActionValues {
  const { property, target } = rulesOf(kind);
  return {
    ...newValues(kind),
    ...(property && startWith(kind, propertiesFor(kind)[0])),
    ...(target && { targetEventId: takesSeveral(kind) ? [] : targetsFor(kind)[0]?._id }),
  };
}

/**
 * The form after another kind was chosen. Written texts stay, but not the settings of the kind before: the new form may
 * not show them, and they would count in play all the same.
 */
export function turnedInto(kind: ActionKind, values: ActionValues): ActionValues {
  const emptied = Object.fromEntries(Object.keys(values).map(name => [name, undefined]));
  return { ...emptied, ...startValues(kind), ...textsOf(values), lettersChosenIn: values.lettersChosenIn };
}
