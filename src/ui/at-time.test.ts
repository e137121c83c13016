import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { atTime } from './at-time.ts';

const now = Date.UTC(2027, 0, 1);
beforeEach(() => void vi.useFakeTimers({ now }));
afterEach(() => void vi.useRealTimers());

test('what waits for a time happens once it has come, also while the phone slept', () => {
  const told: string[] = [];
  for (const minutes of [1, 5, 10]) atTime(now + minutes * 60_000, () => told.push(`${minutes} min`));
  atTime(now + 1000, () => told.push('called off'))();
  vi.advanceTimersByTime(59_999);
  expect(told).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(told).toEqual(['1 min']);
  // The clock goes on over a sleep, and the timers of a page don't.
  vi.setSystemTime(now + 6 * 60_000);
  vi.advanceTimersByTime(1000);
  expect(told).toEqual(['1 min', '5 min']);
});
