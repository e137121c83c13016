import type { StepEntry, UserAction } from '#model/play/progress.ts';
import type { Team } from '#model/play/teams.ts';
import { readTriggerKey, writeTriggerKey } from '#model/play/trigger-key.ts';

/** An assignment that a team has at a trigger. */
export type Assignment = StepEntry & { userAction: UserAction };

export const isAssignment = (entry: StepEntry | undefined): entry is Assignment => !!entry?.userAction;

type Steps = Pick<Team, 'eventSteps' | 'stickySteps' | 'reviewSteps'>;

/** The step that the address of an assignment names. */
export function findStep(
  { eventSteps, stickySteps, reviewSteps }: Steps,
  key: string,
  isSticky: boolean,
): StepEntry | undefined {
  const { eventId, placementId } = readTriggerKey(key);
  const isReview = eventId.includes('_');
  const steps = isSticky ? stickySteps : isReview ? reviewSteps : eventSteps;
  return steps?.find(step => step.eventId === eventId && (step.placementId || undefined) === placementId);
}

export const assignmentsOf = ({ eventSteps = [], stickySteps = [], reviewSteps = [] }: Steps): Assignment[] =>
  [...eventSteps, ...stickySteps, ...reviewSteps].filter(isAssignment);

/** The assignments that the team still sees, newest first. */
export const openAssignments = (team: Steps): Assignment[] =>
  assignmentsOf(team)
    .filter(({ userAction }) => userAction.status !== 'expired')
    .reverse()
    .sort((a, b) => b.userAction.timestamp - a.userAction.timestamp);

/** Names an assignment apart from all others, also from the same one when its trigger fires again. */
export function nameOf(teamId: string, assignment: Assignment): string {
  const { _id, timestamp, status } = assignment.userAction;
  // A message that comes again is another one than the message that the team has confirmed.
  return [teamId, writeTriggerKey(assignment), _id, timestamp, status === 'sticky' && status].filter(Boolean).join(' ');
}
