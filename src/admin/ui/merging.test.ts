/*
 * Checks the three-way merge of typed values, the values they began from and the record as it is
 * now. The cases go from plain fields through nested texts to lists, whose items are matched by
 * equal content first and by their neighbours second.
 */
import { expect, test } from 'vitest';
import { merged } from './merging.ts';

test('what was typed stays when the record changes, and the other fields follow it', () => {
  const before = { name: { en: 'Tour' }, size: 40, tag: undefined as string | undefined, links: ['a'] };
  // The new `links` array has the content of the old one, so it counts as untouched and the
  // emptied list wins.
  const typed = { ...before, name: { en: 'Walk' }, links: ['a'] };
  const now = { ...before, name: { en: 'Trip' }, size: 50, tag: 'schools', links: [] };
  expect(merged(typed, before, now)).toEqual({ name: { en: 'Walk' }, size: 50, tag: 'schools', links: [] });
});

test('a picture that joins a page, and a text in another language, come to the form beside what was typed there', () => {
  const before = { pages: [{ title: { en: 'One' } }, { title: { en: 'Two', nl: 'Twee' } }] };
  // Neither page equals its old state, but two stand where two stood, so they pair by position.
  const typed = { pages: [{ title: { en: 'First' } }, { title: { en: 'Second', nl: 'Twee' } }] };
  const now = { pages: [{ title: { en: 'One' }, image: { url: 'a.png' } }, { title: { en: 'Two', nl: 'Tweede' } }] };
  expect(merged(typed, before, now)).toEqual({
    pages: [{ title: { en: 'First' }, image: { url: 'a.png' } }, { title: { en: 'Second', nl: 'Tweede' } }],
  });
});

const page = (text: string, more = {}) => ({ title: { en: text }, ...more });

// In the first row Two is found at place 2 of the new list, so New at place 1 counts as added and
// goes in behind First. An item removed here doesn't come back, because its old state still has a
// place in the new list.
test.each([
  ['others add an item', [page('First'), page('Two')], [page('One'), page('New'), page('Two')], 'First New Two'],
  [
    'others add the last one',
    [page('First'), page('Two')],
    [page('One'), page('Two'), page('Three')],
    'First Two Three',
  ],
  [
    'others write in an item',
    [page('One'), page('Two'), page('Mine')],
    [page('One'), page('Second')],
    'One Second Mine',
  ],
  ['others remove one', [page('First'), page('Two')], [page('One')], 'First'],
  ['others remove the one that is written in', [page('One'), page('Second')], [page('One')], 'One Second'],
  ['an item was removed here', [page('Two')], [page('One'), page('Two', { image: 'a.png' })], 'Two'],
  [
    'both add one',
    [page('One'), page('Two'), page('Mine')],
    [page('One'), page('Two'), page('Three')],
    'One Two Three Mine',
  ],
])('a list keeps the work of both when %s', (_, typed, now, titles) => {
  const result = merged({ pages: typed }, { pages: [page('One'), page('Two')] }, { pages: now });
  expect(result.pages.map(({ title }) => title.en).join(' ')).toBe(titles);
});
