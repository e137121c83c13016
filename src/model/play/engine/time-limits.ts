import { type Asking, isStillAsked, type StepEntry } from '../progress.ts';
import type { Team } from '../teams.ts';
import { findEntry, type TriggerKey } from '../trigger-key.ts';
import type { Appointment, Happening, TimedAssignment } from './turn.ts';

export type Place = TriggerKey & { isReview?: boolean };

export const entriesOf = (team: Team, { isReview }: Pick<Place, 'isReview'>): StepEntry[] | undefined =>
  isReview ? team.reviewSteps : team.eventSteps;

/** The name of a time limit's job: copies of a trigger that were placed apart have their own. */
export const limitJob = (teamId: string, { actionId, eventId, placementId, isReview }: TimedAssignment): string =>
  ['questionTimer', teamId, actionId, placementId, isReview && eventId].filter(Boolean).join('-');

/**
 * Starts the time limit of an assignment when the team opens it first. It begins at the second that the phone tells, which
 * may have shown the countdown for a while without a line. Such a phone may also tell of an asking that is over.
 */
export function startLimit(
  team: Team,
  place: Place,
  toldSeconds: number,
  now: number,
  opened: Asking = {},
): Appointment | undefined {
  const entry = findEntry(entriesOf(team, place), place);
  const assignment = entry?.userAction;
  const seconds = Number(assignment?.timeoutLimit) || 0;
  const isOpen = assignment?.status === 'new' || assignment?.status === 'retry';
  if (!isOpen || assignment.timeoutStart || seconds <= 0 || !isStillAsked(opened, assignment)) return undefined;
  assignment.timeoutStart = toldSeconds;
  const { eventId, placementId, isReview } = entry ?? place;
  const timed = { eventId, placementId, isReview, actionId: assignment._id, timeoutStart: toldSeconds };
  const happening: Happening = { ...timed, what: 'time is up' };
  return { job: limitJob(team._id, timed), at: now + seconds * 1000, teamId: team._id, happening };
}

/** The entry, if it still holds the same assignment with the same start. */
export function timedEntry(team: Team, timed: TimedAssignment): StepEntry | undefined {
  const entry = findEntry(entriesOf(team, timed), timed);
  const { _id, timeoutStart } = entry?.userAction ?? {};
  return _id === timed.actionId && timeoutStart === timed.timeoutStart ? entry : undefined;
}
