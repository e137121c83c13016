import { expect, test } from 'vitest';
import { typedFirst } from './creatable-select.tsx';
import { chosenOf } from './multi-select.tsx';
import { fileRefusal } from './simple-file-picker.tsx';

const options = ['a', 'b', 'c'].map(value => ({ value, label: value }));

test.each<{ values: string[]; from?: typeof options; selectAll?: boolean; chosen: string[] }>([
  { values: ['c', 'a'], selectAll: true, chosen: ['c', 'a'] },
  { values: ['c', 'a', 'b'], selectAll: true, chosen: ['all'] },
  { values: ['a', 'all'], selectAll: true, chosen: ['all'] },
  { values: ['a', 'b', 'c'], chosen: ['a', 'b', 'c'] },
  { values: ['a'], from: [], selectAll: true, chosen: ['a'] },
])('choosing $values of $from.length options gives $chosen', ({ values, from = options, selectAll, chosen }) => {
  expect(chosenOf(values, from, selectAll)).toEqual(chosen);
});

test.each([
  ['Ber', 'Alt Berlin'],
  ['berlin ', 'Berlin'],
  ['Mitte', 'Mitte'],
  ['Hamburg', 'Hamburg'],
])('typing "%s" marks "%s"', (typed, marked) => {
  const options = [{ label: 'Alt Berlin' }, { label: 'Berlin' }, { label: 'Berlin Mitte' }];
  const isThere = options.some(({ label }) => label.toLowerCase() === typed.trim().toLowerCase());
  expect(typedFirst(typed, options, isThere ? [] : [{ label: typed }])[0]?.label).toBe(marked);
});

const mebibyte = 1024 * 1024;

test.each([
  { size: 3 * mebibyte - 1, type: 'image/png', refusal: undefined },
  { size: 3 * mebibyte, type: 'image/png', refusal: /3MB/ },
  { size: 3 * mebibyte, type: 'text/plain', refusal: /3MB/ },
  { size: 5, type: 'text/plain', refusal: /\.png, \.jpg/ },
])('a file of $size bytes of the type $type is taken or refused', ({ refusal, ...file }) => {
  const rules = { maxFileSize: 3, fileTypeExtensions: '.png, .jpg', fileTypeMimeTypes: ['image/png', 'image/jpeg'] };
  if (refusal) expect(fileRefusal(file, rules)).toMatch(refusal);
  else expect(fileRefusal(file, rules)).toBeUndefined();
});
