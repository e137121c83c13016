/*
 * Checks that ids from different interfaces compare by the number inside them, and that a start in
 * any notation gives the calendar day at the tour's place, independent of the zone the tests run
 * in.
 */
import { expect, test } from 'vitest';
import { isSameId, plainStatus, startDay } from './platform-values.server.ts';

const opaque = (text: string) => Buffer.from(text).toString('base64');

test('ids are the same by their number, statuses however they are written', () => {
  // The literal lacks the "==" padding that `opaque` writes; Node decodes both to the same text.
  expect(isSameId(opaque('Booking:37648'), 'Qm9va2luZzozNzY0OA')).toBe(true);
  expect(isSameId(opaque('Experience:12'), '12')).toBe(true);
  expect(isSameId(opaque('ActivityRate:12'), opaque('Rate:13'))).toBe(false);
  // Neither decodes to a word, colon and digits, so the texts themselves are compared.
  expect(isSameId('experience', 'experiences')).toBe(false);
  expect(isSameId(undefined, undefined)).toBe(false);
  expect(['NoShow', 'NO_SHOW'].map(plainStatus)).toEqual(['noshow', 'noshow']);
});

// Tokyo is nine hours ahead: 23:30 UTC on the 10th is 08:30 on the 11th there.
test.each([
  ['the day is the one at the place', { zoned: '2027-02-10T23:30-08:00[America/Los_Angeles]' }, '2027-02-10'],
  ['also when it is written in UTC', { zoned: '2027-02-11T07:30Z', timeZone: 'America/Los_Angeles' }, '2027-02-10'],
  ['without an offset it stands there', { zoned: '2027-02-10T23:30:00', timeZone: 'Asia/Tokyo' }, '2027-02-10'],
  ['a plain start is in UTC', { plain: '2027-02-10T23:30:00', timeZone: 'Asia/Tokyo' }, '2027-02-11'],
  ['as a number, too', { plain: Date.UTC(2027, 1, 10, 23, 30), timeZone: 'Asia/Tokyo' }, '2027-02-11'],
  ['a bare day has no zone', { plain: '2027-02-10', timeZone: 'America/Los_Angeles' }, '2027-02-10'],
  ['a zone that nobody knows', { zoned: '2027-02-10T09:00+01:00[Mars/Base]' }, '2027-02-10'],
  ['a pass has no day', { zoned: null, plain: null, timeZone: 'Asia/Tokyo' }, undefined],
])('%s', (_what, start, day) => {
  expect(startDay(start)).toBe(day);
});
