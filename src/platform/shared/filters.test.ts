/*
 * Pins down how filters match, which of them are refused, how documents are sorted and which
 * fields a selection hands out. Filters and most selections run against one small record, while
 * sorting gets a list of its own with one value of each rank.
 */
import { describe, expect, test } from 'vitest';
import type { Filter } from './documents.ts';
import { checkFilter, matches, order, selection } from './filters.ts';

const theme = {
  _id: 'a',
  name: 'Blue',
  size: 5,
  shared: null,
  made: new Date(1000),
  _groupId: ['acme', 'root'],
  look: { map: { dark: true } },
};

describe('a filter', () => {
  // Each pair is a filter and whether `theme` matches it. The type adds `absent`, a field that the
  // record lacks, and leaves all values unknown, so that a text may be asked of the number `size`.
  const cases: [Filter<Record<keyof typeof theme | 'absent', unknown>>, boolean][] = [
    [{}, true],
    [{ name: 'Blue', size: 5 }, true],
    [{ name: 'Blue', size: 6 }, false],
    [{ size: '5' }, false],
    [{ shared: null }, true],
    [{ absent: null }, true],
    [{ name: null }, false],
    [{ name: { not: null } }, true],
    [{ absent: { not: 'x' } }, true],
    [{ made: new Date(1000) }, true],
    [{ made: { gt: new Date(1000) } }, false],
    [{ made: { gte: new Date(1000), lt: new Date(1001) } }, true],
    [{ made: { gt: 5 } }, false],
    [{ name: { in: ['Red', 'Blue'] } }, true],
    [{ absent: { in: [null] } }, true],
    [{ name: { in: [] } }, false],
    [{ _groupId: { has: 'acme' } }, true],
    [{ _groupId: { has: 'other' } }, false],
    [{ name: { has: 'Blue' } }, true],
    [{ _groupId: { first: 'acme' } }, true],
    [{ _groupId: { first: 'TrovelRoot' } }, false],
    [{ 'look.map.dark': true }, true],
    [{ 'look.map': null }, false],
    [{ '_groupId.0': 'acme' }, false],
    [{ or: [{ name: 'Red' }, { size: { gt: 4 } }] }, true],
    [{ name: 'Red', or: [{ size: 5 }] }, false],
    [{ or: [] }, false],
  ];
  test.each(cases)('%j → %s', (filter, wanted) => {
    expect(matches(theme as Record<keyof typeof theme | 'absent', unknown>, filter)).toBe(wanted);
  });

  test('that would silently match everything is refused', () => {
    expect(() => checkFilter({ name: undefined } as never)).toThrow('name');
    // The check has to reach conditions nested in `or` too.
    expect(() => checkFilter({ or: [{ name: { in: undefined } }] } as never)).toThrow('name');
    expect(() => checkFilter({ name: { $ne: 1 } } as never)).toThrow('$ne');
    // Every plain object inherits `constructor`, so a careless lookup among the known operators
    // would find it.
    expect(() => checkFilter({ name: { constructor: 1 } } as never)).toThrow('constructor');
  });
});

test('documents stand in one order: nothing, truth values, numbers, dates, texts by code point, then ids', () => {
  // The last two texts tell code points from UTF-16 units: U+1F600 starts with the unit D83D and
  // would sort before U+FF5E if units were compared.
  const values = [undefined, null, false, true, -1, 10, new Date(0), 'B', 'a', '\u{ff5e}', '\u{1f600}'];
  const documents = values.map((value, i) => ({ _id: String.fromCharCode(97 + i), value }));
  // A fixed shuffle: 7 and 11 share no factor, so the eleven ids get eleven different ranks; `a`,
  // code 97, gets 679 % 11 = 8.
  const shuffled = documents.toSorted((a, b) => ((a._id.charCodeAt(0) * 7) % 11) - ((b._id.charCodeAt(0) * 7) % 11));
  expect(shuffled.toSorted(order<(typeof documents)[0]>({ value: 1 })).map(document => document._id)).toEqual(
    documents.map(d => d._id),
  );
  // Undefined and null tie, and the tie is still settled by rising `_id` when the sort is
  // reversed.
  expect(
    shuffled
      .toSorted(order<(typeof documents)[0]>({ value: -1 }))
      .map(document => document._id)
      .slice(-2),
  ).toEqual(['a', 'b']);
});

test('a selection hands out the named fields alone, or all without the named ones', () => {
  // `size.x` leads into a number and yields nothing, not even an empty `size`.
  expect(selection(['name', 'look.map', 'size.x'])(theme)).toEqual({ _id: 'a', name: 'Blue', look: theme.look });
  const rest = selection({ without: ['look.map.dark', 'made', 'size.x'] })(theme);
  expect(Object.keys(rest)).toEqual(['_id', 'name', 'size', 'shared', '_groupId', 'look']);
  // A branch emptied by the selection stays as an empty record.
  expect(rest.look).toEqual({ map: {} });
  const game = { _id: 'g', teams: [{ _id: 't', name: 'Foxes', scores: [1] }] };
  // Items of a list don't get their `_id` unasked, unlike the document itself.
  expect(selection(['teams[].name'])(game)).toEqual({ _id: 'g', teams: [{ name: 'Foxes' }] });
  expect(selection({ without: ['teams[].scores'] })(game)).toEqual({ _id: 'g', teams: [{ _id: 't', name: 'Foxes' }] });
  expect(selection(['__proto__.strange'])(theme)).toEqual({ _id: 'a' });
  // A fresh object would show the field if the selection had written to the prototype that plain
  // objects share.
  expect({}).not.toHaveProperty('strange');
});
