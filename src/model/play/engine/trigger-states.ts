import { i18n } from '#core/i18n/i18n.ts';
import { stringToBoolean } from '#core/values.ts';
import type { Action, ActionKind, ActionSettings } from '../../content/actions.ts';
import type { ActiveTimeout, TriggerCopy, TriggerSettings } from '../../content/triggers.ts';
import type { Outcome } from '../steps.ts';
import type { Team } from '../teams.ts';
import { withId } from './find-record.ts';
import { triggersInReach } from './placing.ts';
import { passes, type Step, textFor, triggerFor } from './turn.ts';

/** Shows or hides triggers, and lets them fire or not. */
export interface StateChange {
  change: 'trigger states';
  triggers: string[];
  set?: Pick<TriggerSettings, 'eventActive' | 'eventVisible'>;
  /** The time of the change: time-outs that have ended by then say nothing of the new state. */
  now?: number;
  /** A change of activity alone, which also rules over time-outs. */
  activity?: Activity;
}

interface Activity {
  to: boolean;
  /** The time-out until which the state before counts. */
  after?: ActiveTimeout;
  /** Ends the time-out of a trigger that has the new state already. */
  settles?: boolean;
}

export function changeStates(events: readonly TriggerCopy[], { triggers, set, now = 0, activity }: StateChange): void {
  for (const id of new Set(triggers)) {
    const state = withId(events, id)?.genericProperties;
    if (!state) continue;
    Object.assign(state, set);
    if (Number(state.eventActiveTimeout?.timestamp) <= now) delete state.eventActiveTimeout;
    const isNew = activity && state.eventActive !== activity.to;
    if (!isNew && !activity?.settles) continue;
    state.eventActive = activity.to;
    delete state.eventActiveTimeout;
    if (isNew && activity.after) state.eventActiveTimeout = activity.after;
  }
}

const isOn = ({ value }: ActionSettings) => stringToBoolean(value);

interface Family {
  changes(step: Step): Omit<StateChange, 'change' | 'triggers'>;
  /** The live log's text for one trigger of one team. */
  forTeam: 'event_visibility_changed' | 'event_activeness_changed' | 'event_activeness_visibility_changed';
  /** The log's words for the new state of a trigger of every team, on and off. */
  states: readonly [EveryTeamsState, EveryTeamsState];
  by(team: Team): string;
}

type EveryTeamsState =
  | `event_visibility_${'visible' | 'invisible'}`
  | `event_activeness_${'active' | 'inactive'}`
  | `event_activeness_visibility_${'active' | 'inactive'}`;

const visibility: Family = {
  changes: ({ settings }) => ({ set: { eventVisible: isOn(settings) } }),
  forTeam: 'event_visibility_changed',
  states: ['event_visibility_visible', 'event_visibility_invisible'],
  by: team => team.teamName,
};

const activity: Family = {
  changes({ settings, batch, turn: { now } }) {
    const duration = Number(settings.timeout) || 0;
    const after = duration > 0 ? { timestamp: new Date(now + duration * 1000), duration } : undefined;
    return { activity: { to: isOn(settings), after, settles: batch.length > 1 } };
  },
  forTeam: 'event_activeness_changed',
  states: ['event_activeness_active', 'event_activeness_inactive'],
  by: team => team.teamName,
};

const both: Family = {
  changes: ({ settings, turn: { now } }) => ({
    set: { eventActive: isOn(settings), eventVisible: isOn(settings) },
    // A trigger that is fired a moment before its time-out ends changes the state that it has by then.
    now: now + early,
  }),
  forTeam: 'event_activeness_visibility_changed',
  states: ['event_activeness_visibility_active', 'event_activeness_visibility_inactive'],
  by: team => team._id,
};

const families: Partial<Record<ActionKind, Family>> = {
  changelatlngvisible: visibility,
  changelatlngactive: activity,
  changelatlngactivevisible: both,
  changeuserbuttonvisible: visibility,
  changeuserbuttonactive: activity,
  changeuserbuttonactivevisible: both,
};

