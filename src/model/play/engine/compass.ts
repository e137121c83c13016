import { i18n } from '#core/i18n/i18n.ts';
import { stringToBoolean } from '#core/values.ts';
import type { Texts } from '../../content/texts.ts';
import type { TriggerCopy } from '../../content/triggers.ts';
import type { Outcome } from '../progress.ts';
import { writeTriggerKey } from '../trigger-key.ts';
import { withId } from './find-record.ts';
import { placedByTeam, triggersInReach } from './placing.ts';
import { passes, type Step, textFor } from './turn.ts';

/** Offers a compass that points to a trigger, or takes it away. */
export interface CompassChange {
  change: 'compass';
  trigger: string;
  shown: boolean;
  title?: Texts;
}

export function changeCompass(events: readonly TriggerCopy[], { trigger, shown, title }: CompassChange): void {
  const found = withId(events, trigger);
  if (found) Object.assign(found.genericProperties, { compassActive: shown, compassTitle: title });
}

export function changeLatLngCompass(step: Step): Outcome {
  const { turn, team, action, settings } = step;
  const { group, effects } = turn;
  const trigger = action.targetEventId ?? '';
  const shown = stringToBoolean(settings.value);
  const change: CompassChange = { change: 'compass', trigger, shown, title: settings.title };
  const isForAll = settings.appliesTo === 'group';
  let placementId: string | undefined;
  if (isForAll) {
    turn.changeEveryTeam(change);
    changeCompass(group.game.events, change);
  } else {
    const triggers = triggersInReach(step, [trigger]);
    changeCompass(triggers, change);
    placementId = withId(triggers, trigger)?.placementId;
    // Elsewhere the action leads to what the team has placed: the trigger itself has no place.
    for (const placed of placementId ? [] : placedByTeam(step, trigger)) {
      changeCompass([placed], change);
      placementId = placed.placementId;
    }
  }
  const target = withId(group.game.events, trigger);
  const location = target ? textFor(team, target.eventName) : 'Location N/A';
  const values = { user: team._id, value: shown, location };
  const message = i18n.__('latlngcompass_visibility_changed', values, team.teamLanguage);
  if (shown && settings.openDirect && (!isForAll || turn.speaksToAll(action))) {
    const content = {
      success: true,
      type: 'info',
      code: 0,
      link: 'open-compass',
      linkId: writeTriggerKey({ eventId: trigger, placementId }),
      openDirect: true,
    } as const;
    effects.push({ do: 'alert', to: isForAll ? 'every team' : team._id, content });
  }
  return passes(message);
}
