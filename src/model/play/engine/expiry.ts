import type { Action } from '../../content/actions.ts';
import type { Outcome, StepEntry } from '../steps.ts';
import type { Team } from '../teams.ts';
import { triggerIdOf } from '../trigger-key.ts';
import { changeQuizProperties } from './properties.ts';
import { limitJob, timedEntry } from './time-limits.ts';
import { type Happening, type Input, type TimedAssignment, type Turn, triggerFor } from './turn.ts';
import { actionAt, isAskedInVain, moveOn, stepOf, walk } from './walk.ts';

// Milliseconds in which the team sees that its time is up.
const beforeNext = 3000;
const beforeDefaultOption = 3200;

/** Milliseconds in which an answer may still arrive that was given in time. */
const longestWay = 10 * 60_000;

const goesOn: readonly string[] = ['sendmessage', 'sendassignmentmessage'];

type FollowUp = 'next' | 'default' | 'error';

const followUpJob = (team: Team, timed: TimedAssignment, followUp: FollowUp) =>
  `${limitJob(team._id, timed)}-${followUp}`;

/** The assignment expires, unless a game leader looks at it. What follows has jobs of its own. */
export function endLimit(turn: Turn, team: Team, timed: TimedAssignment): undefined {
  const entry = timedEntry(team, timed);
  if (!entry?.userAction || entry.userAction.status === 'pending') return;
  if (isAskedInVain(turn, entry)) return void turn.fire(team, entry);
  const { userAction } = entry;
  userAction.status = 'expired';
  userAction.lateUntil = turn.now + longestWay;

  const trigger = triggerFor(turn, team, triggerIdOf(timed.eventId));
  const action = actionAt(turn, entry);
  if (!trigger || !action) return;
  const { defaultOption, errorEventId } = action.genericProperties;
  const follow = (followUp: FollowUp, delay: number, happening: Happening) => {
    const [job, at] = [followUpJob(team, timed, followUp), turn.now + delay];
    userAction.lateUntil = Math.min(userAction.lateUntil ?? at, at);
    turn.effects.push({ do: 'schedule', job, at, teamId: team._id, happening });
  };
  if (trigger.genericProperties.eventQuizMode || goesOn.includes(action.actionType)) {
    follow('next', beforeNext, { ...timed, what: 'chain moves on' });
  }
  if (action.actionType === 'choicepicker' && defaultOption?.targetEventId) {
    follow('default', beforeDefaultOption, { what: 'trigger fires', eventId: defaultOption.targetEventId });
  }
  if (errorEventId) follow('error', beforeNext, { what: 'trigger fires', eventId: errorEventId });
}

/**
 * Takes an answer that was given in time and comes after the end of the limit: what would follow the end is called off.
 * Where the answer leaves the team another try within the same limit, that is over all the same.
 */
export function walkInTime(turn: Turn, team: Team, entry: StepEntry, input: Input): Outcome {
  const { eventId, placementId, isReview, userAction } = entry;
  const { _id: actionId = '', timeoutStart = 0 } = userAction ?? {};
  const timed = { eventId, placementId, isReview, actionId, timeoutStart };
  for (const followUp of ['next', 'default', 'error'] as const) {
    turn.effects.push({ do: 'cancel', job: followUpJob(team, timed, followUp) });
  }
  const result = walk(turn, team, entry, input);
  endLimit(turn, team, timed);
  return result;
}

const questions: readonly string[] = ['askmcquestion', 'askopenquestion', 'askphoto', 'askvideo'];

/** A question of a quiz brings nothing without an answer; a message, a choice or a survey only had its time. */
const canBeMissed = ({ actionType, genericProperties: { isSurvey } }: Action) =>
  questions.includes(actionType) && !isSurvey;

/** The chain passes an assignment that is still expired. A review only leaves it. */
export function passExpired(turn: Turn, team: Team, timed: TimedAssignment): Outcome | undefined {
  const entry = timedEntry(team, timed);
  if (entry?.userAction?.status !== 'expired') return undefined;
  const action = actionAt(turn, entry);
  const next = action?.nextActions.default ?? null;
  if (timed.isReview) {
    moveOn(entry, next, 0);
    return undefined;
  }
  const step = action && stepOf(turn, team, entry, action);
  if (step?.quizMode && !canBeMissed(step.action)) changeQuizProperties(step);
  moveOn(entry, next);
  return walk(turn, team, entry);
}
