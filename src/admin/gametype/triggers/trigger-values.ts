import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Texts } from '#core/languages.ts';
import type { SentTriggerSettings } from '#model/content/trigger-operations.ts';
import type { Trigger, TriggerKind, TriggerSettings } from '#model/content/triggers.ts';
import { textsIn } from '../editor-texts.ts';

/** A number as it stands in its field, which may be empty or hold another text. */
type Typed = number | string;

/** What the form of a trigger holds, under the names of the record. */
export type TriggerValues = {
  eventType: TriggerKind;
  eventName: Texts;
  eventDescription: Texts;
  eventRadius: Typed;
  eventPlacement: NonNullable<TriggerSettings['eventPlacement']>;
  eventPlacementDistanceMin: Typed;
  eventPlacementDistance: Typed;
  eventIconId?: string;
  eventIconSize: number;
  eventFaIcon: string;
  eventAnnotationVisible: boolean;
  eventManualTriggerAllowed: boolean;
  eventVisible: boolean;
  eventActive: boolean;
  eventTimerTimeout: Typed;
  eventTimerUnits: NonNullable<TriggerSettings['eventTimerUnits']>;
  eventMultiUse: boolean;
  eventQuizMode: boolean;
  eventQuizModeProperties: string[];
};

/** A new trigger begins visible and active; players see a countdown only when its author wants it. */
const atStart = (kind: TriggerKind): TriggerSettings => ({ eventVisible: kind !== 'timer', eventActive: true });

export function valuesOf(trigger: Trigger | undefined, newKind: TriggerKind): TriggerValues {
  const eventType = trigger?.eventType ?? newKind;
  const settings = trigger?.genericProperties ?? atStart(eventType);
  return {
    eventType,
    eventName: trigger?.eventName ?? {},
    eventDescription: trigger?.eventDescription ?? {},
    eventRadius: trigger?.eventRadius ?? '',
    eventPlacement: settings.eventPlacement ?? 'manual',
    eventPlacementDistanceMin: settings.eventPlacementDistanceMin ?? '',
    eventPlacementDistance: settings.eventPlacementDistance ?? '',
    eventIconId: settings.eventIconId,
    eventIconSize: settings.eventIconSize ?? globals.IMG_SIZE_MAX,
    // Players see the picture where there are both.
    eventFaIcon: settings.eventIconId ? '' : (settings.eventFaIcon ?? ''),
    eventAnnotationVisible: settings.eventAnnotationVisible ?? false,
    eventManualTriggerAllowed: settings.eventManualTriggerAllowed ?? false,
    eventVisible: settings.eventVisible ?? false,
    eventActive: settings.eventActive ?? false,
    eventTimerTimeout: settings.eventTimerTimeout ?? '',
    eventTimerUnits: settings.eventTimerUnits ?? 'minutes',
    eventMultiUse: settings.eventMultiUse ?? false,
    eventQuizMode: settings.eventQuizMode ?? false,
    eventQuizModeProperties: settings.eventQuizModeProperties ?? [],
  };
}

/** The settings that a save sends: those that count for the kind. The model replaces the stored ones as a whole. */
function settingsOf(values: TriggerValues): SentTriggerSettings {
  const { eventType, eventIconId, eventAnnotationVisible, eventQuizMode } = values;
  const isOnMap = eventType === 'latlng';
  const isTimer = eventType === 'timer';
  const isButton = eventType === 'user';
  const isRandom = isOnMap && values.eventPlacement === 'random_login';
  const sent = <Value>(counts: boolean, value: Value) => (counts ? value : undefined);
  return {
    eventIconId: sent(isOnMap || isButton, eventIconId),
    eventIconSize: sent(isOnMap, values.eventIconSize),
    eventFaIcon: sent(isButton && !eventIconId, values.eventFaIcon || undefined),
    eventPlacement: sent(isOnMap, values.eventPlacement),
    eventPlacementDistanceMin: sent(isRandom, Number(values.eventPlacementDistanceMin)),
    eventPlacementDistance: sent(isRandom, Number(values.eventPlacementDistance)),
    eventAnnotationVisible: sent(isOnMap, eventAnnotationVisible),
    eventManualTriggerAllowed: sent(isOnMap && eventAnnotationVisible, values.eventManualTriggerAllowed),
    eventVisible: sent(isOnMap || isTimer || isButton, values.eventVisible),
    eventActive: sent(isOnMap || isButton, values.eventActive),
    eventTimerTimeout: sent(isTimer, Number(values.eventTimerTimeout)),
    eventTimerUnits: sent(isTimer, values.eventTimerUnits),
    eventMultiUse: sent(isNamed(values), values.eventMultiUse),
    eventQuizMode: sent(eventQuizMode, true),
    eventQuizModeProperties: sent(eventQuizMode, values.eventQuizModeProperties),
  };
}

/** Whether a trigger has the pin until its author chooses another picture. */
export const beginsWithPin = (trigger: Trigger | undefined, { eventType }: Pick<TriggerValues, 'eventType'>): boolean =>
  !trigger && eventType === 'latlng';

/** Whether a trigger has a name: teams never see one that fires as they are made. */
export const isNamed = ({ eventType }: Pick<TriggerValues, 'eventType'>): boolean => eventType !== 'login';

/** The record that a save sends. */
export function recordOf(values: TriggerValues, languages: readonly string[]) {
  const { eventType, eventName, eventDescription, eventRadius } = values;
  // Texts that were written before the kind was chosen would name a trigger that has no name.
  const written = (texts: Texts) => (isNamed(values) ? textsIn(languages, texts) : {});
  return {
    eventType,
    eventName: written(eventName),
    eventDescription: written(eventDescription),
    ...(eventType === 'latlng' && { eventRadius: eventRadius === '' ? null : Number(eventRadius) }),
    genericProperties: settingsOf(values),
  };
}

/** The longest countdown: a week in minutes, nearly three hours in seconds. */
export const timerMaxValue = 10_080;

const isWhole = (typed: Typed) => /^\d*$/.test(String(typed));

/** The faults that keep the form from being saved, by field. Texts count in the language that is edited alone. */
export function errorsOf(values: TriggerValues, language: string, hasIcon: boolean) {
  const { eventType, eventName, eventDescription, eventRadius } = values;
  const { eventPlacement, eventPlacementDistanceMin: nearest, eventPlacementDistance: farthest } = values;
  const timeout = values.eventTimerTimeout;
  const isOnMap = eventType === 'latlng';
  const isRandom = isOnMap && eventPlacement === 'random_login';
  const distanceError = i18n.__('admin_gametype_triggers_latlng_placement_distance_error');
  return {
    eventPlacementDistanceMin: isRandom && !isWhole(nearest) && distanceError,
    eventPlacementDistance: isRandom && (farthest === '' || !isWhole(farthest)) && distanceError,
    eventName: isNamed(values) && !eventName[language]?.trim() && i18n.__('admin_gametype_triggers_name_error'),
    eventDescription:
      isNamed(values) && !eventDescription[language]?.trim() && i18n.__('admin_gametype_triggers_description_error'),
    eventRadius: isOnMap && !isWhole(eventRadius) && i18n.__('admin_gametype_triggers_latlng_radius_error'),
    eventIconId: isOnMap && !hasIcon && i18n.__('admin_gametype_triggers_icon_error'),
    eventTimerTimeout:
      eventType === 'timer' &&
      !(isWhole(timeout) && Number(timeout) >= 1 && Number(timeout) <= timerMaxValue) &&
      i18n.__('admin_gametype_triggers_timer_value_error', { max: timerMaxValue }),
  };
}
