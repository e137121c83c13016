import { produce } from 'immer';
import { i18n } from '#core/i18n/i18n.ts';
import type { ActionSettings } from '../../content/actions.ts';
import type { GameTypeSettings } from '../../content/game-types.ts';
import type { TriggerCopy, TriggerSettings } from '../../content/triggers.ts';
import type { Outcome } from '../progress.ts';
import type { Team } from '../teams.ts';
import { assignmentName } from './assignments.ts';
import { timerJob } from './trigger-timers.ts';
import { type Effect, passes, type Step } from './turn.ts';

/** The state that all places get at the end, and whether a team may still fire them by hand. */
type Places = Pick<
  TriggerSettings,
  'eventActive' | 'eventVisible' | 'eventManualTriggerAllowed' | 'eventAnnotationVisible'
>;

/** What ends for a team with its game. */
export interface GameEnd {
  change: 'end of game';
  /** The trigger in whose chain the game ends. */
  by: string;
  places: Places;
  stopsTimers: boolean;
  clearsInbox: boolean;
  /** Messages that came together with the end, by name. */
  lastWords: string[];
  /** The trigger that was fired for all teams: it comes to each of them, though the first one ends the game for all. */
  firedForAll?: string;
  firing?: string;
  mailsScores: boolean;
  now: number;
}

const placesAfter: Record<NonNullable<ActionSettings['endGameMode']>, Places> = {
  default: { eventActive: false, eventVisible: false },
  inactive: { eventActive: false, eventVisible: true },
  invisible: { eventActive: true, eventVisible: false },
  nochange: { eventActive: true, eventVisible: true },
};

/** Ends the team's game in place and gives what else is to do. */
export function endGameFor(team: Team, end: GameEnd): Effect[] {
  endPlaces(team.events, end.places);
  return endBesidePlaces(team, end);
}

/** Ends what a team has besides the places that it found. */
export function endBesidePlaces(team: Team, end: GameEnd): Effect[] {
  const effects: Effect[] = [];
  delete team.placedEvents;
  if (!end.places.eventActive) delete team.placeableEvents;
  team.placesAtEnd = end.places;
  for (const entry of (end.stopsTimers && team.eventSteps) || []) {
    if (entry.timer?.status !== 'RUNNING' || entry.eventId === end.firedForAll) continue;
    entry.timer = { ended: end.now, status: 'STOPPED' };
    effects.push({ do: 'cancel', job: timerJob(team._id, entry.eventId) });
  }
  for (const entry of end.clearsInbox ? [...(team.eventSteps ?? []), ...(team.reviewSteps ?? [])] : []) {
    const isOfFiring = end.firing !== undefined && entry.userAction?.forAll?.firing === end.firing;
    if (!isOfFiring && !end.lastWords.includes(assignmentName(team, entry))) entry.userAction = null;
  }
  const address = end.mailsScores && !team.mailedEnds?.includes(end.by) && team.fields?.email;
  if (address) {
    // Who taps the finish again, or has it mail a stranger, sends nothing more.
    team.mailedEnds = [...(team.mailedEnds ?? []), end.by];
    const language = team.teamLanguage ?? 'en';
    effects.push({ do: 'mail scores', teamId: team._id, language, address, firing: end.firing });
  }
  return effects;
}

/** Gives a place its last state. A pending time-out would bring back the old one, or open a place after the game. */
function endPlace({ eventType, genericProperties }: TriggerCopy, state: Places): void {
  if (eventType !== 'latlng') return;
  delete genericProperties.eventActiveTimeout;
  Object.assign(genericProperties, state);
}

const endPlaces = (events: readonly TriggerCopy[], state: Places) => {
  for (const event of events) endPlace(event, state);
};

/** Triggers after an end of the game, by the state that this gave to places and by what they were before. */
const endedTriggers = new WeakMap<Places, WeakMap<TriggerCopy, TriggerCopy>>();

/** The same places in their last state. Hundreds of teams share them, and each is changed once. */
export function withEndedPlaces(events: readonly TriggerCopy[], state: Places): TriggerCopy[] {
  const known = endedTriggers.get(state) ?? new WeakMap<TriggerCopy, TriggerCopy>();
  endedTriggers.set(state, known);
  return events.map(event => {
    const ended = known.get(event) ?? produce(event, draft => endPlace(draft, state));
    known.set(event, ended);
    return ended;
  });
}

const mailsScores = (settings: GameTypeSettings): boolean =>
  Boolean(settings.gameTypeSendEndEmail) &&
  settings.gameTypeSendScoresOn !== 'archive-group' &&
  settings.gameTypeSendScoresTo !== 'fixed';

export function endGame({ turn, team, action, settings }: Step): Outcome {
  const { game, events: placed = [] } = turn.group;
  const end: GameEnd = {
    change: 'end of game',
    by: action.gameTypeEventId,
    places: {
      ...(placesAfter[settings.endGameMode ?? 'default'] ?? placesAfter.nochange),
      ...(settings.setManualTriggerAllowed && { eventManualTriggerAllowed: true, eventAnnotationVisible: true }),
    },
    stopsTimers: settings.stopTimers ?? false,
    clearsInbox: settings.clearInbox ?? false,
    lastWords: [...turn.lastWords],
    firedForAll: turn.forAll?.eventId,
    firing: turn.forAll?.firing,
    mailsScores: mailsScores(game.genericProperties),
    now: turn.now,
  };
  if (settings.appliesTo === 'group') {
    if (turn.speaksToAll(action)) {
      turn.changeEveryTeam(end);
      // Teams that are still to come find the game over, too.
      for (const events of [game.events, placed]) endPlaces(events, placesAfter.default);
    } else {
      // This team's game has ended already, maybe with messages: only those that its own chain has opened since end
      // now.
      turn.effects.push(...endGameFor(team, { ...end, mailsScores: false }));
    }
    return passes(i18n.__('game_ended_all', {}, team.teamLanguage));
  }
  turn.effects.push(...endGameFor(team, end));
  return passes(i18n.__(end.stopsTimers ? 'game_ended_timers' : 'game_ended', {}, team.teamLanguage));
}
