/*
 * Checks which trigger a scanned text finds, by a record's id or by the author's own text.
 */
import { expect, test } from 'vitest';
import type { TriggerCopy } from '#model/content/triggers.ts';
import { findScannedTrigger } from './scanned-trigger.ts';

const trigger = (_id: string, eventCustomQRId?: string) =>
  ({ _id, genericProperties: { eventCustomQRId } }) as TriggerCopy;
/**
 * Two triggers share 'Door', and the first in the list is found. The texts '42' and 'null' are
 * valid JSON without being records, so they must still match as plain text.
 */
const events = [
  trigger('plain'),
  trigger('door', 'Door'),
  trigger('twin', 'Door'),
  trigger('digits', '42'),
  trigger('null', 'null'),
];

test.each([
  ['{"eventId":"plain"}', 'plain'],
  ['{ "eventId": "digits", "more": 1 }', 'digits'],
  ['{"eventId":"gone"}', undefined],
  ['{}', undefined],
  ['Door', 'door'],
  ['door', undefined],
  ['Door ', undefined],
  ['42', 'digits'],
  ['null', 'null'],
  ['', undefined],
])('the code %s fires %s', (text, found) => {
  expect(findScannedTrigger(events, text)?._id).toBe(found);
});
