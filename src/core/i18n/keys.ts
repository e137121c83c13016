import type { EN } from './en/index.ts';

/** Who reads a text: a screen loads only the packs that it needs. `server` holds what the server writes to teams. */
export type TextPack = 'players' | 'hosts' | 'office' | 'server';

/**
 * The key of every text. A new one starts in `en/`, in the pack of its readers and the file of its subject; the type
 * check then names each language that still lacks it. The office has its texts in English, Dutch and German.
 */
export type TextKey = keyof typeof EN;

/** Texts by key. */
export type Texts = Readonly<Record<string, string>>;

/** Values by the name that stands between double underscores in the text. */
export type TextValues = Readonly<Record<string, string | number | boolean>>;

type NamesIn<Text> = Text extends `${string}__${infer Name}__${infer Rest}` ? Name | NamesIn<Rest> : never;

// Only a key that is known when compiling tells which values its text needs.
type NamesOf<Key extends TextKey> = TextKey extends Key ? never : NamesIn<(typeof EN)[Key]>;

declare const marks: unique symbol;

/** A text that is read with its markup: all of that is ours, and other people's words in it show as they were typed. */
export type Marked = string & { readonly [marks]: true };

/** A text of ours; with values in it their markup would count, too. */
export type PlainText<Key extends TextKey> = TextKey extends Key
  ? string
  : [NamesIn<(typeof EN)[Key]>] extends [never]
    ? Marked
    : string;

/** What follows the key in a lookup: the values that its text needs, and a language other than the current one. */
export type TextArguments<Key extends TextKey> = [NamesOf<Key>] extends [never]
  ? [values?: TextValues, language?: string]
  : [values: TextValues & Readonly<Record<NamesOf<Key>, string | number | boolean>>, language?: string];
