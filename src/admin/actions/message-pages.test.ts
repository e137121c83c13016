/*
 * Checks how the pages of a message are compared, added, removed and numbered. Pages are reduced
 * to their numbers where only order matters, and the tests tell a page's number, which stays with
 * it, from its place, which shifts.
 */
import { expect, test } from 'vitest';
import { numbered, placeOfPage } from '#model/content/page-numbers.ts';
import { type ActionValues, textsDiffer } from './action-values.ts';
import { type EditedPages, withNewPage, withoutPage } from './message-pages.ts';

test('only what was written on a page waits to be saved: its media are stored already', () => {
  const message = (page: object): ActionValues => ({
    actionType: 'sendassignmentmessage',
    pages: [{ page: 1, ...page }],
  });
  const saved = message({ title: { en: 'Birds' }, linkUrl: {}, image: { url: 'a.png' } });
  // An empty nl text, an absent linkUrl and a missing picture make no difference.
  expect(textsDiffer(saved, message({ title: { en: 'Birds', nl: '' } }))).toBe(false);
  expect(textsDiffer(saved, message({ title: { en: 'Bees' } }))).toBe(true);
  expect(textsDiffer(saved, { ...saved, pages: [] })).toBe(true);
});

const pagesOf = (...numbers: (number | undefined)[]) => numbers.map(page => ({ page }));
const after = (edited: EditedPages) => withNewPage(edited, 'after');
const atTheEnd = (edited: EditedPages) => withNewPage(edited, 'end');

// A new page gets the highest number plus one, wherever it is put: [1, 3] gets 4, not the free 2.
// Removing the last page shows the one before it, and -1 means that no page is left.
test.each<[(edited: EditedPages) => EditedPages, pages: number[], current: number, found: number[], shown: number]>([
  [after, [1, 2, 3], 1, [1, 2, 4, 3], 2],
  [atTheEnd, [1, 2, 3], 1, [1, 2, 3, 4], 3],
  [atTheEnd, [1, 3], 1, [1, 3, 4], 2],
  [after, [], -1, [1], 0],
  [withoutPage, [1, 2, 3], 2, [1, 2], 1],
  [withoutPage, [1, 2, 3], 0, [2, 3], 0],
  [withoutPage, [1], 0, [], -1],
])('%o turns the pages %j, of which %i shows, into %j with %i', (change, pages, current, found, shown) => {
  const changed = change({ pages: pagesOf(...pages), current });
  expect([changed.pages.map(({ page }) => page), changed.current]).toEqual([found, shown]);
});

test('each page of an older message gets a number of its own', () => {
  // The first 0 and the 2 keep their numbers; the repeated 0 and the missing one get 3 and 4.
  expect(numbered(pagesOf(0, 0, undefined, 2))).toEqual(pagesOf(0, 3, 4, 2));
  expect([0, 3, 4, 2, 1].map(number => placeOfPage(pagesOf(0, 0, undefined, 2), number))).toEqual([0, 1, 2, 3, -1]);
});
