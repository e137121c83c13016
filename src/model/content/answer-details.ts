import type { ActionSettings } from './actions.ts';
import type { Texts } from './texts.ts';

/** What the boxes for an answer need to know. Players can't see a blank at its end, nor fill in a box for it. */
export const detailsOf = (answer: Texts = {}): ActionSettings['answerDetails'] =>
  Object.fromEntries(
    Object.entries(answer).map(([language, text]) => [
      language,
      { answerLength: text.trim().length, numeric: /^\d+$/.test(text.trim()) },
    ]),
  );
