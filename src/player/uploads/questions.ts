import type { StepEntry } from '#model/play/progress.ts';
import { Teams } from '#model/play/teams.ts';
import { writeTriggerKey } from '#model/play/trigger-key.ts';
import { clientState } from '#platform/client/page.ts';
import { activeTeam } from '#ui/client-state.ts';
import type { Question } from '#ui/uploads/sending.ts';
import { findStep } from '../assignments/open-assignments.ts';

export const questionOf = (step: StepEntry): Question => ({
  eventId: writeTriggerKey(step),
  actionId: step.userAction?._id,
  askedAt: step.userAction?.timestamp,
  isReview: step.isReview,
});

/** The team's present assignment at this trigger. */
export function questionAt(eventId: string): Question {
  const team = Teams.live.findOne(clientState.get(activeTeam));
  const step = team && findStep(team, eventId, false);
  return step ? questionOf(step) : { eventId };
}
