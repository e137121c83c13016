/*
 * Checks merged, which joins what was typed in a form with a record that has changed meanwhile.
 * Its arguments are the form, the record as it was when typing began, and the record now;
 * comparing the first and the last with the middle one tells who changed what. Fixed examples come
 * first. Then small edits of short lists are combined in pairs, and the outcome is compared with
 * rules that the tests work out themselves.
 */
import { expect, test } from 'vitest';
import { merged } from './merging.ts';

test('what was typed stays when the record changes, and the other fields follow it', () => {
  const before = { name: { en: 'Tour' }, size: 40, tag: undefined as string | undefined, links: ['a'] };
  // The links are a new array with the same content. That counts as untouched, so the emptied list
  // of the record wins.
  const typed = { ...before, name: { en: 'Walk' }, links: ['a'] };
  const now = { ...before, name: { en: 'Trip' }, size: 50, tag: 'schools', links: [] };
  expect(merged(typed, before, now)).toEqual({ name: { en: 'Walk' }, size: 50, tag: 'schools', links: [] });
});

test('a number keeps the unit in which it was typed', () => {
  const before = { eventTimerTimeout: 2, eventTimerUnits: 'minutes', eventMultiUse: false };
  const now = { eventTimerTimeout: 90, eventTimerUnits: 'seconds', eventMultiUse: true };
  // The unit wasn't touched in the form, yet it stays with the number: 3 typed as minutes would
  // otherwise become 3 seconds. The field beside them follows the record.
  expect(merged({ ...before, eventTimerTimeout: 3 }, before, now)).toEqual({
    ...{ eventTimerTimeout: 3, eventTimerUnits: 'minutes' },
    eventMultiUse: true,
  });
});

test('a picture that joins a page, and a text in another language, come to the form beside what was typed there', () => {
  const before = { pages: [{ title: { en: 'One' } }, { title: { en: 'Two', nl: 'Twee' } }] };
  const typed = { pages: [{ title: { en: 'First' } }, { title: { en: 'Second', nl: 'Twee' } }] };
  const now = { pages: [{ title: { en: 'One' }, image: { url: 'a.png' } }, { title: { en: 'Two', nl: 'Tweede' } }] };
  expect(merged(typed, before, now)).toEqual({
    pages: [{ title: { en: 'First' }, image: { url: 'a.png' } }, { title: { en: 'Second', nl: 'Tweede' } }],
  });
});

const page = (text: string, more = {}) => ({ title: { en: text }, ...more });

// Each row gives the form, the record now and the titles expected; the record before is One and
// Two throughout. An item that others remove goes if nothing was written in it here, and stays if
// something was. One removed here stays away, even though others gave it a picture.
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

test('a page that both write on stays one, and in its place, while others add one before it', () => {
  const numbered = (...pages: [number, string, string?][]) =>
    pages.map(([page, en, nl]) => ({ page, title: { en, ...(nl && { nl }) } }));
  const typed = { pages: numbered([1, 'One'], [2, 'Second']) };
  // The new page moves page 2 from the second place to the third. Paired by place, Second would
  // land on page 1.
  const now = { pages: numbered([3, 'New'], [1, 'One'], [2, 'Two', 'Twee']) };
  const result = merged(typed, { pages: numbered([1, 'One'], [2, 'Two']) }, now);
  expect(result.pages).toEqual(numbered([3, 'New'], [1, 'One'], [2, 'Second', 'Twee']));
});

type Edit = (items: readonly Item[], at: number, by: string) => Item[];
interface Item {
  name: string;
  note?: string;
}

/**
 * Edits return new lists, because the loops use the given one again. A rename keeps the first
 * letter and an added item begins with n, so initials tell which items are left. At the place
 * behind the last item, add appends and the others change nothing.
 */
const edits: Record<string, Edit> = {
  rename: (items, at, by) => items.map((item, i) => (i === at ? { ...item, name: `${item.name} ${by}` } : item)),
  annotate: (items, at, by) => items.map((item, i) => (i === at ? { ...item, note: by } : item)),
  add: (items, at, by) => items.toSpliced(at, 0, { name: `new ${by}` }),
  remove: (items, at) => items.toSpliced(at, 1),
  'move up': (items, at) => (at ? items.toSpliced(at - 1, 2, ...items.slice(at - 1, at + 1).reverse()) : [...items]),
};

/** Every edit of a list at every place. */
const eachEdit = (items: readonly Item[], by: string) =>
  Object.entries(edits).flatMap(([kind, edit]) =>
    [...items, undefined].map((_, at) => ({ kind, at, items: edit(items, at, by), what: `${by}: ${kind} ${at}` })),
  );

const shortLists = ['a', 'a b', 'a b c'].map(names => names.split(' ').map((name): Item => ({ name, note: 'old' })));

const writes = ({ kind }: { kind: string }) => kind === 'rename' || kind === 'annotate';

