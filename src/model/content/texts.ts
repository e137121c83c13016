import type { Texts } from '#core/languages.ts';

export type { PerLanguage, Texts } from '#core/languages.ts';

/** A button with an address: label and address by language. */
export interface LinkEntry {
  key: Texts;
  url: Texts;
}
