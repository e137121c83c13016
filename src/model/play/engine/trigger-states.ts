import { i18n } from '#core/i18n/i18n.ts';
import { stringToBoolean } from '#core/values.ts';
import type { Action, ActionKind, ActionSettings } from '../../content/actions.ts';
import type { ActiveTimeout, TriggerCopy, TriggerSettings } from '../../content/triggers.ts';
import { placedFor } from '../placed-triggers.ts';
import type { Outcome } from '../progress.ts';
import type { Team } from '../teams.ts';
import { withId } from './find-record.ts';
import { ownCopy, triggersInReach } from './placing.ts';
import { isUnderWay, passes, type Step, type Turn, textFor, triggerFor } from './turn.ts';

/** Shows or hides triggers, and lets them fire or not. */
export interface StateChange {
  change: 'trigger states';
  triggers: string[];
  set?: Pick<TriggerSettings, 'eventActive' | 'eventVisible'>;
  /** A change of activity alone, which also rules over time-outs. */
  activity?: Activity;
  /** The time of the change. Changes that an earlier version has put off don't tell it, nor the next. */
  at?: number;
  /** Triggers whose own chains make the change: a place that opens itself again would be used without end. */
  byThemselves?: string[];
}

interface Activity {
  to: boolean;
  /** The time-out until which the state before counts. */
  after?: ActiveTimeout;
  /** Ends the time-out of a trigger that has the new state already. */
  settles?: boolean;
}

export function changeStates(
  events: readonly TriggerCopy[],
  { triggers, set, activity, at = 0, byThemselves = [] }: StateChange,
): void {
  for (const id of new Set(triggers)) {
    const state = withId(events, id)?.genericProperties;
    if (!state) continue;
    const wasActive = isActive(state, at);
    if (set) changeAtOnce(state, set, at);
    if (activity) changeActivity(state, activity);
    if (!wasActive && isActive(state, at) && !byThemselves.includes(id)) state.openedAt = at;
  }
}

/** A change of activity that has no time of its own ends one that is pending. */
function changeAtOnce(state: TriggerSettings, set: NonNullable<StateChange['set']>, at: number): void {
  const { eventActive = state.eventActive } = set;
  const isPending = Number(state.eventActiveTimeout?.timestamp) > at;
  if (eventActive !== state.eventActive || (isPending && 'eventActive' in set)) delete state.eventActiveTimeout;
  Object.assign(state, set);
}

function changeActivity(state: TriggerSettings, { to, after, settles }: Activity): void {
  const isNew = state.eventActive !== to;
  if (!isNew && !settles) return;
  state.eventActive = to;
  delete state.eventActiveTimeout;
  if (isNew && after) state.eventActiveTimeout = after;
}

const isOn = ({ value }: ActionSettings) => stringToBoolean(value);

interface Family {
  changes(step: Step): Pick<StateChange, 'set' | 'activity'>;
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
  changes: ({ settings }) => ({ set: { eventActive: isOn(settings), eventVisible: isOn(settings) } }),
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

const changeOf = (turn: Turn, triggers: string[]): StateChange => ({
  change: 'trigger states',
  triggers,
  at: turn.now,
  byThemselves: triggers.filter(id => isUnderWay(turn, id)),
});

export function changeTriggerStates(step: Step): Outcome {
  const { turn, team, action, settings, batch } = step;
  const family = families[action.actionType];
  if (!family) throw new Error(`${action.actionType} changes no trigger states.`);
  const triggers = batch.flatMap(({ targetEventId }) => targetEventId ?? []);
  const change = { ...changeOf(turn, triggers), ...family.changes(step) };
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

/** The same for players: older triggers have no state of their own, and are active. */
const isActive = ({ eventActive, eventActiveTimeout }: TriggerSettings, now: number): boolean =>
  isActiveNow({ eventActive: eventActive ?? true, eventActiveTimeout }, now);

/** Milliseconds before the end of a time-out at which phones may fire already: their clocks differ. */
const early = 2000;
/** Milliseconds after it in which they may still fire: calls take a while. */
const late = 5000;

/** Whether players may fire the trigger now, as far as their phones can know. */
export function isOpen(settings: TriggerSettings, now: number): boolean {
  const sinceChange = now - Number(settings.eventActiveTimeout?.timestamp);
  return (sinceChange > -early && sinceChange < late) || isActive(settings, now);
}

/** Whether a place that closes by its time was open at an earlier one. */
export const isOpenUntilItsTime = ({ eventActive, eventActiveTimeout }: TriggerSettings, at: number): boolean =>
  eventActive === false && at < Number(eventActiveTimeout?.timestamp);

/** When a place that was closed opened last, as early as phones may know of it; 0 where nobody can tell. */
export function openedLast(settings: TriggerSettings | undefined, now: number): number {
  const { eventActive, eventActiveTimeout, openedAt = 0 } = settings ?? {};
  const end = eventActive ? Number(eventActiveTimeout?.timestamp ?? 0) : 0;
  return Math.max(openedAt, end <= now ? end - early : 0);
}

/**
 * Opens all triggers that the team sees on its map but can't fire, for good, or hides them. Of these one that is about
 * to shut stays open, and one that is to open later still does.
 */
export function changeAllVisibleInactive({ turn, team, settings }: Step): Outcome {
  const opens = settings.changeAllVisibleInactiveValueTo !== 'invisible';
  const isConcerned = ({ eventType, genericProperties: state }: TriggerCopy) => {
    const isShut = opens ? !state.eventActive || state.eventActiveTimeout : !isActiveNow(state, turn.now);
    return eventType === 'latlng' && state.eventVisible && isShut;
  };
  const change = opens ? { activity: { to: true, settles: true } } : { set: { eventVisible: false } };
  const triggers = team.events.filter(isConcerned).map(({ _id }) => _id);
  changeStates(team.events, { ...changeOf(turn, triggers), ...change });
  for (const placed of turn.group.events ?? []) {
    if (!isConcerned({ ...placed, genericProperties: placedFor(team, placed) })) continue;
    changeStates([ownCopy(team, placed)], { ...changeOf(turn, [placed._id]), ...change });
  }
  const event = i18n.__('multiple_locations', {}, team.teamLanguage);
  return passes(i18n.__('event_activeness_visibility_changed', { event, value: opens }, team.teamLanguage));
}
