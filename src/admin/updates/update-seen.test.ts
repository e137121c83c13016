import { expect, test } from 'vitest';
import { hasUnseenNotes } from './update-seen.ts';

test.each([
  [undefined, 7, true],
  [0, 7, true],
  ['x', 7, true],
  [6, 7, true],
  [7, 7, false],
  ['8', 7, false],
  [1, undefined, false],
])('whoever saw the notes of build %s has unseen ones at build %s: %s', (seen, build, isUnseen) => {
  expect(hasUnseenNotes(seen, build)).toBe(isUnseen);
});
