import type { Texts } from '#core/languages.ts';

/** What a save sends of a text: the languages of the game type in which something was ever written. */
export const textsIn = (languages: readonly string[], texts: Texts): Texts =>
  Object.fromEntries(languages.flatMap(language => (language in texts ? [[language, texts[language] ?? '']] : [])));

/** The texts that are written, in these languages. */
export const writtenIn = (languages: readonly string[], texts: Texts): Texts =>
  Object.fromEntries(languages.flatMap(language => (texts[language] ? [[language, texts[language]]] : [])));

/** The languages in which one of the texts is missing. */
export const languagesLacking = (languages: readonly string[], ...texts: (Texts | null | undefined)[]): string[] =>
  languages.filter(language => texts.some(text => !text?.[language]));
