import type { ActionSettings } from '../../content/actions.ts';
import type { Outcome } from '../progress.ts';
import type { Team } from '../teams.ts';
import { outcome, type Step } from './turn.ts';

type ErrorSettings = Pick<ActionSettings, 'errorMessageSetting' | 'errorMessage'>;

/** A failed answer or check, with what the author wants the team to read of it. */
export function failureFor(
  { teamLanguage = '' }: Pick<Team, 'teamLanguage'>,
  { errorMessageSetting: setting, errorMessage }: ErrorSettings,
  generated: string,
  more: Partial<Outcome>,
): Outcome {
  const own = !setting || setting === 'custom' || setting === 'blank' ? errorMessage?.[teamLanguage] : undefined;
  return outcome({
    type: 'error',
    message: own || generated,
    display: setting !== 'hidden' && setting !== 'blank',
    ...more,
  });
}

/** Fires the blank trigger that the author chose in place of a message. */
export function fireForError({ turn, team, settings: { errorMessageSetting, errorEventId } }: Step): void {
  if (errorMessageSetting === 'blank' && errorEventId) turn.fire(team, { eventId: errorEventId });
}
