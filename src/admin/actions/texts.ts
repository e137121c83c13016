import { rulesOf } from '#model/content/action-kinds.ts';
import type { ActionValues } from './action-values.ts';

/** The languages in which a text is missing that the kind needs. */
export const lackingLanguages = (values: ActionValues, languages: readonly string[]): string[] =>
  languages.filter(language =>
    rulesOf(values.actionType).requiredTexts?.some(name => {
      const texts = values[name];
      return !(texts && typeof texts === 'object' && (texts as Record<string, unknown>)[language]);
    }),
  );