/** The first action and its neighbours that make the same change for the own team: they are carried out as one. */
export function batchFrom(first: Action, actions: readonly Action[]): Action[] {
  const batch = [first];
  const changeOf = ({ actionType, genericProperties: { value, timeout, appliesTo } }: Action) =>
    families[actionType] && appliesTo !== 'group' && [actionType, String(value), Number(timeout) || 0].join();
  const change = changeOf(first);
  while (change) {
    const next = withId(actions, batch.at(-1)?.nextActions.default ?? undefined);
    if (!next || batch.includes(next) || changeOf(next) !== change) break;
    batch.push(next);
  }
  return batch;
}

export function changeTriggerStates(step: Step): Outcome {
  const { turn, team, action, settings, batch } = step;
  const family = families[action.actionType];
  if (!family) throw new Error(`${action.actionType} changes no trigger states.`);
  const triggers = batch.flatMap(({ targetEventId }) => targetEventId ?? []);
  const change: StateChange = { change: 'trigger states', triggers, ...family.changes(step) };
  const language = team.teamLanguage;
  const value = isOn(settings);
  const event = textFor(team, triggerFor(turn, team, triggers[0] ?? '')?.eventName);

  if (settings.appliesTo === 'group') {
    turn.changeEveryTeam(change);
    changeStates(turn.group.game.events, change);
    const state = i18n.__(family.states[value ? 0 : 1], {}, language);
    const values = { user: family.by(team), event, value: state };
    return passes(i18n.__('event_activeness_visibility_changed_2', values, language));
  }
  changeStates(triggersInReach(step, triggers), change);
  if (batch.length === 1) return passes(i18n.__(family.forTeam, { event, value }, language));
  const several = i18n.__('multiple_locations', {}, language);
  return passes(i18n.__('event_activeness_visibility_changed', { event: several, value }, language));
}

/** Whether a trigger is active now: until its time-out ends, the state before counts. */
const isActiveNow = ({ eventActive = false, eventActiveTimeout }: TriggerSettings, now: number): boolean =>
  eventActiveTimeout && Number(eventActiveTimeout.timestamp) > now ? !eventActive : eventActive;

/** Milliseconds before the end of a time-out at which phones may fire already: their clocks differ. */
export const early = 2000;
/** Milliseconds after it in which they may still fire: calls take a while. */
const late = 5000;

/** Whether players may fire the trigger now, as far as their phones can know. */
export function isOpen({ eventActive, eventActiveTimeout }: TriggerSettings, now: number): boolean {
  const sinceChange = now - Number(eventActiveTimeout?.timestamp);
  if (sinceChange > -early && sinceChange < late) return true;
  return isActiveNow({ eventActive: eventActive ?? true, eventActiveTimeout }, now);
}

/**
 * Opens all triggers that the team sees on its map but can't fire, for good, or hides them. Of these one that is about
 * to shut stays open, and one that is to open later still does.
 */
export function changeAllVisibleInactive({ turn, team, settings }: Step): Outcome {
  const opens = settings.changeAllVisibleInactiveValueTo !== 'invisible';
  const triggers = team.events
    .filter(({ eventType, genericProperties: state }) => {
      const isConcerned = opens ? !state.eventActive || state.eventActiveTimeout : !isActiveNow(state, turn.now);
      return eventType === 'latlng' && state.eventVisible && isConcerned;
    })
    .map(({ _id }) => _id);
  const change = opens ? { activity: { to: true, settles: true } } : { set: { eventVisible: false } };
  changeStates(team.events, { change: 'trigger states', triggers, ...change });
  const event = i18n.__('multiple_locations', {}, team.teamLanguage);
  return passes(i18n.__('event_activeness_visibility_changed', { event, value: opens }, team.teamLanguage));
}