// Five kinds of edit at one place more than there are items make 10, 15 and 20 edits for the three
// lists, so 100 + 225 + 400 = 725 pairs are merged.
test('of two edits of a list each is there once, whatever they are', () => {
  for (const before of shortLists) {
    for (const mine of eachEdit(before, 'mine')) {
      for (const theirs of eachEdit(before, 'theirs')) {
        const { list } = merged({ list: mine.items }, { list: before }, { list: theirs.items });
        const what = `${before.length} items, ${mine.what}, ${theirs.what}`;
        const additions = [mine, theirs].filter(({ kind }) => kind === 'add').map(() => 'n');
        // The two sides aren't equal: if they remove item 0 and it was renamed here, it stays; if
        // it was removed here and they renamed it, it goes.
        const kept = before.filter(
          (_, i) =>
            !(mine.kind === 'remove' && mine.at === i) &&
            !(theirs.kind === 'remove' && theirs.at === i && !(writes(mine) && mine.at === i)),
        );
        const initials = list.map(({ name }) => name[0]);
        // Sorted, because this test is about losing and doubling items, not about their order.
        expect(initials.toSorted(), what).toEqual([...kept.map(({ name }) => name), ...additions].toSorted());
        const shown = JSON.stringify(list);
        if (writes(mine) && mine.at < before.length) expect(shown, what).toContain('mine');
        // Their words may be missing where the same item was removed here or had the same field
        // written. A rename and a note on one item touch different fields, so both have to
        // survive.
        const isOverruled = mine.at === theirs.at && [theirs.kind, 'remove'].includes(mine.kind);
        if (writes(theirs) && theirs.at < before.length && !isOverruled) expect(shown, what).toContain('theirs');
      }
    }
  }
});

test('two people who each write in an item and add one double nothing', () => {
  const written = (before: readonly Item[], by: string) =>
    eachEdit(before, by)
      .filter(({ kind, at }) => kind === 'annotate' && at < before.length)
      .flatMap(edit => [0, before.length].map(end => ({ ...edit, items: edits.add?.(edit.items, end, by) ?? [] })));
  for (const before of shortLists) {
    for (const mine of written(before, 'mine')) {
      for (const theirs of written(before, 'theirs')) {
        const { list } = merged({ list: mine.items }, { list: before }, { list: theirs.items });
        const what = `${before.length} items, ${mine.what}, ${theirs.what}`;
        const initials = list.map(({ name }) => name[0]);
        // The n of a new item sorts behind a, b and c, so this list is in order already.
        expect(initials.toSorted(), what).toEqual([...before.map(({ name }) => name), 'n', 'n']);
      }
    }
  }
});

test('what the record has from here already comes to it no second time, also when more was typed after it', () => {
  for (const before of shortLists) {
    for (const first of eachEdit(before, 'first')) {
      for (const second of eachEdit(first.items, 'second')) {
        const typed = { list: second.items };
        const what = `${before.length} items, ${first.what}, ${second.what}`;
        // The clone has equal content but shares no objects with the form, so the merge can't rely
        // on identity.
        expect(merged(typed, { list: before }, structuredClone(typed)), what).toEqual(typed);
        // Nobody can tell whether an item that only the record has, or another order, comes from here.
        const isUndone = second.kind === 'remove' && !second.items.some(({ name }) => name.startsWith('new'));
        // If an item was added to a and removed again, the form equals the old record, and the
        // saved item looks like the work of someone else.
        if ((first.kind === 'add' && isUndone) || (first.kind === 'move up' && second.kind === 'move up')) continue;
        expect(merged(typed, { list: before }, { list: first.items }), what).toEqual(typed);
      }
    }
  }
});

// The record before is "en nl" in all rows. In the last one, both removals together would leave no
// language, and the form's choice stays.
test.each([
  ['both add one', 'en nl fr', 'en nl de', 'en nl fr de'],
  ['both add the same', 'en nl fr', 'en nl fr', 'en nl fr'],
  ['one adds and one removes', 'en nl fr', 'en', 'en fr'],
  ['one changes the order, which has a meaning, and one adds', 'nl en', 'de en nl', 'nl en de'],
  ['each removes another one', 'en', 'nl', 'en'],
])('languages keep the choices of both when %s', (_, typed, now, expected) => {
  // Gives each language a name as well, so a language that goes or comes has to take its text
  // along.
  const words = (text: string) => {
    const languages = text.split(' ');
    return { languages, name: Object.fromEntries(languages.map(language => [language, `Tour ${language}`])) };
  };
  expect(merged(words(typed), words('en nl'), words(now))).toEqual(words(expected));
});

test('a list of numbers is one value', () => {
  // Merged number by number this would be 3 and 2, a point that nobody chose.
  expect(merged({ point: [1, 2] }, { point: [1, 1] }, { point: [3, 1] })).toEqual({ point: [1, 2] });
});
