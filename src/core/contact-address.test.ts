/*
 * Runs typed texts through `isContactAddress`, which accepts one whole address and nothing around
 * it: quoted names and a bracketed IPv4 host pass, while two addresses in a row, a one-letter
 * ending or a leading space fail.
 */
import { expect, test } from 'vitest';
import { isContactAddress } from './contact-address.ts';

test.each([
  ['anna.berg@mail.example', true],
  ['a@b.nl', true],
  ['"anna berg"@mail.example', true],
  ['anna@[10.0.0.1]', true],
  ['"anna"@mail.example, "eve"@mail.example', false],
  ['anna@mail.e', false],
  ['anna..berg@mail.example', false],
  ['anna@mail', false],
  ['anna berg@mail.example', false],
  [' anna@mail.example', false],
])('%j as an e-mail address: %s', (typed, isRight) => {
  expect(isContactAddress(typed)).toBe(isRight);
});
