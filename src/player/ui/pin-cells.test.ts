/*
 * Checks the pure cell functions by writing a row as a string, with a space for an empty cell, and
 * comparing the resulting string and focus position.
 */
import { expect, test } from 'vitest';
import { type Cells, eraseFrom, typedBeside, typeInto } from './pin-cells.ts';

const digit = (character: string) => /\d/.test(character);
/**
 * Trimming turns a space into an empty string, which the cell functions count as unfilled; `read`
 * turns it back, so results keep their full width.
 */
const row = (code: string, at: number): Cells => ({ values: [...code].map(one => one.trim()), at });
const read = ({ values, at }: Cells) => [values.map(value => value || ' ').join(''), at];

test.each([
  ['fills one cell after the other', row('12  ', 2), '3', '123 ', 3],
  ['begins anew in the first cell of a full row', row('1234', 0), '5', '5   ', 1],
  ['corrects a later cell alone', row('1234', 2), '9', '1294', 3],
  ['keeps what stands behind a first cell that was empty', row(' 234', 0), '1', '1234', 1],
  ['takes a pasted code in place of the old one', row('1234', 0), '56 78', '5678', 3],
  ['refuses what is no digit and keeps the row', row('1234', 0), 'x', '1234', 0],
])('a row of cells %s', (_, cells, typed, code, at) => {
  expect(read(typeInto(cells, typed, digit))).toEqual([code, at]);
});

test('a cell tells a letter beside its old one from a whole word', () => {
  expect(['pa', 'ap', 'park'].map(content => typedBeside('p', content))).toEqual(['a', 'a', 'park']);
});

test('erasing empties the cell, or the one before it', () => {
  expect(read(eraseFrom(row('12  ', 1)))).toEqual(['1   ', 1]);
  // Cell 1 is already empty, so the erasing steps back and clears cell 0.
  expect(read(eraseFrom(row('1   ', 1)))).toEqual(['    ', 0]);
});
