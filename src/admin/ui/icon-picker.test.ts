/*
 * Checks how clearing an icon field steps back: a new File gives way to undefined, and without one
 * 'REMOVE' stands.
 */
import { expect, test } from 'vitest';
import { choiceAfter } from './icon-picker.tsx';

test('who clears the field of an icon drops the new picture first, and the stored one after it', () => {
  const picture = new File([], 'tree.png');
  expect(choiceAfter(undefined, picture)).toBe(picture);
  expect(choiceAfter(picture, 'REMOVE')).toBeUndefined();
  expect(choiceAfter(undefined, 'REMOVE')).toBe('REMOVE');
});
