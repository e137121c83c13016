import { expect, test } from 'vitest';
import { typedNumber, typedWholeNumber } from './typed-number.ts';

test.each([
  ['1500', 1500, 1500],
  ['1.500', undefined, undefined],
  ['1,500', undefined, undefined],
  ['1.5', 1.5, undefined],
  ['7,25', 7.25, undefined],
  ['0.125', 0.125, undefined],
  ['1.', 1, undefined],
  ['1.500,50', undefined, undefined],
  ['-3', -3, undefined],
  ['', undefined, undefined],
  ['1e3', undefined, undefined],
])('%j is a number only where everybody reads the same', (text, number, whole) => {
  expect([typedNumber(text), typedWholeNumber(text)]).toEqual([number, whole]);
});
