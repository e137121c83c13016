export interface Option {
  value: string;
  label: string;
}

/** A text without accents and capitals: on a phone people leave out both. */
const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

export const matchingOptions = (options: readonly Option[], typed: string): readonly Option[] =>
  options.filter(({ label }) => plain(label).includes(plain(typed.trim())));
