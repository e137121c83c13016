import { Failure, reasonOf } from '#platform/shared/failures.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { i18n } from './i18n.ts';
import type { TextKey } from './keys.ts';

/** The values in a refusal's text: people's own words, or a text of the system by its key. */
type Values = Readonly<Record<string, string | number | { text: TextKey }>>;

/** Why something is refused, as a text that each screen shows in its own language. */
export interface Told {
  text: TextKey;
  values: Values;
  /** The reason for callers without a screen. */
  reason: string;
}

function inWords(text: TextKey, values: Values): string {
  const words = Object.entries(values).map(([name, value]) => [name, isRecord(value) ? i18n.__(value.text) : value]);
  return i18n.__(text as 'close', Object.fromEntries(words));
}

export const told = (text: TextKey, values: Values = {}, reason = inWords(text, values)): Told => ({
  text,
  values,
  reason,
});

/** A refusal in the operation's own words, or told by a text. */
export const refused = (code: number, why: string | Told): Failure =>
  typeof why === 'string'
    ? new Failure(code, why)
    : new Failure(code, why.reason, { text: why.text, values: why.values });

/** The texts for refusals by the platform, which knows no texts, and for browsers that reach nobody. */
const platformRefusals: readonly (readonly [reason: RegExp, TextKey])[] = [
  [/^Username already exists$/, 'register_username_error'],
  [/^Email already exists$/, 'register_email_error'],
  [/^Files of this type are not taken$/, 'admin_file_refused'],
  [/^The file is too large$/, 'admin_file_too_large'],
  [/^The file is empty$/, 'admin_file_empty'],
  [/^The file could not be stored$/, 'admin_file_not_stored'],
  [/^(Failed to fetch|Load failed|NetworkError )/, 'connection_error'],
];

/** Why something failed, for people to read in the language of their screen where the server has told that by a text. */
export function whyFailed(error: unknown): string {
  const details = error instanceof Failure && isRecord(error.details) ? error.details : {};
  const { text, values } = details as Partial<Told>;
  if (typeof text === 'string' && isRecord(values)) return inWords(text, values) || reasonOf(error);
  const reason = reasonOf(error);
  const [, known] = platformRefusals.find(([words]) => words.test(reason)) ?? [];
  return (known && inWords(known, {})) || reason;
}
