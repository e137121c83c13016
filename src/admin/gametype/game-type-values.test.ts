/*
 * Checks the rules between a stored game type and its form: which languages are offered, where
 * texts are missing or names too long, and what a save sends. Most tests change one thing in a
 * complete set of values.
 */
import { afterEach, expect, test } from 'vitest';
import { setPlayerLanguages } from '#core/globals.ts';
import { gameType } from '#model/content/sample-game.ts';
import {
  type GameTypeValues,
  incompleteLanguages,
  languagesOf,
  longNameIn,
  recordOf,
  valuesOf,
} from './game-type-values.ts';

// The languages are global state: without this, those that a test sets would reach the tests after
// it.
afterEach(() => setPlayerLanguages());

// The offered order wins over the stored one, 'hr' goes because it isn't offered, and with nothing
// left the first offered language is taken.
test.each([
  { stored: ['nl', 'hr', 'en'], languages: ['en', 'nl'] },
  { stored: ['hr'], languages: ['en'] },
  { stored: undefined, languages: ['en'] },
])('of $stored the editor offers $languages', ({ stored, languages }) => {
  setPlayerLanguages(['en', 'de', 'nl']);
  expect(languagesOf(gameType({ genericProperties: { gameTypeLanguages: stored } }))).toEqual(languages);
});

/**
 * Complete in both chosen languages, with a name in 'de' besides, which isn't chosen.
 */
const values = (changes: Partial<GameTypeValues>): GameTypeValues => ({
  ...valuesOf(undefined),
  gameTypeLanguages: ['nl', 'en'],
  gameTypeName: { en: 'Tour', nl: 'Tocht', de: 'Tour' },
  gameTypeDescription: { en: 'Ships', nl: 'Schepen' },
  ...changes,
});

// Results follow the order of `gameTypeLanguages`, so 'nl' comes before 'en'. An empty link lacks
// its address and label in both.
test.each<{ what: string; changes: Partial<GameTypeValues>; incomplete: string[] }>([
  { what: 'all texts', changes: {}, incomplete: [] },
  { what: 'a name missing', changes: { gameTypeName: { en: 'Tour', nl: '' } }, incomplete: ['nl'] },
  { what: 'no descriptions', changes: { gameTypeDescription: {} }, incomplete: ['nl', 'en'] },
  { what: 'an empty link', changes: { gameTypeLinks: [{}] }, incomplete: ['nl', 'en'] },
  {
    what: 'a link without a label in one language',
    changes: { gameTypeLinks: [{ url: { en: 'https://a.example', nl: 'https://a.example' }, key: { nl: 'Site' } }] },
    incomplete: ['en'],
  },
])('with $what, incomplete are: $incomplete', ({ changes, incomplete }) => {
  expect(incompleteLanguages(values(changes))).toEqual(incomplete);
});

test('a name that is too long is found in whatever language the author looks at', () => {
  // 'Tocht' fits, so the search goes on to 'en' with its 25 characters. The long 'de' name isn't
  // looked at, as that language isn't chosen.
  const long = values({ gameTypeName: { nl: 'Tocht', en: 'A tour of the old harbour', de: 'Eine Hafenrundfahrt' } });
  expect(longNameIn(values({}), values({}))).toBeUndefined();
  expect(longNameIn(long, values({}))).toBe('en');
  // A game that was stored with a long name can still be changed.
  expect(longNameIn(long, long)).toBeUndefined();
});

test('a save sends written texts in the chosen languages alone, and nobody to share with unless there is somebody', () => {
  // 'nl' is empty and 'de' not chosen, so 'en' alone should be left. The game type isn't public,
  // though 'ann' is listed.
  const typed = { gameTypeChatButton: { en: 'Talk', nl: '', de: 'Reden' }, gameTypePublicUsers: ['ann'] };
  const record = recordOf(values(typed), { gameTypeIconId: 'icon' });
  expect(record).toMatchObject({
    gameTypeName: { nl: 'Tocht', en: 'Tour' },
    genericProperties: { gameTypeChatButton: { en: 'Talk' }, gameTypeIconId: 'icon', gameTypeLanguages: ['nl', 'en'] },
  });
  // Needs a check of its own, since `toMatchObject` lets additional keys pass.
  expect(record.gameTypeName).not.toHaveProperty('de');
  expect(record.gameTypePublicUsers).toBeUndefined();
  // The same user is sent once the game type is public.
  expect(recordOf(values({ ...typed, gameTypePublic: true }), {})).toMatchObject({ gameTypePublicUsers: ['ann'] });
});
