import { expect, test } from 'vitest';
import { inOrder, type Link, linked, partlyRearranged, rearranged } from './linked-order.ts';

const link = (_id: string, seq: number, next: string | null = null): Link => ({
  _id,
  seq,
  nextActions: { default: next },
});
const chain = [link('a', 0, 'b'), link('b', 1, 'c'), link('c', 2)];

/** The ids in the order in which play walks them, once `seq` and the links say the same. */
function walk(actions: readonly Link[]): string {
  const ids = actions.toSorted((a, b) => a.seq - b.seq).map(({ _id }) => _id);
  expect(actions.map(({ seq }) => seq).toSorted()).toEqual(ids.map((_, i) => i));
  for (const { seq, nextActions } of actions) expect(nextActions.default).toBe(ids[seq + 1] ?? null);
  return ids.join('');
}

test.each<[string, Link[], string]>([
  ['an action is added last', linked([...chain, link('x', 0)]), 'abcx'],
  ['or at a place', linked(chain.toSpliced(1, 0, link('x', 9))), 'axbc'],
  ['one leaves from the middle', linked(chain.filter(({ _id }) => _id !== 'b')), 'ac'],
  ['the last one leaves', linked(chain.slice(0, 2)), 'ab'],
  ['all get a new order', rearranged(chain, ['c', 'a', 'b']), 'cab'],
  [
    'repeated and foreign ids count once and not at all, missing ones come last',
    rearranged(chain, ['c', 'c', 'z', 'b']),
    'cba',
  ],
  [
    'two that took one place, a hole and a loop are put right',
    linked(inOrder([link('b', 1, 'a'), link('a', 1), link('c', 5, 'c')])),
    'abc',
  ],
])('%s', (_, actions, order) => expect(walk(actions)).toBe(order));

test('actions whose place stays are handed back as they were', () => {
  expect(linked(chain.slice(0, 2))[0]).toBe(chain[0]);
});

test.each([
  ['the last one first', 'gabcdef', 0],
  ['the first one last', 'bcdefga', 0],
  ['turned round', 'gfedcba', 0],
  ['mixed, with gaps between the numbers', 'cfagbed', 3],
  ['unchanged but for the gaps', 'abcdefg', 1],
])('a long chain gets a new order in steps and is whole after each: %s', (_, order, gap) => {
  const ids = [...'abcdefg'];
  let actions = ids.map((id, i) => link(id, i * (gap + 1), ids[i + 1]));
  for (let count = 2; count < 9; count += 2) {
    const before = new Set(actions);
    actions = partlyRearranged(actions, [...order], count);
    expect(actions.filter(action => !before.has(action)).length).toBeLessThanOrEqual(6);
    expect(inOrder(actions)).toEqual(actions);
    expect(actions.map(({ nextActions }) => nextActions.default)).toEqual(
      actions.map((_, i) => actions[i + 1]?._id ?? null),
    );
    expect(
      actions
        .map(({ _id }) => _id)
        .join('')
        .slice(0, count),
    ).toBe(order.slice(0, count));
  }
  expect(walk(actions)).toBe(order);
});
