/*
 * Checks how a changed record is merged into a form with unsaved input.
 */
import { expect, test } from 'vitest';
import { merged } from './follow-stored.ts';

test('what was typed stays when the record changes, and the other fields follow it', () => {
  const before = { name: { en: 'Tour' }, size: 40, tag: undefined as string | undefined, links: ['a'] };
  // This `links` is another array with equal content, so it counts as untouched and gives way to
  // the emptied list.
  const typed = { ...before, name: { en: 'Walk' }, links: ['a'] };
  const now = { ...before, name: { en: 'Trip' }, size: 50, tag: 'schools', links: [] };
  expect(merged(typed, before, now)).toEqual({ name: { en: 'Walk' }, size: 50, tag: 'schools', links: [] });
});
