import type { ActionSettings } from './actions.ts';
import type { Texts } from './texts.ts';

/** What the boxes for an answer need to know. A blank has no box: players can't fill it in. */
export const detailsOf = (answer: Texts = {}): ActionSettings['answerDetails'] =>
  Object.fromEntries(
    Object.entries(answer).map(([language, text]) => {
      const code = text.replace(/\s/g, '');
      return [language, { answerLength: code.length, numeric: /^\d+$/.test(code) }];
    }),
  );

/** The most boxes in which players can fill in one character each. */
const mostBoxes = 6;

/** Whether players can fill in one box for each character: then there is one short answer in each language. */
export const isShortAnswer = (
  { answer = {}, altAnswer = {} }: ActionSettings,
  languages: readonly string[] = Object.keys({ ...answer, ...altAnswer }),
): boolean => languages.every(language => !altAnswer[language] && (answer[language] ?? '').trim().length <= mostBoxes);
