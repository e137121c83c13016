import { observable, runInAction } from 'mobx';
import { findText, loadTexts } from '#core/i18n/texts';
import { asTyped } from '../typed-text.ts';
import type { Marked, PlainText, TextArguments, TextKey, TextPack, TextValues } from './keys.ts';
import { type TextLanguage, textLanguages } from './text-languages.ts';

/** Where the interface language is kept; screens follow it when it is observable. */
export interface LanguageStore {
  get(): string | undefined;
  set(language: string | undefined): void;
}

const memory = observable.box<string | undefined>(undefined);
let store: LanguageStore = { get: () => memory.get(), set: language => runInAction(() => memory.set(language)) };

/** Keeps the interface language elsewhere than in memory. A server binds nothing: it names a language or reads English. */
export function bindLanguage(kept: LanguageStore): void {
  store = kept;
}

const textLanguage = (code: string | undefined): TextLanguage =>
  textLanguages.find(language => language === code) ?? 'en';

/**
 * Ends when all texts of the interface language are there that players read, and those of the packs named. An interface
 * waits for it before it first shows.
 */
export const textsReady = (...packs: TextPack[]): Promise<void> => loadTexts(textLanguage(store.get()), ...packs);

function text(keys: string[], values: TextValues, language: string | undefined): string {
  const code = textLanguage('lng' in values ? String(values.lng) : language || store.get());
  let found = keys.map(key => findText(code, key)).find(Boolean) ?? '';
  for (const [name, value] of Object.entries(values)) found = found.replaceAll(`__${name}__`, () => String(value));
  return found;
}

const mapped = (values: TextValues, change: (value: unknown) => string): TextValues =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [name, change(value)]));

export const i18n = {
  /** The interface language; without one, texts are English. */
  setLanguage(language?: string): void {
    if (language !== store.get()) store.set(language);
  },

  getLanguage: (): string | undefined => store.get(),

  /** A text in the interface language or the one given; empty where that language has no such text. */
  __: <Key extends TextKey>(key: Key, ...[values = {}, language]: TextArguments<Key>): PlainText<Key> =>
    text([key], values, language) as PlainText<Key>,

  /** Like `__`, for where markup is shown: people's own words among the values show as they were typed. */
  markup: <Key extends TextKey>(key: Key, ...[values = {}, language]: TextArguments<Key>): Marked =>
    text(
      [key],
      mapped(values, value => asTyped(String(value))),
      language,
    ) as Marked,

  /** The wording that some themes have of their own, under the key with their prefix; else the plain text. */
  variant: <Key extends TextKey>(prefix: string, key: Key, ...[values = {}, language]: TextArguments<Key>): string =>
    text([prefix + key, key], values, language),
};
