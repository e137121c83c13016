import type { Texts } from '#core/languages.ts';

export type { PerLanguage, Texts } from '#core/languages.ts';

/** A button with an address: label and address by language. */
export interface LinkEntry {
  key: Texts;
  url: Texts;
}

/**
 * Finds the few records that may have the same texts: they agree in one language. The staff see all customers' records.
 */
export const withSomeOf = (field: string, texts: Texts): Record<`${string}.${string}`, string> => {
  const [some] = Object.entries(texts);
  return some ? { [`${field}.${some[0]}`]: some[1] } : {};
};
