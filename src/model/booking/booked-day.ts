import { dayOf, daySeconds, firstOpenDay, today } from '../places/game-day.ts';
import type { Group } from '../places/groups.ts';

/** 00:00 UTC of a booked day, in seconds since the epoch. */
export const secondsOf = (date: string): number => dayOf(new Date(date));

/** Whether a booked day is still to come, or goes on somewhere. */
export const isOpen = (date: string): boolean => secondsOf(date) >= firstOpenDay();

/** Whether a tour was booked for another day, which isn't over. */
export const hasMoved = (before: string | undefined, now: string | undefined): boolean =>
  !!now && now !== before && isOpen(now);

/** The day with which a group began: a booking that came late began with the day on which it came. */
export const firstDay = (date = '1970-01-01', received: Date): number => Math.max(secondsOf(date), dayOf(received));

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

/** Takes a group to the day that is booked now. It never moves to one that is over. */
export function takeToDay(
  group: Pick<Group, 'groupGameDate' | 'bookedDay'>,
  before: Booked,
  now: Booked,
  isMoved: boolean,
): void {
  const last = followedDay(group.groupGameDate, before, now);
  group.groupGameDate = isMoved ? Math.max(today(), last) : last;
  if (isMoved) group.bookedDay = now.day;
}
