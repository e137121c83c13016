/*
 * Checks which timers the bar and the list show for a team, and in which order. Each case runs its
 * timers through shownTimers once and gives that result to both soonestTimer and listedTimers.
 */
import { expect, test } from 'vitest';
import { clockTime } from '#core/time.ts';
import type { StepTimer } from '#model/play/progress.ts';
import type { Team } from '#model/play/teams.ts';
import { listedTimers, shownTimers, soonestTimer } from './older-timers.ts';

const now = Date.UTC(2027, 0, 1);
const ends = (seconds: number, visible = true): StepTimer => ({
  status: 'RUNNING',
  started: now,
  endDateTime: now + seconds * 1000,
  cronJobId: '',
  visible,
});
/**
 * With 20 seconds left it would come before a timer of 30, so its case proves that the status is
 * checked and not just the time.
 */
const paused: StepTimer = { status: 'PAUSED', timeRemaining: 20_000, visible: true };

// Expected texts join a timer's index and its time: '1 00:00:30' is the second timer with 30
// seconds left. For 3723.9 seconds the fraction is dropped, which leaves 1 h, 2 min and 3 s.
test.each<[what: string, timers: StepTimer[], bar: string | undefined, list: string[]]>([
  ['no timer', [], undefined, []],
  ['the one that ends first leads', [ends(90), ends(30)], '1 00:00:30', ['1 00:00:30', '0 00:01:30']],
  [
    'of five the four that end first',
    [ends(5), ends(4), ends(3), ends(2), ends(1)],
    '4 00:00:01',
    ['4 00:00:01', '3 00:00:02', '2 00:00:03', '1 00:00:04'],
  ],
  ['one that is over silences the bar', [ends(0), ends(30)], undefined, ['1 00:00:30']],
  ['a hidden one never shows', [ends(5, false), ends(3723.9)], '1 01:02:03', ['1 01:02:03']],
  ['a paused one hides none that runs', [ends(30), paused], '0 00:00:30', ['0 00:00:30']],
  ['an ended one is gone', [{ status: 'ENDED', ended: now }, ends(30)], '1 00:00:30', ['1 00:00:30']],
])('%s', (_what, timers, bar, list) => {
  const events = timers.map((_, i) => ({ _id: String(i) }));
  const eventSteps = timers.map((timer, i) => ({ eventId: String(i), timer }));
  const shown = shownTimers({ events, eventSteps } as unknown as Team, now);
  const soonest = soonestTimer(shown);
  const told = ({ event, remaining }: (typeof shown)[number]) => `${event._id} ${clockTime(remaining)}`;
  expect([soonest && told(soonest), listedTimers(shown).map(told)]).toEqual([bar, list]);
});
