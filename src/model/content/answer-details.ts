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
