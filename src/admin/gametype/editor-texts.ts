import { globals } from '#core/globals.ts';
import type { PerLanguage, Texts } from '#core/languages.ts';

/**
 * Whether a save keeps what is written in a language: with a language that the author could have chosen and didn't, its
 * texts go. Languages that the author can't see stay as they are.
 */
const keeps = (languages: readonly string[], language: string): boolean =>
  languages.includes(language) || !globals.AVAILABLE_LANGUAGES.includes(language);

/** A text as a save sends it: in the languages in which something was ever written. */
export const textsIn = <Text extends string>(languages: readonly string[], texts: PerLanguage<Text>) =>
  Object.fromEntries(Object.entries(texts).filter(([language]) => keeps(languages, language)));

/** A text in the languages in which it is written. */
export const writtenIn = <Text extends string>(languages: readonly string[], texts: PerLanguage<Text>) =>
  Object.fromEntries(Object.entries(texts).filter(([language, text]) => text && keeps(languages, language)));

/** The languages in which one of the texts is missing. */
export const languagesLacking = (languages: readonly string[], ...texts: (Texts | null | undefined)[]): string[] =>
  languages.filter(language => texts.some(text => !text?.[language]));
