import type { UserAction } from '#model/play/steps.ts';

/** How often the team may answer in all. */
export function triesAllowed({ retryAllowed, retryLimit }: Pick<UserAction, 'retryAllowed' | 'retryLimit'>) {
  if (!retryAllowed) return 1;
  return typeof retryLimit === 'number' && retryLimit ? retryLimit + 1 : 'unlimited';
}

/** The time of an answer: the hour in local time and the day, "9:05 | 03-07". */
export function sentAt(seconds: number): string {
  const time = new Date(seconds * 1000);
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  const clock = `${time.getHours()}:${twoDigits(time.getMinutes())}`;
  return `${clock} | ${twoDigits(time.getDate())}-${twoDigits(time.getMonth() + 1)}`;
}
