import type { Outcome, StepEntry } from '../steps.ts';
import type { Team } from '../teams.ts';
import { findEntry, type TriggerKey, triggerIdOf } from '../trigger-key.ts';
import { type Effect, type Happening, type TimedAssignment, type Turn, triggerFor } from './turn.ts';
import { actionAt, moveOn, walk } from './walk.ts';

export type Place = TriggerKey & { isReview?: boolean };

export const entriesOf = (team: Team, { isReview }: Pick<Place, 'isReview'>): StepEntry[] | undefined =>
  isReview ? team.reviewSteps : team.eventSteps;

/** A job for each assignment: copies of a trigger that were placed apart have their own. */
const limitJob = (teamId: string, { actionId, eventId, placementId, isReview }: TimedAssignment): string =>
  ['questionTimer', teamId, actionId, placementId, isReview && eventId].filter(Boolean).join('-');

/**
 * Starts the time limit of an assignment when the team opens it first. The phone's clock counts for the countdowns, so
 * that they don't jump where the server's clock differs.
 */
export function startLimit(team: Team, place: Place, phoneSeconds: number, now: number): Effect[] {
  const entry = findEntry(entriesOf(team, place), place);
  const assignment = entry?.userAction;
  const seconds = Number(assignment?.timeoutLimit) || 0;
  const isOpen = assignment?.status === 'new' || assignment?.status === 'retry';
  if (!isOpen || assignment.timeoutStart || seconds <= 0) return [];
  assignment.timeoutStart = phoneSeconds;
  const { eventId, placementId, isReview } = entry ?? place;
  const timed = { eventId, placementId, isReview, actionId: assignment._id, timeoutStart: phoneSeconds };
  const happening: Happening = { ...timed, what: 'time is up' };
  return [{ do: 'schedule', job: limitJob(team._id, timed), at: now + seconds * 1000, teamId: team._id, happening }];
}

/** The entry, if it still holds the same assignment with the same start. */
function entryOf(team: Team, timed: TimedAssignment): StepEntry | undefined {
  const entry = findEntry(entriesOf(team, timed), timed);
  const { _id, timeoutStart } = entry?.userAction ?? {};
  return _id === timed.actionId && timeoutStart === timed.timeoutStart ? entry : undefined;
}

// Milliseconds in which the team sees that its time is up.
const beforeNext = 3000;
const beforeDefaultOption = 3200;

const goesOn: readonly string[] = ['sendmessage', 'sendassignmentmessage'];

/** The assignment expires, unless a game leader looks at it. What follows has jobs of its own. */
export function endLimit(turn: Turn, team: Team, timed: TimedAssignment): undefined {
  const entry = entryOf(team, timed);
  if (!entry?.userAction || entry.userAction.status === 'pending') return;
  entry.userAction.status = 'expired';

  const trigger = triggerFor(turn, team, triggerIdOf(timed.eventId));
  const action = actionAt(turn, entry);
  if (!trigger || !action) return;
  const { defaultOption, errorEventId } = action.genericProperties;
  const follow = (name: string, delay: number, happening: Happening) => {
    const job = `${limitJob(team._id, timed)}-${name}`;
    turn.effects.push({ do: 'schedule', job, at: turn.now + delay, teamId: team._id, happening });
  };
  if (trigger.genericProperties.eventQuizMode || goesOn.includes(action.actionType)) {
    follow('next', beforeNext, { ...timed, what: 'chain moves on' });
  }
  if (action.actionType === 'choicepicker' && defaultOption?.targetEventId) {
    follow('default', beforeDefaultOption, { what: 'trigger fires', eventId: defaultOption.targetEventId });
  }
  if (errorEventId) follow('error', beforeNext, { what: 'trigger fires', eventId: errorEventId });
}

/** The chain passes an assignment that is still expired. A review only leaves it. */
export function passExpired(turn: Turn, team: Team, timed: TimedAssignment): Outcome | undefined {
  const entry = entryOf(team, timed);
  if (entry?.userAction?.status !== 'expired') return undefined;
  moveOn(entry, actionAt(turn, entry)?.nextActions.default ?? null, timed.isReview ? 0 : 1);
  return timed.isReview ? undefined : walk(turn, team, entry);
}
