/*
 * Checks how typed values meet a record that has changed meanwhile, first field by field, then
 * within pages and languages.
 */
import { expect, test } from 'vitest';
import { merged } from './office-form.ts';

test('what was typed stays when the record changes, and the other fields follow it', () => {
  const before = { name: { en: 'Tour' }, size: 40, tag: undefined as string | undefined, links: ['a'] };
  // Only `name` differs in content from `before`; `links` is another array but equal, so it
  // follows the record.
  const typed = { ...before, name: { en: 'Walk' }, links: ['a'] };
  const now = { ...before, name: { en: 'Trip' }, size: 50, tag: 'schools', links: [] };
  expect(merged(typed, before, now)).toEqual({ name: { en: 'Walk' }, size: 50, tag: 'schools', links: [] });
});

test('a picture that joins a page, and a text in another language, come to the form beside what was typed there', () => {
  const before = { pages: [{ title: { en: 'One' } }, { title: { en: 'Two', nl: 'Twee' } }] };
  // On the second page only `en` was typed in, so `nl` still takes 'Tweede' from the record.
  const typed = { pages: [{ title: { en: 'First' } }, { title: { en: 'Second', nl: 'Twee' } }] };
  const now = { pages: [{ title: { en: 'One' }, image: { url: 'a.png' } }, { title: { en: 'Two', nl: 'Tweede' } }] };
  expect(merged(typed, before, now)).toEqual({
    pages: [{ title: { en: 'First' }, image: { url: 'a.png' } }, { title: { en: 'Second', nl: 'Tweede' } }],
  });
});
