import { expect, test } from 'vitest';
import { matchingOptions } from './matching-options.ts';
import { eraseFrom, typeInto } from './pin-cells.ts';

const isDigit = (character: string) => /\d/.test(character);

/** Cells as a text: "12_|_" has two digits and the focus in the last of four cells. */
const cells = (text: string) => ({
  values: [...text.replace('|', '')].map(value => (value === '_' ? '' : value)),
  at: text.indexOf('|'),
});
const shown = ({ values, at }: { values: readonly string[]; at: number }) =>
  values.map((value, i) => (i === at ? '|' : '') + (value || '_')).join('');

test.each([
  ['|____', '7', '7|___'],
  ['123|_', '4', '123|4'],
  ['1|234', '9', '19|34'],
  ['1|_34', 'x', '1|_34'],
  ['|____', '2580', '258|0'],
  ['1_|__', '25 80', '1_2|5'],
  ['1_|__', '25', '1_2|5'],
  ['__|__', '2', '2|___'],
  ['1|234', '25b0', '1|_34'],
  ['1|234', '', '1|234'],
])('%s and the keys "%s" make %s', (before, typed, after) => {
  expect(shown(typeInto(cells(before), typed, isDigit))).toBe(after);
});

test.each([
  ['12|34', '12|_4'],
  ['12|_4', '1|__4'],
  ['|_234', '|_234'],
])('erasing in %s leaves %s', (before, after) => {
  expect(shown(eraseFrom(cells(before)))).toBe(after);
});

test('a name is found by any part of it, without its accents and capitals', () => {
  const options = ['Les Élèves', 'Zürich', 'Elks'].map(label => ({ value: label, label }));
  const found = (typed: string) => matchingOptions(options, typed).map(({ value }) => value);
  expect(found('')).toHaveLength(3);
  expect(found('ELE')).toEqual(['Les Élèves']);
  expect(found('ü')).toEqual(['Zürich']);
  expect(found('x')).toEqual([]);
});
