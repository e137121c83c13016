/*
 * Holds each language to the English texts: the same keys, the same values and no blanks. Most
 * checks read the merged dictionaries, while one goes back to the separate English files.
 */
import { expect, test } from 'vitest';
import { dictionaries, EN, FR } from './all-texts.ts';
import { texts as forHosts } from './en/hosts/index.ts';
import { texts as forPlayers } from './en/players/index.ts';
import { texts as fromServer } from './en/server/index.ts';
import type { Texts } from './keys.ts';
import { officeLanguages, textLanguages } from './text-languages.ts';

const everything = Object.keys(EN);
const allButTheOffice = Object.keys({ ...forPlayers, ...forHosts, ...fromServer });
const english: Texts = EN;

/**
 * Repeats count once and order is free: “__b__ __a__ __b__” gives __a__ and __b__.
 */
const names = (text = '') => [...new Set(text.match(/__.+?__/g))].sort();

test.each(textLanguages)('%s has a text for each key, with the same values as in English', language => {
  const texts = dictionaries[language];
  // Portuguese is no office language, so an office text in it would fail as an extra key.
  const isOffice = officeLanguages.some(one => one === language);
  expect(Object.keys(texts).sort()).toEqual((isOffice ? everything : allButTheOffice).sort());
  for (const [key, text] of Object.entries(texts)) {
    expect(text.trim(), key).toBe(text);
    expect(text, key).not.toBe('');
    expect(names(text), key).toEqual(names(english[key]));
  }
});

test('each key stands in one file alone', () => {
  // The index files merge the others, so with them keys would be listed twice.
  const files = import.meta.glob<Record<string, Texts>>(['./en/*/*.ts', '!./en/*/index.ts'], { eager: true });
  const keys = Object.values(files).flatMap(file => Object.values(file).flatMap(texts => Object.keys(texts)));
  // Duplicates stay in: a key in two files makes this list longer than the merged one.
  expect(keys.sort()).toEqual(everything.sort());
});

test('French keeps its high punctuation on the line of its word', () => {
  // The pattern looks for an ordinary space; a no-break space passes.
  expect(Object.entries(FR).filter(([, text]) => / [:;!?]/.test(text))).toEqual([]);
});
