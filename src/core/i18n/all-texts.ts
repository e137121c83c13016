/*
 * Gathers the texts of all languages in one table, imported up front, so that `findText` can
 * answer at once and `loadTexts` resolves without loading anything.
 */
import { CN } from './cn/index.ts';
import { DE } from './de/index.ts';
import { EN } from './en/index.ts';
import { ES } from './es/index.ts';
import { FR } from './fr/index.ts';
import { IT } from './it/index.ts';
import type { TextPack, Texts } from './keys.ts';
import { NL } from './nl/index.ts';
import { PT } from './pt/index.ts';
import type { TextLanguage } from './text-languages.ts';

export { EN, FR };

export const dictionaries: Record<TextLanguage, Texts> = {
  nl: NL,
  en: EN,
  de: DE,
  fr: FR,
  pt: PT,
  it: IT,
  es: ES,
  cn: CN,
};

/**
 * A key without a text gives `undefined`; no other language is tried here.
 */
export const findText = (language: TextLanguage, key: string): string | undefined => dictionaries[language][key];

/** Nothing to wait for here: outside the browser all texts are part of the program. */
export async function loadTexts(_language: TextLanguage, ..._packs: TextPack[]): Promise<void> {}
