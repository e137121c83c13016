import { rulesOf } from '#model/content/action-kinds.ts';
import { type ActionValues, canFail } from './action-values.ts';

/** The languages in which a text is missing that the kind needs. Where no answer is wrong, none has to be right. */
export function lackingLanguages(values: ActionValues, languages: readonly string[]): string[] {
  const { requiredTexts = [] } = rulesOf(values.actionType);
  const asked = canFail(values) ? requiredTexts : requiredTexts.filter(name => !/^answer(Correct)?$/.test(name));
  return languages.filter(language => asked.some(name => !(values[name] as Record<string, unknown>)?.[language]));
}
