import { isRecord } from '#platform/shared/filters.ts';
import {
  address,
  date,
  eachOf,
  listOf,
  milliseconds,
  number,
  oneOf,
  orNull,
  record,
  type Shape,
  scalar,
  text,
} from '#platform/shared/shapes.ts';
import { actionKinds } from './action-kinds.ts';
import {
  type Action,
  type ActionKind,
  type ActionSettings,
  type AnswerDetails,
  type AwardRange,
  GameTypeEventActions,
  type Option,
  type Page,
  type PropertyChange,
} from './actions.ts';
import { type GameType, type GameTypeSettings, GameTypes } from './game-types.ts';
import type { GPXRoute, SoundConfig } from './media.ts';
import { file, mediaShapes, texts } from './media-shapes.ts';
import { GameTypeProperties, type PropertyCopy, type PropertySettings, type PropertyType } from './properties.ts';
import type { LinkEntry } from './texts.ts';
import {
  type ActiveTimeout,
  GameTypeEvents,
  type LatLng,
  type TriggerCopy,
  type TriggerKind,
  type TriggerSettings,
} from './triggers.ts';

// How the parts of a game are read, in a game type and in all copies of it.

/** A trigger or an action of a kind that only another version knows stays in its game. */
const anyKind: Shape<string> = text;

export const route = record<GPXRoute>({ title: text, url: address });
export const links = listOf(record<LinkEntry>({ key: texts, url: texts }));

/** The fields that each part of a game has. */
const part = { gameTypeId: text, created: milliseconds, lastUpdated: milliseconds, version: number };

/** A point on the map; numbers beyond the map are none. */
export const point: Shape<LatLng> = {
  read(value) {
    const { lat, lng } = isRecord(value) ? value : {};
    const isOnMap = typeof lat === 'number' && Math.abs(lat) <= 90 && typeof lng === 'number';
    return isOnMap ? (value as unknown as LatLng) : undefined;
  },
};

export const gameSettings = record<GameTypeSettings>(
  {},
  {
    gameTypeIconId: text,
    gameTypePlayerIconId: orNull(text),
    gameTypePlayerIconSize: orNull(number),
    gameTypeTheme: text,
    gameTypeLanguages: listOf(text),
    gameTypeOverlayImage: file,
    gameTypeChatButton: texts,
    gameTypeAssignmentButton: texts,
    gameTypeBillingTag: text,
    gameTypeSendScores: text,
    gameTypeSendPhotos: text,
    gameTypeSendScoresOn: text,
    gameTypeSendScoresFromEmail: text,
    gameTypeSendScoresFromName: text,
    gameTypeSendScoresBcc: text,
    gameTypeSendScoresSubject: texts,
    gameTypeSendScoresBody: texts,
    gameTypeSendScoresCTA: texts,
    gameTypeSendScoresLink: texts,
    gameTypeSendScoresLinkText: texts,
    gameTypeSendScoresOnboardingText: orNull(texts),
    gameTypeSendScoresToAddress: orNull(texts),
  },
);

const propertyType = oneOf('number', 'boolean', 'string');
const propertyOf = (propertyType: Shape<PropertyType>) =>
  record<PropertyCopy>(
    {
      ...part,
      propertyName: texts,
      propertyType,
      genericProperties: record<PropertySettings>({}, { propertyDefault: orNull(scalar), propertyIconId: text }),
    },
    { propertyDescription: texts, value: scalar },
  );
export const property = propertyOf(propertyType);

export const trigger = record<TriggerCopy>(
  {
    ...part,
    eventType: anyKind as Shape<TriggerKind>,
    eventName: texts,
    genericProperties: record<TriggerSettings>(
      {},
      {
        eventIconId: text,
        eventIconSize: number,
        eventFaIcon: text,
        eventTimerTimeout: number,
        eventQuizModeProperties: listOf(text),
        eventCustomQRId: text,
        eventActiveTimeout: record<ActiveTimeout>({ timestamp: date, duration: number }),
        compassTitle: texts,
      },
    ),
  },
  { eventDescription: texts, eventRadius: orNull(number), latlng: point },
);

const soundConfig = record<SoundConfig>({});
const option = record<Option>({}, { targetEventId: text, key: texts });
const linkedTexts = { title: texts, message: texts, linkUrl: texts, linkText: texts };

/** The settings of an action, also as its assignment carries some of them. */
export const actionSettings = {
  ...mediaShapes,
  ...linkedTexts,
  soundConfig,
  value: scalar,
  quizModePropertiesWithValues: eachOf(record<PropertyChange>({}, { value: scalar })),
  question: texts,
  continueText: texts,
  pages: listOf(record<Page>({}, { ...mediaShapes, ...linkedTexts, soundConfig })),
  answerA: texts,
  answerB: texts,
  answerC: texts,
  answerD: texts,
  answer: texts,
  altAnswer: texts,
  answerDetails: eachOf(record<AnswerDetails>({ answerLength: number })),
  options: listOf(option),
  defaultOption: orNull(option),
  duration: number,
  errorMessage: texts,
  propertyAwardRange: record<Partial<AwardRange>>({}, { min: number, max: number, step: number }),
  timeout: number,
  closeButtonText: texts,
  gpx: route,
  callWebhookUrl: text,
};

export const kind = oneOf(...(Object.keys(actionKinds) as ActionKind[]));
export const action = record<Action>({
  ...part,
  gameTypeEventId: text,
  actionType: anyKind as Shape<ActionKind>,
  genericProperties: record<ActionSettings>({}, actionSettings),
  nextActions: record<Action['nextActions']>({}),
});

GameTypes.readAs(
  record<GameType>(
    {
      gameTypeName: texts,
      genericProperties: gameSettings,
      created: milliseconds,
      lastUpdated: milliseconds,
      version: number,
    },
    { gameTypeDescription: texts, gameTypeLinks: links, gameTypePublicUsers: listOf(text) },
  ),
);
// A stored document can't be left out: a type that can't be read counts as text.
GameTypeProperties.readAs(propertyOf({ ...propertyType, none: 'string' }));
GameTypeEvents.readAs(trigger);
GameTypeEventActions.readAs(action);
