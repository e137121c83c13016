import { Failure, reasonOf } from '#platform/shared/failures.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { i18n } from './i18n.ts';
import type { TextKey } from './keys.ts';

/** What a refusal names: people's own words, or a text of the system by its key. */
type Values = Readonly<Record<string, string | number | { text: TextKey }>>;

/** Why something is refused, as a text that each screen shows in its own language. */
export interface Told {
  text: TextKey;
  values: Values;
  /** For callers without a screen. */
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

/** Why something failed, for people to read in the language of their screen where the server has told that by a text. */
export function whyFailed(error: unknown): string {
  const details = error instanceof Failure && isRecord(error.details) ? error.details : {};
  const { text, values } = details as Partial<Told>;
  return (typeof text === 'string' && isRecord(values) && inWords(text, values)) || reasonOf(error);
}
