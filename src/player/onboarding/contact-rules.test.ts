/*
 * Checks by tables which phone numbers may be typed, which are complete and how gaps are removed.
 */
import { expect, test } from 'vitest';
import { isPhoneNumber, mayBePhoneNumber, withoutGaps } from './contact-rules.ts';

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
  ['+49-151-23456789', true, true],
  ['004915123456789', true, true],
  ['123456789012345678', false, false],
  ['0123a', false, false],
])('%j as a phone number: may be typed %s, is complete %s', (typed, mayBe, isComplete) => {
  // Completeness counts only for a text that may be typed. `isPhoneNumber` has no upper limit and
  // would pass the 18 digits by itself.
  expect([mayBePhoneNumber(typed), mayBePhoneNumber(typed) && isPhoneNumber(typed)]).toEqual([mayBe, isComplete]);
});

test.each([
  ['+49 731 12\u00a03456', '+49731123456'],
  ['0151/23456789', '015123456789'],
  ['06.12.34.56.78', '0612345678'],
  ['\u202a+1 (555) 123\u20114567\u202c', '+1(555)123-4567'],
])('the number %j, as a phone fills it in, is taken without its gaps', (filledIn, number) => {
  // The second value makes sure that the field accepts the cleaned number.
  expect([withoutGaps(filledIn), mayBePhoneNumber(number)]).toEqual([number, true]);
});
