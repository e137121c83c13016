import { expect, test } from 'vitest';
import { isEmailAddress, isPhoneNumber, mayBePhoneNumber } from './contact-rules.ts';

test.each([
  ['anna.berg@mail.example', true],
  ['a@b.nl', true],
  ['"anna berg"@mail.example', true],
  ['anna@[10.0.0.1]', true],
  ['anna@mail.e', false],
  ['anna..berg@mail.example', false],
  ['anna@mail', false],
  ['anna berg@mail.example', false],
  [' anna@mail.example', false],
])('%j as an e-mail address: %s', (typed, isRight) => {
  expect(isEmailAddress(typed)).toBe(isRight);
});

test.each([
  ['+49731123456', true, true],
  ['+(49)-731-123456', true, true],
  ['01234567', true, true],
  ['0123456', true, false],
  ['123-4567', true, false],
  ['1234567.8', true, true],
  ['', true, false],
  ['+-()', true, false],
  ['0123 ', true, false],
  ['0123 4', false, false],
  ['1234567890123', false, false],
  ['0123a', false, false],
])('%j as a phone number: may be typed %s, is complete %s', (typed, mayBe, isComplete) => {
  expect([mayBePhoneNumber(typed), mayBePhoneNumber(typed) && isPhoneNumber(typed)]).toEqual([mayBe, isComplete]);
});
