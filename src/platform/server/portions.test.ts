/*
 * Long work cut into portions must let timers fire in between, and must still give the same order
 * and the same text as work done at once.
 */
import { expect, test } from 'vitest';
import { write } from '#platform/shared/wire.ts';
import { inPortions, sortedInPortions, writeInPortions } from './portions.ts';

test('others have their turns while long work goes on', async () => {
  let turns = 0;
  const others = setInterval(() => turns++, 1);
  // Thirty items of 2 ms each pass the 5 ms portion about every third item, which makes some ten
  // turns.
  await inPortions(Array(30), () => {
    for (const end = performance.now() + 2; performance.now() < end; );
  });
  clearInterval(others);
  expect(turns).toBeGreaterThan(5);
});

test('what is sorted in portions is in the same order as when it is sorted at once', async () => {
  const order = (a: { at: number }, b: { at: number }) => a.at - b.at;
  // 999 items fit one part of 1000; 3500 make four parts, merged in two rounds.
  for (const length of [0, 1, 999, 3500]) {
    // Values of `at` repeat after 50 items, so `i` shows whether equal ones keep their order.
    const items = Array.from({ length }, (_, i) => ({ at: (i * 7919) % 50, i }));
    expect(await sortedInPortions(items, order)).toEqual(items.toSorted(order));
  }
});

test('what is written in portions reads the same', async () => {
  const rows = Array.from({ length: 250 }, (_, i) => ({ i, at: new Date(i), $x: i % 2 ? undefined : null }));
  for (const value of [undefined, rows, { $rows: rows, none: undefined, inner: { rows: [...rows, undefined] } }]) {
    expect(await writeInPortions(value)).toBe(write(value));
  }
});
