import { z } from 'zod';
import { isRecord } from '#platform/shared/filters.ts';
import * as stored from '#platform/shared/shapes.ts';
import type { ActionSettings, AnswerDetails, PropertyChange } from './actions.ts';
import type { Media, MediaField, SoundConfig } from './media.ts';
import { mediaShapes } from './media-shapes.ts';
import {
  choice,
  eachOf,
  flag,
  listOf,
  number,
  numberOr,
  partial,
  type Rule,
  route,
  text,
  texts,
} from './setting-rules.ts';

/** What the id in a setting stands for, and so what follows when a game is copied. */
export type Named = 'trigger' | 'property';

interface SettingRule<Value> extends Rule<NonNullable<Value>, Value> {
  names?: Named;
}

const naming = (names: Named) => ({ ...text, names });

/**
 * A medium in the settings of an action. One that can't be read is left out, not refused: other operations change
 * media, and this one comes as it was stored, perhaps long ago.
 */
const medium = <Field extends MediaField>(field: Field) => {
  const shape = mediaShapes[field] as stored.Shape<NonNullable<Media[Field]>>;
  return {
    schema: z
      .custom<NonNullable<Media[Field]>>(value => typeof value === 'object' || value === '')
      .transform(value => shape.read(value) as NonNullable<Media[Field]>),
    shape,
  };
};

const soundConfig = {
  schema: z.object({
    loop: flag.schema.default(false),
    autoPlay: flag.schema.default(false),
    controls: flag.schema.default(true),
  }),
  shape: stored.record<SoundConfig>({ loop: flag.shape, autoPlay: flag.shape, controls: flag.shape }),
};
const media = {
  image: medium('image'),
  images: medium('images'),
  sound: medium('sound'),
  video: medium('video'),
  ar: medium('ar'),
  arButton: texts,
  vr: medium('vr'),
  vrButton: texts,
  soundConfig,
};

/** Changes without those that lack their operator or number, as they do while an author chooses. */
const completeChanges = (changes: unknown) =>
  Object.fromEntries(
    Object.entries((isRecord(changes) ? changes : {}) as Record<string, PropertyChange | null>).filter(
      ([, change]) => Number(change?.value) > 0 && isAddition(change?.operator),
    ),
  );
const isAddition = (operator: unknown) => operator === 'sum' || operator === 'dif';

const option = partial({ targetEventId: text, key: texts });
const page = partial({ title: texts, message: texts, linkUrl: texts, linkText: texts, ...media });

type Rules = { [Name in keyof ActionSettings]-?: SettingRule<ActionSettings[Name]> };

export type SettingName = keyof ActionSettings;

export const actionSettings = {
  ...media,
  appliesTo: choice('team', 'group', 'self', 'other'),

  operator: choice(
    ...(['sum', 'dif', 'assignValue', 'product', 'divide'] as const),
    ...(['equalTo', 'notEqualTo', 'greaterThan', 'smallerThan'] as const),
  ),
  value: { schema: z.union([z.number(), z.boolean(), z.string()]), shape: stored.scalar },
  swap: flag,
  quizModePropertiesWithValues: {
    schema: z.preprocess(
      completeChanges,
      z.record(z.string(), z.object({ operator: z.enum(['sum', 'dif']), value: number.schema })),
    ),
    shape: stored.eachOf(stored.record<PropertyChange>({}, { value: stored.scalar })),
    names: 'property',
  },
  visibleProperty: naming('property'),

  title: texts,
  question: texts,
  message: texts,
  continueText: texts,
  linkUrl: texts,
  linkText: texts,
  pages: listOf(page),

  openDirect: flag,
  silent: flag,
  nonClosable: flag,
  sticky: flag,
  readConfirm: flag,

  answerA: texts,
  answerB: texts,
  answerC: texts,
  answerD: texts,
  answerCorrect: eachOf(choice('A', 'B', 'C', 'D')),
  answer: texts,
  altAnswer: texts,
  answerDetails: eachOf({
    schema: z.object({ answerLength: number.schema, numeric: flag.schema }),
    shape: stored.record<AnswerDetails>({ answerLength: number.shape, numeric: flag.shape }),
  }),
  looseMatching: flag,
  codeInput: flag,
  multiline: flag,
  isSurvey: flag,
  options: { ...listOf(option), names: 'trigger' },
  defaultOption: { schema: option.schema, shape: stored.orNull(option.shape), names: 'trigger' },
  sourceType: choice('camera', 'gallery'),
  highQuality: flag,
  duration: number,

  timeoutLimit: numberOr('unlimited'),
  retryAllowed: flag,
  retryLimit: numberOr('unlimited'),
  retryTimeout: numberOr('none'),
  errorMessageSetting: choice('default', 'custom', 'blank', 'hidden'),
  errorMessage: texts,
  errorEventId: naming('trigger'),

  manualCheck: flag,
  manualCheckMode: choice('default', 'autoReview', 'propertyAward'),
  propertyAwardProperty: naming('property'),
  propertyAwardRange: partial({ min: number, max: number, step: number }),
  reviewStep: flag,

  timeout: number,
  visible: flag,
  closeable: flag,
  closeButtonText: texts,
  gpx: route,
  changeTeamIconId: text,
  changeTeamIconSize: number,
  changeAllVisibleInactiveValueTo: choice('active', 'invisible'),

  endGameMode: choice('default', 'inactive', 'invisible', 'nochange'),
  stopTimers: flag,
  clearInbox: flag,
  setManualTriggerAllowed: flag,

  callWebhookUrl: text,
  sendGroupId: flag,
  sendTeamId: flag,
  sendTeamName: flag,
  sendActionId: flag,
  sendMediaUrl: flag,
} satisfies Rules;

/** Reads settings as forms and files write them. */
export const settingsSchema = partial(actionSettings).schema satisfies z.ZodType<ActionSettings>;
