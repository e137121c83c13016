import { writeGameDay } from '#model/places/game-day.ts';

/** A time in seconds since the epoch as "31-12-2026 23:30", wherever it is read. */
export const utcTime = (seconds: number, withSeconds = false): string =>
  `${writeGameDay(seconds)} ${new Date(seconds * 1000).toISOString().slice(11, withSeconds ? 19 : 16)}`;
