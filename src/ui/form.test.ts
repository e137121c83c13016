/*
 * Checks `invalidFields` on plain objects, without drawing a form.
 */
import { expect, test } from 'vitest';
import { type FilledField, invalidFields } from './form.tsx';

const field = (name: string, value: string, rules: Partial<FilledField> = {}) => ({
  name,
  value,
  required: true,
  ...rules,
});

// Names are expected in the order of the fields. In the last case only `again` carries `equalTo`,
// so "Sunny6" is held against "Sunny5" and `password` itself passes.
test.each<[string, FilledField[], string[]]>([
  ['what is needed is there', [field('name', 'Fox'), field('note', '', { required: false })], []],
  ['what is needed is missing', [field('name', ''), field('mail', '')], ['name', 'mail']],
  ['forms of values', [field('mail', 'a@b', { pattern: 'email' }), field('pin', '1234', { pattern: 'PIN' })], ['mail']],
  [
    'a password typed twice',
    [field('password', 'Sunny5'), field('again', 'Sunny6', { equalTo: 'password' })],
    ['again'],
  ],
])('%s', (_case, fields, invalid) => {
  expect(invalidFields(fields)).toEqual(invalid);
});
