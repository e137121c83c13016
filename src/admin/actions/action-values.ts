import { globals } from '#core/globals.ts';
import type { Texts } from '#core/languages.ts';
import { filled, isStateDifferent } from '#core/values.ts';
import { rulesOf } from '#model/content/action-kinds.ts';
import type { SettingName } from '#model/content/action-settings.ts';
import { actionTexts } from '#model/content/action-texts.ts';
import type { Action, ActionKind, ActionSettings, AnswerLetter } from '#model/content/actions.ts';
import { detailsOf } from '#model/content/answer-details.ts';
import { hasRightAnswer, isInEffect } from '#model/content/in-effect.ts';
import { usualSound } from '#model/content/media.ts';
import { numbered } from '#model/content/page-numbers.ts';
import { writtenIn } from '../gametype/editor-texts.ts';
import { firstPage } from './message-pages.ts';

/** What the form of an action holds: the settings under the names of the record, and what only a new one can choose. */
export type ActionValues = ActionSettings & {
  actionType: ActionKind;
  property?: string;
  /** One trigger or several, of which "all" alone stands for every one. */
  targetEventId?: string | string[];
  /** The languages in which the author of a new question has chosen the right letter. */
  lettersChosenIn?: readonly string[];
};

type Parts = Pick<ActionSettings, 'pages' | 'options' | 'defaultOption' | 'soundConfig' | 'propertyAwardRange'>;

/** Where the form holds values of this type: "title", "pages.2.title", "propertyAwardRange.min". */
export type PlaceOf<Value, In = ActionValues> = {
  [Name in keyof In & string]-?: NonNullable<In[Name]> extends Value
    ? Name
    : Name extends keyof Parts
      ? NonNullable<In[Name]> extends readonly (infer Item)[]
        ? `${Name}.${number}.${PlaceOf<Value, Item>}`
        : `${Name}.${PlaceOf<Value, NonNullable<In[Name]>>}`
      : never;
}[keyof In & string];

const written = actionTexts.filter(name => name !== 'closeButtonText' && name !== 'errorMessage');

/** Values that a missing setting stands for in play. */
const otherwise = {
  timeoutLimit: 'unlimited',
  retryLimit: 'unlimited',
  retryTimeout: 'none',
  endGameMode: 'default',
  soundConfig: usualSound,
  defaultOption: {},
  manualCheckMode: 'default',
  propertyAwardRange: { step: 1 },
} satisfies ActionSettings;

/** Settings with which new actions begin. */
const atStart = (): ActionSettings => ({
  openDirect: true,
  swap: true,
  visible: true,
  value: true,
  appliesTo: 'team',
  sourceType: 'camera',
  changeAllVisibleInactiveValueTo: 'active',
  answerCorrect: Object.fromEntries(globals.AVAILABLE_LANGUAGES.map(language => [language, 'A'])),
});

/** Settings with which a new action of these kinds begins instead. */
const startOf: Partial<Record<ActionKind, ActionSettings>> = {
  choicepicker: { options: [{}, {}] },
  sendassignmentmessage: { pages: [firstPage] },
  fireblank: { appliesTo: 'self' },
  changeteamvisible: { visible: false },
  changeshowhighscores: { visible: false },
};

/** How a team hears that it failed, as a stored action says it; older ones leave that to their text. */
const errorSetting = ({ errorMessageSetting, errorMessage }: ActionSettings) =>
  errorMessageSetting ?? (Object.values(errorMessage ?? {}).some(Boolean) ? 'custom' : 'default');

export function valuesOf(action: Action): ActionValues {
  const { actionType, property, targetEventId, genericProperties: settings } = action;
  return {
    ...otherwise,
    ...settings,
    defaultOption: settings.defaultOption ?? {},
    ...(settings.pages && { pages: numbered(settings.pages).map(page => ({ soundConfig: usualSound, ...page })) }),
    errorMessageSetting: errorSetting(settings),
    actionType,
    property,
    targetEventId,
  };
}

export const newValues = (actionType: ActionKind): ActionValues => ({
  ...otherwise,
  errorMessageSetting: 'default',
  ...atStart(),
  ...startOf[actionType],
  actionType,
  lettersChosenIn: [],
});

/** The texts that an author has written: they stay when the form changes to another kind. */
export const textsOf = (values: ActionValues): ActionSettings =>
  Object.fromEntries(
    ([...actionTexts, 'pages', 'options'] as const).flatMap(name => (values[name] ? [[name, values[name]]] : [])),
  );

const writtenTexts = ({ pages = [], ...values }: ActionValues) =>
  filled({
    ...Object.fromEntries(written.map(name => [name, values[name]])),
    pages: pages.map(({ title, message, linkUrl, linkText }) => ({ title, message, linkUrl, linkText })),
  });

