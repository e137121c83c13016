import { expect, test } from 'vitest';
import { daySeconds } from '../places/game-day.ts';
import { followedDay } from './booked-day.ts';

test.each([
  // the group's day, the booked one before and now, each with the days for which it may still play, and what follows
  ['the group goes with its booking', 3, [1, 2], [9, 2], 11],
  ['also to an earlier day', 11, [9, 2], [4, 2], 6],
  ['the office has moved it there already', 8, [1, 0], [8, 0], 8],
  ['the office has given it an earlier day, which stays', 3, [5, 0], [5, 0], 3],
  ['what the office has chosen beside the booking moves along', 12, [9, 0], [20, 0], 23],
  ['it never ends before the booked day', 5, [9, 2], [7, 0], 7],
  ['another rate may have another number of days', 5, [5, 0], [5, 30], 35],
])('%s', (_what, own, [day = 0, dayCount = 0], [next = 0, nextCount = 0], follows) => {
  const before = { day: day * daySeconds, dayCount };
  const now = { day: next * daySeconds, dayCount: nextCount };
  expect(followedDay(own * daySeconds, before, now)).toBe(follows * daySeconds);
});
