/*
 * Checks that the steps `difference` finds between two states lead `applyChanges` to the later
 * one, and that `write` and `read` carry values across unharmed. Two hand-made lists come first,
 * then thousands of generated pairs whose steps also pass through the written form. The last test
 * drives V8's garbage collector to see that remembered steps hold no earlier state.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { eventually } from '#tests/support/eventually.ts';
import { applyChanges, difference, isSame } from './changes.ts';
import { read, write } from './wire.ts';

test('one score in a long list of teams is one small change, and all the rest is shared', () => {
  const before = { teams: Array.from({ length: 500 }, (_, i) => ({ _id: `t${i}`, score: 0, log: ['x'] })) };
  const after = { teams: before.teams.with(40, { ...before.teams[40], score: 10 } as never) };
  const changes = difference(before, after);
  expect(changes).toEqual([{ at: ['teams', 40, 'score'], put: 10 }]);
  // `toBe` asks for the very same object: a neighbour that was copied would pass `toEqual`, yet
  // lose the sharing.
  expect(applyChanges(before, changes).teams[41]).toBe(before.teams[41]);
});

test('an item taken from the middle of a list and one changed behind it', () => {
  const before = { list: [{ _id: 'a' }, { _id: 'b' }, { _id: 'c', n: 1 }, { _id: 'd' }] };
  const after = { list: [{ _id: 'a' }, { _id: 'c', n: 2 }, { _id: 'd' }] };
  const changes = difference(before, after);
  // `a` matches from the front, `d` and `c` (by `_id`) from the back. So `n` is put at index 2,
  // its old place, and then one item is taken out at index 1.
  expect(changes).toHaveLength(2);
  expect(applyChanges(before, changes)).toEqual(after);
});

test('whatever changed, the steps lead to exactly the next state, order of keys included', () => {
  // A fixed seed gives the same rounds on every run, so a failure can be repeated.
  let seed = 7;
  const roll = (sides: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % sides;
  };
  const make = (depth: number): unknown => {
    // Below depth 3 only the five scalar kinds are left, which ends the recursion.
    const kind = roll(depth > 3 ? 5 : 8);
    if (kind < 5) return [null, true, roll(4), `t${roll(3)}`, new Date(roll(3))][kind];
    if (kind === 5) return Array.from({ length: roll(5) }, () => make(depth + 1));
    const keys = ['a', 'b', 'c', '_id', '$d'].toSorted(() => roll(3) - 1).slice(0, roll(6));
    return Object.fromEntries(keys.map(key => [key, make(depth + 1)]));
  };
  const mutate = (value: unknown, depth = 0): unknown => {
    if (roll(4) === 0 || value === null || typeof value !== 'object' || value instanceof Date) return make(depth);
    if (Array.isArray(value)) {
      const at = roll(value.length + 1);
      return roll(2)
        ? value.toSpliced(at, roll(2), make(depth))
        : value.map((v, i) => (i === at ? mutate(v, depth + 1) : v));
    }
    return Object.fromEntries(Object.entries(value).map(([k, v]) => [k, roll(3) ? v : mutate(v, depth + 1)]));
  };
  for (let round = 0; round < 5000; round++) {
    const before = make(0);
    const after = mutate(before);
    const reached = applyChanges(before, read(write(difference(before, after))) as never);
    // `toEqual` would overlook a different order of keys; `isSame` doesn't.
    if (!isSame(reached, after)) expect.fail(`${write(before)} → ${write(after)} ended at ${write(reached)}`);
  }
});

test('what is written reads the same: dates, order of keys, absent and null and empty, keys that look like ours', () => {
  const value = {
    z: 1,
    a: null,
    b: '',
    gone: undefined,
    at: new Date(5),
    $date: 3,
    list: [new Date(1)],
    __proto__x: 1,
  };
  const back = read(write(value)) as typeof value;
  expect(Object.keys(back)).toEqual(['z', 'a', 'b', 'at', '$date', 'list', '__proto__x']);
  // A time beyond all dates, as another program may have stored it, could not be sent on.
  expect(read('{"at":{"$date":1e300}}')).toEqual({ at: null });
  expect(back).toEqual(value);
  expect(read(write({ a: 'x\u0000y\ud800' }))).toEqual({ a: 'xy\ufffd' });
  expect(read(write(JSON.parse('{"__proto__": {"role": "root"}}')))).not.toHaveProperty('role');
  expect(() => write({ a: Number.NaN })).toThrow(RangeError);
});

test('a record that changes all day keeps none of its earlier states in memory', async () => {
  setFlagsFromString('--expose_gc');
  const collect: () => void = runInNewContext('gc');
  // Steps are remembered only for list items that are frozen records, hence the list and the inner
  // freeze.
  const stateOf = (score: number) => Object.freeze([Object.freeze({ _id: 't', score })]);
  // The states are made in a function of their own, so that after it returns only the last is
  // strongly held.
  const changed = () => {
    const states = [1, 2, 3, 4].map(stateOf);
    for (const [i, state] of states.slice(1).entries()) difference(states[i], state);
    return { first: new WeakRef(states[0]?.[0] as object), last: states.at(-1) };
  };
  const { first, last } = changed();
  await eventually(() => {
    collect();
    expect(first.deref() === undefined).toBe(true);
  });
  // Using `last` here keeps it alive during the wait; otherwise its remembered steps could vanish
  // with it and prove nothing.
  expect(last).toEqual(stateOf(4));
});