/** Whether an author has written something since. Settings don't count, nor do media, which are stored at once. */
export const textsDiffer = (saved: ActionValues, current: ActionValues): boolean =>
  isStateDifferent([[writtenTexts(saved), writtenTexts(current)]]);

/** Settings that would still have an effect in play while their fields are hidden: a save leaves them out. */
const countsWhile: Partial<Record<SettingName, (values: ActionValues) => unknown>> = {
  // Only what is added or taken away can go the other way round.
  swap: ({ operator = 'sum' }) => operator === 'sum' || operator === 'dif',
  retryLimit: ({ retryAllowed }) => retryAllowed,
  retryTimeout: ({ retryAllowed }) => retryAllowed,
  errorEventId: values => isInEffect('errorEventId', { actionType: values.actionType, genericProperties: values }),
  manualCheckMode: ({ manualCheck }) => manualCheck,
  propertyAwardProperty: values => hasAward(values),
  propertyAwardRange: values => hasAward(values),
  reviewStep: ({ manualCheck }) => manualCheck,
  // The first page names a message in the team's list and its notices, too.
  title: ({ actionType, pages }) =>
    actionType !== 'sendassignmentmessage' || !Object.values(pages?.[0]?.title ?? {}).some(Boolean),
  sticky: ({ actionType, readConfirm }) => actionType !== 'sendmessage' || readConfirm,
  setManualTriggerAllowed: ({ endGameMode }) => endGameMode === 'inactive' || endGameMode === 'nochange',
};

/** Whether a setting has an effect beside the others: only then does its field show. */
export const counts = (name: SettingName, values: ActionValues): boolean =>
  !countsWhile[name] || Boolean(countsWhile[name](values));

export const hasAward = ({ manualCheck, manualCheckMode }: ActionSettings): boolean =>
  !!manualCheck && manualCheckMode === 'propertyAward';

const answerTexts = ['answerA', 'answerB', 'answerC', 'answerD'] as const;

/**
 * The right letters once an author has chosen one in a language. It is also that of languages in which nobody has chosen
 * yet: in a stored question of those without answers.
 */
export function withRightLetter(
  values: Pick<ActionValues, 'answerCorrect' | 'lettersChosenIn' | (typeof answerTexts)[number]>,
  language: string,
  letter: AnswerLetter,
): Pick<ActionValues, 'answerCorrect' | 'lettersChosenIn'> {
  const chosenIn = values.lettersChosenIn && [...values.lettersChosenIn, language];
  const isChosen = (other: string) => chosenIn?.includes(other) ?? answerTexts.some(name => values[name]?.[other]);
  const letters = Object.entries(values.answerCorrect ?? {});
  const kept = letters.map(([other, own]) => [other, isChosen(other) ? own : letter]);
  return { answerCorrect: { ...Object.fromEntries(kept), [language]: letter }, lettersChosenIn: chosenIn };
}

/** Whether an answer may not be left empty in a language: the first two, and a right one that no other language has. */
export function needsText(values: ActionValues, letter: AnswerLetter, language: string, languages: readonly string[]) {
  if (letter === 'A' || letter === 'B') return true;
  const texts = Object.entries(values[`answer${letter}`] ?? {});
  return (
    hasRightAnswer(values) &&
    languages.some(one => values.answerCorrect?.[one] === letter) &&
    !texts.some(([other, text]) => other !== language && text.trim())
  );
}

/** The texts of a save: those that are written, in every language where none is named. */
const getTranslatedFields = (values: ActionSettings, languages: readonly string[]): ActionSettings =>
  Object.fromEntries(
    actionTexts.map(name => {
      const texts = values[name] ?? {};
      return [name, writtenIn(languages.length ? languages : Object.keys(texts), texts)];
    }),
  );

const trimmed = (texts: Texts = {}): Texts =>
  Object.fromEntries(Object.entries(texts).map(([language, text]) => [language, text.trim()]));

/** The settings that a save sends: those of the kind, as the form shows them. */
export function settingsOf(values: ActionValues, languages: readonly string[]): ActionSettings {
  const answers = { answer: trimmed(values.answer), altAnswer: trimmed(values.altAnswer) };
  const texts = getTranslatedFields({ ...values, ...answers }, languages);
  const all = { ...values, ...texts, answerDetails: detailsOf(texts.answer) };
  const names: readonly SettingName[] = [...rulesOf(values.actionType).settings, 'quizModePropertiesWithValues'];
  const sent = names.filter(name => all[name] !== undefined && counts(name, values));
  return Object.fromEntries(sent.map(name => [name, all[name]]));
}
