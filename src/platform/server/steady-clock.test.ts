import { afterEach, expect, test, vi } from 'vitest';
import { serverNow } from '#platform/shared/clock.ts';
import { eventually } from '#tests/support/eventually.ts';
import { job } from './jobs.ts';
import { silenceLog } from './log.ts';
import { keepTime, SteadyClock } from './steady-clock.ts';
import { memoryDatabase, testServer } from './testing.ts';

const second = 1000;
const minute = 60 * second;
const hour = 60 * minute;

silenceLog();
afterEach(() => void vi.useRealTimers());

/** How many minutes the clock is off at these minutes, when the one that it hears is off by so many milliseconds. */
function story(off: (time: number) => number, at: number[]): number[] {
  let time = 0;
  const clock = new SteadyClock(off(0), () => time);
  const found: number[] = [];
  for (; time <= Math.max(...at) * minute; time += 5 * second) {
    const before = clock.now();
    const isSetAnew = clock.hear(time + off(time), time - 20);
    if (!isSetAnew) expect(clock.now()).toBeGreaterThanOrEqual(before);
    if (at.includes(time / minute)) found.push(Math.round((clock.now() - time) / minute));
  }
  return found;
}

test.each([
  ['is set wrong for a while', (t: number) => (t > hour && t < hour + 9 * minute ? hour : 0), { 61: 0, 68: 0, 90: 0 }],
  ['is set right soon after the start', (t: number) => (t < 20 * second ? hour : 0), { 0: 60, 1: 0, 20: 0 }],
  ['is set anew for good', (t: number) => (t > hour ? -hour : 0), { 60: 0, 70: 0, 71: -60, 90: -60 }],
  ['is set two minutes ahead for good', (t: number) => (t > hour ? 2 * minute : 0), { 61: 0, 63: 2 }],
  ['runs fast and is corrected now and then', (t: number) => (t % minute) / 60, { 1: 0, 31: 0 }],
])('a clock that %s', (_what, off, expected) => {
  expect(story(off, Object.keys(expected).map(Number))).toEqual(Object.values(expected));
});

test('a job that is put off while the clock is an hour ahead runs at its time', async () => {
  const driver = await memoryDatabase();
  const server = await testServer({ driver });
  await keepTime(driver, () => {});
  const ran = vi.fn();
  const ring = job('ring', () => ran(serverNow()));
  const before = Date.now();
  vi.useFakeTimers({ toFake: ['Date'], now: before + hour });
  const due = serverNow() + 300;
  await server.run(() => ring.schedule('ring', new Date(due), undefined));
  vi.useRealTimers();
  await eventually(() => expect(ran).toHaveBeenCalledOnce());
  expect(Math.abs(ran.mock.lastCall?.[0] - due)).toBeLessThan(minute);
  expect(Date.now() - before).toBeLessThan(minute);
  await server.close();
});
