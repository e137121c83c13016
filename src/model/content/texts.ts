/** One value for each language code. */
export type PerLanguage<T> = Record<string, T>;

/** A text that an author writes, by language code. */
export type Texts = PerLanguage<string>;

/** A button with an address: label and address by language. */
export interface LinkEntry {
  key: Texts;
  url: Texts;
}
