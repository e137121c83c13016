import { expect, test } from 'vitest';
import { getCastedValue, intersectionObjects, isStateDifferent, moveToArrayIndex, sortArrayByProps } from './values.ts';

test.each([
  ['12', 'number', 12],
  [' 1.5 ', 'number', 1.5],
  ['', 'number', 0],
  ['1,5', 'number', Number.NaN],
  ['0x10', 'number', Number.NaN],
  [undefined, 'number', Number.NaN],
  [null, 'number', Number.NaN],
  ['false', 'boolean', false],
  ['true', 'boolean', true],
  [5, 'string', '5'],
  [undefined, 'string', ''],
])('%j as a %s is %j', (value, type, casted) => {
  expect(getCastedValue(value, type)).toBe(casted);
});

test('common elements keep the order of the first list and come once', () => {
  expect(intersectionObjects(['nl', 'en', 'de'], ['de', 'en'])).toEqual(['en', 'de']);
  expect(intersectionObjects(['nl', 'en', 'nl'])).toEqual(['nl', 'en']);
  expect(intersectionObjects(['nl'], ['en'])).toEqual([]);
  expect(intersectionObjects([{ a: 1, b: [2] }], [{ b: [2], a: 1 }])).toHaveLength(1);
});

test.each([
  [0, 2, 'bcad'],
  [3, 1, 'adbc'],
  [1, 1, 'abcd'],
])('the element at %d moves to %d: %s', (from, to, moved) => {
  expect(moveToArrayIndex([...'abcd'], from, to).join('')).toBe(moved);
});

test.each<[string, unknown[][], string]>([
  [
    'a later property decides between equals',
    [
      [10, 3],
      [10, 5],
    ],
    '10',
  ],
  ['equal teams keep their order, nothing being 0', [[0], [], [false], ['']], '0123'],
  ['texts rank by their characters', [['a'], ['b']], '10'],
  ['debts rank below nothing', [[-2], [0], [3]], '210'],
  [
    'a text that spells no number decides nothing',
    [
      ['x', 1],
      [5, 2],
    ],
    '10',
  ],
])('ranking: %s', (_, teams, ranked) => {
  const items = teams.map((values, id) => ({ id, properties: values.map(value => ({ value })) }));
  expect(
    sortArrayByProps(items)
      .map(item => item.id)
      .join(''),
  ).toBe(ranked);
});

test('an editor has changes when a pair differs in its content', () => {
  expect(
    isStateDifferent([
      [
        { nl: 'a', en: 'b' },
        { en: 'b', nl: 'a' },
      ],
      [undefined, {}],
    ]),
  ).toBe(false);
  expect(
    isStateDifferent([
      [1, 1],
      [{ nl: 'a' }, { nl: '' }],
    ]),
  ).toBe(true);
});
