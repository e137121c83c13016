/*
 * Fills small caches far beyond their limit and checks what is left, first with plain weights,
 * then with a weight that several keys share.
 */
import { expect, test } from 'vitest';
import { LastUsed } from './last-used.ts';

test('what was used last stays, the newest state of each, and the rest goes', () => {
  const kept = new LastUsed<{ weight: number }>(10, ({ weight }) => weight);
  const states = Array.from({ length: 30 }, (_, i) => ({ weight: 1 + (i % 2) }));
  for (const [i, state] of states.entries()) {
    kept.set('hot', state);
    kept.set(`cold${i}`, state);
    expect(kept.get('hot')).toBe(state);
    expect(kept.get(`cold${Math.max(0, i - 2)}`)).toBe(states[Math.max(0, i - 2)]);
  }
  const left = states.flatMap((_, i) => kept.get(`cold${i}`) ?? []);
  // A map is retired once it weighs more than 10, so at most 12 with a last value of 2; the newer
  // one holds at most 10.
  expect(left.reduce((sum, { weight }) => sum + weight, 0)).toBeLessThanOrEqual(22);
  kept.delete('hot');
  expect(kept.get('hot')).toBeUndefined();
});

test('what many share counts once, and still after the first of them has changed', () => {
  const kept = new LastUsed<object>(
    10,
    () => 0,
    (value, counted) => {
      if (counted.has(value)) return 0;
      counted.add(value);
      return 1;
    },
  );
  for (let i = 0; i < 100; i++) {
    const part = { i };
    for (const key of [`first${i}`, `second${i}`, `first${i}`]) kept.set(key, part);
  }
  const left = Array.from({ length: 100 }, (_, i) => kept.get(`second${i}`)).filter(part => part);
  expect(left.length).toBeGreaterThan(5);
  // Each part weighs 1 however many keys carry it, so about ten fit into a map, and two maps
  // remain.
  expect(left.length).toBeLessThan(25);
});
