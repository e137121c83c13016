import { afterEach, expect, test, vi } from 'vitest';
import { firstOpenDay, monthsBefore, nextTurn, readGameDay, removalDay, today, writeGameDay } from './game-day.ts';

test.each([
  ['01-05-2027', Date.UTC(2027, 4, 1) / 1000],
  ['1-5-2027', Date.UTC(2027, 4, 1) / 1000],
  ['29-02-2028', Date.UTC(2028, 1, 29) / 1000],
  ['29-02-2027', undefined],
  ['31-04-2027', undefined],
  ['2027-05-01', undefined],
  ['00-05-2027', undefined],
  ['soon', undefined],
  [undefined, undefined],
])('%s is the game day %s', (text, day) => {
  expect(readGameDay(text)).toBe(day);
  if (day) expect(readGameDay(writeGameDay(day))).toBe(day);
});

test.each([
  ['15-09-2027', '15-03-2027'],
  ['31-08-2027', '28-02-2027'],
  ['01-03-2028', '01-09-2027'],
])('half a year before %s is %s', (day, before) => {
  expect(writeGameDay(monthsBefore(readGameDay(day) ?? 0, 6))).toBe(before);
});

test.each([
  ['15-01-2024', undefined, '15-07-2024'],
  ['31-08-2023', Date.UTC(2023, 7, 30, 23), '29-02-2024'],
  ['31-08-2024', undefined, '28-02-2025'],
  ['31-08-2024', Date.UTC(2025, 4, 3, 23), '03-11-2025'],
])('a game of %s that was last played at %s is kept until %s', (day, lastPlay, until) => {
  expect(writeGameDay(removalDay(readGameDay(day) ?? 0, lastPlay))).toBe(until);
});

afterEach(() => void vi.useRealTimers());

test.each(['2027-01-02T11:59:59Z', '2027-01-02T12:00Z', '2027-12-31T23:30Z'])(
  'lists of days hold from %s until the next turn',
  time => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(time) });
    const days = () => `${today()} ${firstOpenDay()}`;
    const [before, turn] = [days(), nextTurn()];
    vi.setSystemTime(turn - 1);
    expect(days()).toBe(before);
    vi.setSystemTime(turn);
    expect(days()).not.toBe(before);
  },
);
