import { globals } from './globals.ts';
import { type LanguageCode, type LanguageTag, languageOf } from './i18n/text-languages.ts';

/** One value for each language code. */
export type PerLanguage<T> = Record<LanguageCode, T>;

/** A text that an author writes, by language code. */
export type Texts = PerLanguage<string>;

/** "en", "zh-CN". Texts are looked up by it: "toString" would find what no author wrote. */
export const isLanguageCode = (code: string): boolean => /^[a-z]{2,3}([-_][a-z\d]+)*$/i.test(code);

/** The text in the most preferred language that has one; in any other when none of those has. */
export function translatePrioritized(texts: Texts | null | undefined): string {
  if (!texts) return '';
  const written = [...globals.AVAILABLE_LANGUAGES, ...Object.keys(texts)].find(language => texts[language]);
  return written === undefined ? '' : (texts[written] ?? '');
}

/** A language under which a medium may be stored: `isLanguageCode` would take "url", too. */
export const isMediaLanguage = (code: string): boolean => /^[a-z]{2}(-[A-Za-z0-9]{2,8})?$/.test(code);

/**
 * Whether a media value holds one entry a language, not one value for all: whoever reads it and wherever it is stored.
 * Entries are records; the "id" that a file of another program may have is a text, and no Indonesian.
 */
export const isPerLanguage = (value: object): boolean =>
  Object.entries(value).some(([key, entry]) => isMediaLanguage(key) && (!entry || typeof entry === 'object'));

/** The medium that a player sees in one language: nothing where a value for each language lacks this one. */
export function mediaObjTranslate<T>(value: T | PerLanguage<T> | null | undefined, language?: string): T | undefined {
  if (!value) return undefined;
  if (typeof value !== 'object') return value;
  const entry = language && Object.hasOwn(value, language) ? (value as PerLanguage<T>)[language] : undefined;
  if (entry !== undefined && entry !== null && entry !== '') return entry;
  return Object.keys(value).length && !isPerLanguage(value) ? (value as T) : undefined;
}

/** The wishes for an interface language; each may be missing. */
export interface LanguageWishes {
  group?: { groupLanguages?: readonly string[] } | null;
  team?: { teamLanguage?: string } | null;
  device?: { deviceLanguage?: string } | null;
  /** The interface language now. */
  current?: LanguageCode;
  /** The browser's language tag. */
  browser?: LanguageTag;
}

/** The interface language for a player: nothing when the group names none, so that the deployment's default counts. */
export function playerLanguage({ group, team, device, current, browser }: LanguageWishes): string | undefined {
  const offered = group?.groupLanguages ?? [];
  const wishes = [team?.teamLanguage, current, languageOf(browser)];
  return device?.deviceLanguage || wishes.find(wish => wish && offered.includes(wish)) || offered[0];
}
