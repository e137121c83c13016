import { i18n } from '#core/i18n/i18n.ts';
import { timeOfDay } from '#core/time.ts';
import { pageClient } from '#platform/client/page.ts';
import { waitOf } from '#platform/shared/failures.ts';

/** The text after a refused code or password: the one given, unless somebody tried too often. */
export function refusalText(error: unknown, text: string): string {
  const seconds = waitOf(error);
  if (seconds === undefined) return text;
  // The time is in whole minutes, and never too early.
  const goesOn = new Date(Date.now() + (seconds + 59) * 1000);
  return i18n.__('login_too_many_tries', { time: timeOfDay(goesOn) });
}

/** The text for people whose account has lost its roles: no page opens for it. */
export function withoutRoleText(): string {
  const { user } = pageClient();
  return user && !user.roles?.length ? i18n.__('login_no_role') : '';
}
