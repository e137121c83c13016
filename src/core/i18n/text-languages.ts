/** The languages that have texts, for players and hosts: the most preferred first. */
export const textLanguages = ['en', 'nl', 'de', 'fr', 'es', 'it', 'pt', 'cn'] as const;

export type TextLanguage = (typeof textLanguages)[number];

/** The languages in which the back office can be read, too. */
export const officeLanguages = ['nl', 'en', 'de'] as const satisfies TextLanguage[];

export type OfficeLanguage = (typeof officeLanguages)[number];

/** This system's own name for a language: texts are stored under it. Any text can be one, but for a tag. */
export type LanguageCode = string & { readonly names?: 'texts' };

/** A browser's name for a language, "zh" or "sr-ME": no text is found under it. */
export type LanguageTag = string & { readonly names?: 'language' };

/** Codes of this system that browsers know under another name. */
const tags: Readonly<Record<LanguageCode, LanguageTag>> = { cn: 'zh', gr: 'el', me: 'sr-ME', cz: 'cs' };

/** How browsers, date formats and the speech service call a language. */
export const languageTag = (code: LanguageCode): LanguageTag => tags[code] ?? String(code);

/** How dates are written in a language: English ones the British way. */
export const dateTag = (code: string): string => (code === 'en' ? 'en-GB' : languageTag(code));

/** This system's code for a browser's tag: "zh-CN" is "cn". Some programs write "zh_CN". */
export function languageOf(written: LanguageTag = ''): LanguageCode {
  const tag = written.replace('_', '-');
  const [primary = ''] = tag.toLowerCase().split('-');
  return Object.keys(tags).find(code => tags[code] === tag || tags[code] === primary) ?? primary;
}

/** A language's own name for itself; its code where the browser has no name for it. */
export function languageName(code: LanguageCode): string {
  const tag = languageTag(code);
  try {
    return new Intl.DisplayNames([tag], { type: 'language' }).of(tag) ?? code;
  } catch {
    return code;
  }
}
