import { i18n } from '#core/i18n/i18n.ts';
import { languageTag } from '#core/i18n/text-languages.ts';
import type { Option } from './fields.tsx';

/** A time in words: whole minutes, or seconds. */
export function timeText(seconds: number): string {
  const [count, unit] = seconds % 60 ? [seconds, 'second'] : [seconds / 60, 'minute'];
  const language = languageTag(i18n.getLanguage() ?? 'en');
  return new Intl.NumberFormat(language, { style: 'unit', unit, unitDisplay: 'long' }).format(count);
}

export const times = (...seconds: readonly number[]): readonly Option[] =>
  seconds.map(value => [value, () => timeText(value)]);
