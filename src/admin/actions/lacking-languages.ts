import { inputOf, rulesOf } from '#model/content/action-kinds.ts';
import { hasRightAnswer } from '#model/content/in-effect.ts';
import type { ActionValues } from './action-values.ts';

/** The texts on the screen of an assignment, where players read their own language alone. */
const shownTexts = (values: ActionValues) =>
  inputOf({ actionType: values.actionType, genericProperties: values })
    ? [
        values.message,
        ...(values.pages ?? []).map(({ message }) => message),
        ...(values.options ?? []).map(({ key }) => key),
      ]
    : [];

const lacksRightAnswer = (values: ActionValues, language: string): boolean => {
  const letter = values.answerCorrect?.[language];
  return !letter || !values[`answer${letter}`]?.[language];
};

/**
 * The languages in which a text is missing: one that the kind needs, such as that of the right answer, or one that others
 * have and without which players find an empty page or nothing to choose. Where no answer is wrong, none has to be right.
 */
export function lackingLanguages(values: ActionValues, languages: readonly string[]): string[] {
  const { requiredTexts = [] } = rulesOf(values.actionType);
  const asked = hasRightAnswer(values) ? requiredTexts : requiredTexts.filter(name => !/^answer(Correct)?$/.test(name));
  const begun = shownTexts(values).filter(texts => languages.some(language => texts?.[language]));
  return languages.filter(
    language =>
      asked.some(name => !(values[name] as Record<string, unknown>)?.[language]) ||
      (asked.includes('answerCorrect') && lacksRightAnswer(values, language)) ||
      begun.some(texts => !texts?.[language]),
  );
}
