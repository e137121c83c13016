import { performance } from 'node:perf_hooks';
import { afterEach, expect, test, vi } from 'vitest';
import { Pace } from './pace.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('whoever keeps the thread busy for long rests on all lines, as long as others have work', () => {
  vi.useFakeTimers();
  let active = 0;
  vi.spyOn(performance, 'eventLoopUtilization').mockImplementation(() => ({ active, idle: 0, utilization: 1 }));
  const pace = new Pace();
  const work = (begin: ReturnType<Pace['meter']>, milliseconds: number, userId: string | null) => {
    const end = begin();
    active += milliseconds;
    return Math.round(end(userId));
  };
  const [greedy, further, modest] = ['1.1.1.1', '1.1.1.1', '2.2.2.2'].map(address => pace.meter(address));
  if (!greedy || !further || !modest) throw new Error('All three are there.');

  expect([work(greedy, 1900, 'greedy'), work(modest, 5, 'modest')]).toEqual([0, 0]);
  expect([work(further, 300, 'greedy'), work(modest, 5, 'modest')]).toEqual([4000, 0]);
  expect(work(greedy, 100, 'greedy')).toBe(6000);
  vi.advanceTimersByTime(1500);
  expect(pace.restOf('greedy')).toBe(0);
  work(modest, 5, 'modest');
  expect(Math.round(pace.restOf('greedy'))).toBe(4500);

  const [first, second] = [greedy(), modest()];
  active += 100;
  expect([Math.round(first('greedy')), second('modest')]).toEqual([5500, 0]);
});
