/*
 * Runs a table of clicks: an unchosen language answers regardless, a chosen one only while more
 * than `min` are chosen, so without `min` never.
 */
import { expect, test } from 'vitest';
import { answersClick } from './language-picker.tsx';

test.each([
  ['en', ['nl'], undefined, true],
  ['nl', ['nl'], undefined, false],
  ['nl', ['nl', 'en'], undefined, false],
  ['nl', ['nl'], 1, false],
  ['nl', ['nl', 'de'], 1, true],
])('%s answers a click while %j are chosen and at least %s must be: %s', (language, chosen, min, answers) => {
  expect(answersClick(language, chosen, min)).toBe(answers);
});
