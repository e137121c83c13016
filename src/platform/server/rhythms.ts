import { serverNow } from '#platform/shared/clock.ts';

/** Gives the first time after `now` at which a repeating job runs. Servers run in UTC. */
export type Rhythm = (after: Date) => Date;

/** The times of a rhythm from the one at which a job was due until now: more than one when it was late for long. */
export function timesSince(due: Date, rhythm: Rhythm): Date[] {
  const times: Date[] = [];
  for (let time = due; time.getTime() <= serverNow(); time = rhythm(time)) times.push(time);
  return times;
}

/** Every so many seconds, at the same moments on all instances. */
export const every =
  (seconds: number): Rhythm =>
  after =>
    new Date((Math.floor(after.getTime() / (seconds * 1000)) + 1) * seconds * 1000);

/** At two o'clock, when nobody plays. */
export const everyNight: Rhythm = after => {
  const night = new Date(after);
  night.setUTCHours(2, 0, 0, 0);
  if (night <= after) night.setUTCDate(night.getUTCDate() + 1);
  return night;
};

/** In the night of this day of the month, which every month has. */
export const eachMonthOn =
  (day: number): Rhythm =>
  after => {
    const inMonth = (month: number) => Date.UTC(after.getUTCFullYear(), month, day, 3);
    const next = inMonth(after.getUTCMonth());
    return new Date(next > after.getTime() ? next : inMonth(after.getUTCMonth() + 1));
  };

/** As soon as the month before is complete: who plays on in the night no longer shows when that month's last play was. */
export const eachMonth: Rhythm = after => new Date(Date.UTC(after.getUTCFullYear(), after.getUTCMonth() + 1));
