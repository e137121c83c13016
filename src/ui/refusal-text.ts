import { i18n } from '#core/i18n/i18n.ts';
import { timeOfDay } from '#core/time.ts';
import { waitOf } from '#platform/shared/failures.ts';

/** What somebody reads whose code or password was refused: the text given, unless they tried too often. */
export function refusalText(error: unknown, text: string): string {
  const seconds = waitOf(error);
  if (seconds === undefined) return text;
  // In whole minutes, and never too early.
  const goesOn = new Date(Date.now() + (seconds + 59) * 1000);
  return i18n.__('login_too_many_tries', { time: timeOfDay(goesOn) });
}
