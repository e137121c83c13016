import type { TextKey } from '#core/i18n/keys.ts';
import { Teams } from '#model/play/teams.ts';
import { findEntry, readTriggerKey } from '#model/play/trigger-key.ts';
import type { Question } from './uploads/sending.ts';

/** Why an answer came too late: on a thin line its time is over by then, or another phone of the team was faster. */
export function whyTooLate(teamId: string, { eventId, isReview }: Question): TextKey {
  const { eventSteps, reviewSteps } = Teams.live.findOne(teamId) ?? {};
  const asked = findEntry(isReview ? reviewSteps : eventSteps, readTriggerKey(eventId))?.userAction;
  return asked?.status === 'expired' ? 'player_assignments_expired_caption' : 'player_assignments_too_late_error';
}
