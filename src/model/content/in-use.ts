import type { TextKey } from '#core/i18n/keys.ts';
import { translatePrioritized } from '#core/languages.ts';
import type { Action } from './actions.ts';
import type { Property } from './properties.ts';
import { propertiesNeededBy, triggersNamedBy } from './references.ts';
import type { Trigger } from './triggers.ts';

/** Why something can't be removed: a text, and the trigger that it names. */
export interface InUse<Key extends TextKey> {
  key: Key;
  trigger: Trigger | undefined;
  action?: Action;
}

type TriggerRefusal = Extract<TextKey, `admin_gametype_triggers_remove_${string}error${string}`>;
type PropertyRefusal = Extract<TextKey, `admin_gametype_properties_remove_error${string}`>;

/** A trigger's name in a refusal. The one that fires as a team is made has none. */
export const namedInTexts = (trigger: Pick<Trigger, 'eventName'> | undefined): string | { text: TextKey } =>
  translatePrioritized(trigger?.eventName) || { text: 'admin_gametype_triggers_login' };

/** What a game type consists of. */
export interface Elements {
  properties: readonly Property[];
  triggers: readonly Trigger[];
  actions: readonly Action[];
}

/** The trigger that holds the action. */
export const ownerOf = (action: Action, triggers: readonly Trigger[]) =>
  triggers.find(({ _id }) => _id === action.gameTypeEventId);

/** A trigger and the blank trigger that goes with it: one that a copy of the trigger shares stays with the copy. */
export function pairOf(trigger: Trigger, triggers: readonly Trigger[]): Trigger[] {
  const { blankEventUponPlacement: tiedId } = trigger.genericProperties;
  const tied = triggers.find(({ _id }) => _id === tiedId);
  const owners = triggers.filter(({ genericProperties }) => genericProperties.blankEventUponPlacement === tiedId);
  return tied && owners.length === 1 ? [trigger, tied] : [trigger];
}

/** What keeps a trigger, and the blank one tied to it, from being removed. Their own actions go with them. */
export function triggerInUse(
  trigger: Trigger,
  { triggers, actions }: Omit<Elements, 'properties'>,
): InUse<TriggerRefusal> | undefined {
  const placed = triggers.find(({ genericProperties }) => genericProperties.blankEventUponPlacement === trigger._id);
  if (placed) return { key: 'admin_gametype_triggers_remove_error_blank_placement', trigger: placed };

  const removed = new Map(pairOf(trigger, triggers).map(one => [one._id, one]));
  for (const action of actions) {
    if (removed.has(action.gameTypeEventId)) continue;
    const named = [...triggersNamedBy(action)].find(id => removed.has(id));
    if (!named) continue;
    return { key: refusal(action, removed.get(named)), trigger: ownerOf(action, triggers), action };
  }
  return undefined;
}

function refusal({ actionType }: Action, used: Trigger | undefined): TriggerRefusal {
  if (actionType === 'choicepicker') return 'admin_gametype_triggers_remove_option_error';
  const isBlank = used?.eventType === 'blank';
  return isBlank && actionType !== 'fireblank'
    ? 'admin_gametype_triggers_remove_negative_error'
    : 'admin_gametype_triggers_remove_error';
}

/** What keeps a property from being removed: actions that change, check or award it, and quizzes. */
export function propertyInUse(
  id: string,
  { triggers, actions }: Omit<Elements, 'properties'>,
): InUse<PropertyRefusal> | undefined {
  const action = actions.find(action => propertiesNeededBy(action).includes(id));
  if (action) return { key: 'admin_gametype_properties_remove_error', trigger: ownerOf(action, triggers), action };
  const quiz = triggers.find(({ genericProperties }) => genericProperties.eventQuizModeProperties?.includes(id));
  return quiz && { key: 'admin_gametype_properties_remove_error_quizmode', trigger: quiz };
}

/** An action that shows or hides the ranking, when this property is all that the ranking has. */
export function rankingNeeds(property: Property, { properties, actions }: Omit<Elements, 'triggers'>) {
  const ranked = properties.filter(({ propertyShowHighscore }) => propertyShowHighscore);
  const isLast = ranked.length === 1 && ranked[0]?._id === property._id;
  return isLast ? actions.find(({ actionType }) => actionType === 'changeshowhighscores') : undefined;
}
