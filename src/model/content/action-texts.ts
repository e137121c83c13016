import { rulesOf } from './action-kinds.ts';
import type { ActionKind, ActionSettings } from './actions.ts';
import type { Media } from './media.ts';
import type { Texts } from './texts.ts';

type Settings = Omit<ActionSettings, keyof Media>;
type TextName = {
  [Name in keyof Settings]-?: NonNullable<Settings[Name]> extends Texts ? Name : never;
}[keyof Settings];

// A record, as a new text then doesn't compile until it stands here.
const texts: Record<TextName, true> = {
  title: true,
  question: true,
  answer: true,
  altAnswer: true,
  answerCorrect: true,
  answerA: true,
  answerB: true,
  answerC: true,
  answerD: true,
  message: true,
  continueText: true,
  linkUrl: true,
  linkText: true,
  closeButtonText: true,
  errorMessage: true,
};

/** The settings of actions that have a value in each language, beside those of their media. */
export const actionTexts = Object.keys(texts) as TextName[];

/** Whether the form of a kind offers a choice of language. */
export const hasTexts = (kind: ActionKind): boolean => rulesOf(kind).settings.some(name => Object.hasOwn(texts, name));
