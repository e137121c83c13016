/*
 * Checks which language a player gets, and which text or medium is then taken from a value with
 * several. The settings that rank nl before en are provided before each test, since the choice of
 * a text depends on them and not on an argument. Media and the interface language get their wishes
 * as arguments.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { providePublicSettings } from '#platform/shared/settings.ts';
import { setPlayerLanguages } from './globals.ts';
import { languageOf } from './i18n/text-languages.ts';
import { mediaObjTranslate, playerLanguage, translatePrioritized } from './languages.ts';

beforeEach(() => providePublicSettings(() => ({ LANG_PRIORITY: ['nl', 'en'] })));
// Both are kept outside the tests, so what one sets would otherwise reach the next.
afterEach(() => {
  setPlayerLanguages();
  providePublicSettings(() => ({}));
});

test('a display text comes in the most preferred language that has one', () => {
  expect(translatePrioritized({ en: 'Park', nl: 'Plantsoen' })).toBe('Plantsoen');
  expect(translatePrioritized({ en: 'Park', nl: '' })).toBe('Park');
  expect(translatePrioritized({ gr: 'Πάρκο' })).toBe('Πάρκο');
  expect(translatePrioritized({ nl: '' })).toBe('');
});

const picture = { url: 'a.png', path: 'a' };
// A key of two letters with a record or an empty value makes a value one for each language, and
// then a missing language gives nothing. The "id" with the text a7 doesn't, so that file comes
// back whole.
test.each([
  ['one entry a language, this one missing', { en: picture, nl: picture }, 'de', undefined],
  ['one entry a language', { en: picture }, 'en', picture],
  ['one entry, in a language that is offered nowhere else', { pl: picture }, 'en', undefined],
  ['one entry a language, of which none has a flag here', { sv: picture, 'zh-TW': picture }, 'sv', picture],
  ['the file of another program', { ...picture, id: 'a7' }, 'en', { ...picture, id: 'a7' }],
  ['an empty entry', { en: '', nl: picture }, 'en', undefined],
  ['one value for all', picture, 'en', picture],
  ['a gallery', [picture], 'en', [picture]],
  ['an address', 'a.png', 'en', 'a.png'],
  ['an empty gallery', [], 'en', undefined],
])('media: %s', (_, value, language, seen) => {
  // The language of whoever reads it must not turn a stored value for each language into one for all.
  setPlayerLanguages(['fr']);
  expect(mediaObjTranslate<unknown>(value, language)).toEqual(seen);
});

const group = { groupLanguages: ['nl', 'en'] };
// The device's language wins even where the group doesn't offer it, as fr does in the first row.
// The team's, the current and the browser's count in this order if offered, then the group's
// first.
test.each([
  [{ group, device: { deviceLanguage: 'fr' }, team: { teamLanguage: 'nl' } }, 'fr'],
  [{ group, team: { teamLanguage: 'en' }, current: 'nl' }, 'en'],
  [{ group, team: { teamLanguage: 'fr' }, current: 'en' }, 'en'],
  [{ group, current: 'de', browser: 'en-GB' }, 'en'],
  [{ group, current: 'de', browser: 'fr-FR' }, 'nl'],
  [{ team: { teamLanguage: 'fr' } }, undefined],
])('with %j a player reads %s', (wishes, language) => {
  expect(playerLanguage(wishes)).toBe(language);
});

test.each([
  ['zh-CN', 'cn'],
  ['zh', 'cn'],
  ['el-GR', 'gr'],
  ['sr-ME', 'me'],
  ['pt-BR', 'pt'],
  ['de', 'de'],
])('a browser that prefers %s reads %s', (tag, language) => {
  expect(languageOf(tag)).toBe(language);
});
