import { serverNow } from '#platform/shared/clock.ts';

export const daySeconds = 24 * 60 * 60;

/** 00:00 UTC of the day of a time, in seconds since the epoch: the form in which groups keep their game day. */
export const dayOf = (time: number | Date): number => Math.floor(Number(time) / 1000 / daySeconds) * daySeconds;

export const today = (): number => dayOf(serverNow());

/** Milliseconds for which a game day goes on: evening games west of here still run when the next day has begun. */
const graceMs = 12 * 60 * 60 * 1000;

/** The earliest game day that isn't over everywhere. */
export const firstOpenDay = (): number => dayOf(serverNow() - graceMs);

/** When the next day begins, or one ends everywhere: both happen at noon or midnight. */
export const nextTurn = (): number => (Math.floor(serverNow() / graceMs) + 1) * graceMs;

/** Today by this device's own clock. */
export const ownToday = (): number => ownDayOf(serverNow());

/** The day of a time (ms) by this device's own clock. */
export const ownDayOf = (time: number): number => dayOf(time - new Date(time).getTimezoneOffset() * 60_000);

/** Reads "DD-MM-YYYY"; nothing when there is no such day. */
export function readGameDay(text: string | undefined): number | undefined {
  const [, day, month, year] = /^\s*(\d{1,2})-(\d{1,2})-(\d{4})\s*$/.exec(text ?? '')?.map(Number) ?? [];
  if (!day || !month || !year) return undefined;
  const date = new Date(Date.UTC(year, month - 1, day));
  return date.getUTCMonth() === month - 1 && date.getUTCDate() === day ? dayOf(date) : undefined;
}

/** Writes "DD-MM-YYYY". */
export const writeGameDay = (day: number): string =>
  new Date(day * 1000).toISOString().slice(0, 10).split('-').reverse().join('-');

/** The same day so many months earlier, or the last one of a month that is too short for it. */
export function monthsBefore(day: number, months: number): number {
  const date = new Date(day * 1000);
  const [year, month] = [date.getUTCFullYear(), date.getUTCMonth() - months];
  return dayOf(Math.min(Date.UTC(year, month, date.getUTCDate()), Date.UTC(year, month + 1, 0)));
}

const keptMonths = 6;

/** The last game day whose groups are removed on a day. */
export const lastForgottenDay = (day: number): number => monthsBefore(day, keptMonths);

/** The day until which a group is kept: half a year after its game day, or after its last play where that is later. */
export const removalDay = (gameDay: number, lastPlay = 0): number =>
  monthsBefore(Math.max(gameDay, dayOf(lastPlay)), -keptMonths);
