import { isRecord } from '#platform/shared/filters.ts';
import { actionSettings, type Named } from './action-settings.ts';
import type { Action, ActionSettings } from './actions.ts';
import { quizChangesOf } from './quiz-changes.ts';
import type { Trigger } from './triggers.ts';

type Rename = (id: string) => string;

/** Gives the new id of a trigger or property that something refers to. */
export interface Renames {
  trigger: Rename;
  property: Rename;
}

const rules: Record<string, { schema: unknown; names?: Named } | undefined> = actionSettings;

/** Triggers are named alone or by options, properties alone or as keys. */
const within = {
  trigger: (value: unknown, rename: Rename): unknown => {
    if (Array.isArray(value)) return value.map(one => within.trigger(one, rename));
    if (isRecord(value)) return { ...value, targetEventId: within.trigger(value.targetEventId, rename) };
    return typeof value === 'string' && value ? rename(value) : value;
  },
  property: (value: unknown, rename: Rename): unknown => {
    if (isRecord(value)) return Object.fromEntries(Object.entries(value).map(([id, one]) => [rename(id), one]));
    return typeof value === 'string' && value && value !== 'none' ? rename(value) : value;
  },
};

/** What of an action names other elements of its game. */
type Naming = Pick<Action, 'targetEventId' | 'property' | 'genericProperties'>;

/** The action with other ids for the triggers and properties that it works with. Its place in a chain stays. */
export function repointAction<A extends Naming>(action: A, to: Renames): A {
  const settings = Object.entries(action.genericProperties).map(([name, value]) => {
    const names = rules[name]?.names;
    return [name, names ? within[names](value, to[names]) : value];
  });
  return {
    ...action,
    ...(action.targetEventId && { targetEventId: to.trigger(action.targetEventId) }),
    ...(action.property && { property: to.property(action.property) }),
    genericProperties: Object.fromEntries(settings) as ActionSettings,
  };
}

/** The trigger with other ids for the trigger that is tied to it and the properties of its quiz. */
export function repointTrigger<T extends Trigger>(trigger: T, to: Renames): T {
  const { blankEventUponPlacement: tied, eventQuizModeProperties: properties } = trigger.genericProperties;
  return {
    ...trigger,
    genericProperties: {
      ...trigger.genericProperties,
      ...(tied && { blankEventUponPlacement: to.trigger(tied) }),
      ...(properties && { eventQuizModeProperties: properties.map(to.property) }),
    },
  };
}

/** The ids that an action names of one kind. */
function namedBy(action: Naming, names: Named): Set<string> {
  const named = new Set<string>();
  const note = (id: string) => {
    named.add(id);
    return id;
  };
  const pass = (id: string) => id;
  repointAction(action, { trigger: pass, property: pass, [names]: note });
  return named;
}

/** The triggers that the action works on or may fire. */
export const triggersNamedBy = (action: Naming): Set<string> => namedBy(action, 'trigger');

/** The properties without which the action can't do its work. */
export const propertiesNeededBy = ({ property, genericProperties }: Naming): string[] =>
  [property, genericProperties.propertyAwardProperty].flatMap(id => id || []);

/** The properties that the action works with under its trigger. What has left a quiz is no longer paid. */
export const propertiesNamedBy = (action: Naming, trigger: Trigger | undefined): Set<string> => {
  const { genericProperties: settings } = action;
  const quizModePropertiesWithValues = quizChangesOf(settings, trigger);
  return namedBy({ ...action, genericProperties: { ...settings, quizModePropertiesWithValues } }, 'property');
};
