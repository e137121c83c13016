/*
 * Checks the timers from the reading of one step up to what the map and the page show, and the
 * countdown that ticks by itself. Readings take the time as an argument, whereas tick looks at the
 * clock, so the clock is faked and set to the same moment.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clockText } from '#core/time.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import type { StepTimer } from '#model/play/progress.ts';
import { type Countdown, tick, untouched } from './countdown.ts';
import { activeTimers, calcShortestTimer, hasMapTimer } from './running-timers.ts';
import { timeRemaining } from './step-timer.ts';

const now = Date.UTC(2027, 0, 1);
beforeEach(() => void vi.useFakeTimers({ now }));
afterEach(() => void vi.useRealTimers());

const running = (endDateTime: number): StepTimer => ({
  status: 'RUNNING',
  started: now,
  endDateTime,
  cronJobId: 'job',
  visible: true,
});

// Expected are milliseconds left, whole seconds left and the set length in seconds: 90,500 ms of a
// 5 minute timer give 90 and 300. A null in the third place stands for a trigger that is gone.
test.each<[string, StepTimer | undefined, { eventTimerTimeout?: number; eventTimerUnits?: 'seconds' } | null, unknown]>(
  [
    ['runs', running(now + 90_500), { eventTimerTimeout: 5 }, [90_500, 90, 300]],
    ['runs, set in seconds', running(now + 9000), { eventTimerTimeout: 90, eventTimerUnits: 'seconds' }, [9000, 9, 90]],
    [
      'stands still',
      { status: 'PAUSED', timeRemaining: 90_500, visible: true },
      { eventTimerTimeout: 2 },
      [90_500, 90, 120],
    ],
    ['has less than a second left', running(now + 999), { eventTimerTimeout: 5 }, [0, 0, 0]],
    ['was stopped', { status: 'STOPPED', ended: now }, { eventTimerTimeout: 5 }, [0, 0, 0]],
    ['was set to no length', running(now + 5000), {}, [5000, 5, Number.NaN]],
    ['is missing', undefined, { eventTimerTimeout: 5 }, undefined],
    ['belongs to a trigger that is gone', running(now + 5000), null, undefined],
  ],
)('a timer that %s', (_, timer, genericProperties, reading) => {
  // A missing reading stays undefined here instead of becoming a list. Without a set length the
  // last number is NaN, which toEqual takes as equal to itself.
  const read = timeRemaining({ timer }, genericProperties ? { genericProperties } : undefined, now);
  expect(read && [read.timeRemaining, read.remainingSeconds, read.durationInSeconds]).toEqual(reading);
});

// Part seconds are cut off, so 59,999 ms read 00:59. Whole days are dropped as well: 25 hours read
// like one hour, and a day and 5 minutes read 05:00.
test.each([
  [59_999, '00:59'],
  [90_500, '01:30'],
  [3_599_999, '59:59'],
  [3_600_000, '1:00:00'],
  [25 * 3_600_000, '1:00:00'],
  [24 * 3_600_000 + 300_000, '05:00'],
])('%i ms left read %s', (milliseconds, text) => {
  expect(clockText(milliseconds)).toBe(text);
});

test('a countdown shows nothing at first, then whole seconds, and ends once, at most a second early', () => {
  const target = { endTimeUTC: new Date(now + 4500), duration: 60, reverse: false };
  const shown: Countdown[] = [untouched];
  while (!shown.at(-1)?.hasEnded) {
    // Time has to move before each tick, because tick measures against the clock. From 4500 ms the
    // ticks meet 3500, 2500, 1500 and 500 ms: the last has no whole second left and ends the
    // countdown half a second early.
    vi.advanceTimersByTime(1000);
    shown.push(tick(shown.at(-1) ?? untouched, target));
  }
  expect(shown.map(({ text, value }) => [text, value])).toEqual([
    [undefined, 0],
    ['3', 3],
    ['2', 2],
    ['1', 1],
    [undefined, 0],
  ]);
  // An end counts only after some text was shown. This countdown starts with no time left and no
  // text, so it doesn't report one.
  expect(tick(untouched, { ...target, endTimeUTC: now }).hasEnded).toBe(false);
});

test('a ring grows with the time that has passed where that is wanted', () => {
  const target = { endTimeUTC: now + 45_000, duration: 60 };
  // With 45 of 60 seconds left, the shrinking ring stands at 45 and the growing one at 15.
  expect([false, true].map(reverse => tick(untouched, { ...target, reverse }).value)).toEqual([45, 15]);
});

/**
 * The two flags are independent: isSeen becomes the timer's own visible and decides about the map,
 * isOnPage becomes the trigger's eventVisible and decides about the page. Both count as true when
 * left out.
 */
type Timers = Record<string, { left: number; isSeen?: boolean; isOnPage?: boolean }>;

test.each<[string, Timers, onMap: number | undefined, onPage: string]>([
  ['that is over gives way', { over: { left: 0 }, runs: { left: 300 } }, 300, 'runs'],
  ['that ends first wins', { late: { left: 120 }, soon: { left: 60 }, last: { left: 300 } }, 60, 'soon late last'],
  ['that is over leaves an empty clock', { over: { left: -5 } }, 0, ''],
  ['that was started unseen may be on the page', { unseen: { left: 9, isSeen: false } }, undefined, 'unseen'],
  ['of a hidden trigger may be on the map', { hidden: { left: 9, isOnPage: false } }, 9, ''],
])('a timer %s', (_, timers, onMap, onPage) => {
  const entries = Object.entries(timers);
  const team = {
    events: entries.map(
      ([_id, { isOnPage = true }]) => ({ _id, genericProperties: { eventVisible: isOnPage } }) as TriggerCopy,
    ),
    eventSteps: entries.map(([eventId, { left, isSeen = true }]) => ({
      eventId,
      step: 0,
      timer: { ...running(now + left * 1000), visible: isSeen } as StepTimer,
    })),
  };
  expect(calcShortestTimer(team, now)?.remainingSeconds).toBe(onMap);
  // hasMapTimer reads the timers at time 0 instead of now, so its answer depends on whether there
  // is a visible timer and not on the time left.
  expect(hasMapTimer(team)).toBe(onMap !== undefined);
  // The keys can be compared with plain trigger ids because all steps here are number 0.
  expect(activeTimers(team, now).map(({ key }) => key)).toEqual(onPage ? onPage.split(' ') : []);
});
