import type { ActionSettings } from './actions.ts';
import type { Trigger } from './triggers.ts';

/** An action's changes of the properties that its quiz is about. Others show in no form, and would count, too. */
export function quizChangesOf(
  { quizModePropertiesWithValues: changes = {} }: ActionSettings,
  trigger: Pick<Trigger, 'genericProperties'> | undefined,
): NonNullable<ActionSettings['quizModePropertiesWithValues']> {
  const { eventQuizMode, eventQuizModeProperties: named } = trigger?.genericProperties ?? {};
  if (!eventQuizMode) return {};
  return Object.fromEntries(Object.entries(changes).filter(([property]) => !named || named.includes(property)));
}
