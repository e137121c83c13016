import { daySeconds } from '../places/game-day.ts';

/** A booked day, in seconds since the epoch, and for how many more days the group may play. */
export interface Booked {
  day: number;
  dayCount: number;
}

const lastDay = ({ day, dayCount }: Booked) => day + dayCount * daySeconds;

/** The day of a group after its booking changed. What the office has chosen beside the booking moves along with it. */
export function followedDay(own: number, before: Booked, now: Booked): number {
  if (own === lastDay(before)) return lastDay(now);
  // The office has moved the group there already, or nothing but its last day has another rule.
  const isThere = own >= now.day && own <= lastDay(now);
  return isThere || before.day === now.day ? own : Math.max(now.day, own + now.day - before.day);
}
