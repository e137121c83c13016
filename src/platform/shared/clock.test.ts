/*
 * Feeds `setServerNow` times with and without a possible delay: 10 seconds back within 12 is
 * ignored, 20 back is taken.
 */
import { expect, test } from 'vitest';
import { serverNow, setServerNow } from './clock.ts';

test('what a slow line says of the time replaces nothing that may be nearer to it', () => {
  const start = Date.now() + 1_000_000;
  const heard = (time: number, mostOnWay?: number) => {
    setServerNow(start + time, mostOnWay);
    return Math.round((serverNow() - start) / 1000);
  };
  expect([heard(0), heard(-10_000, 12_000), heard(-20_000, 12_000), heard(0, 12_000)]).toEqual([0, 0, -20, 0]);
});
