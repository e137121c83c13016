import type { Action, ActionKind, ActionSettings } from './actions.ts';
import type { GameType } from './game-types.ts';
import type { Property } from './properties.ts';
import type { Trigger, TriggerKind, TriggerSettings } from './triggers.ts';

const record = { gameTypeId: 'game', created: 1, lastUpdated: 1, version: 1 };

export const gameType = (more: Partial<GameType> = {}): GameType => ({
  _id: 'game',
  gameTypeName: { en: 'Harbour' },
  genericProperties: { gameTypeLanguages: ['en', 'nl'] },
  user: 'author',
  created: 1,
  lastUpdated: 1,
  version: 7,
  ...more,
});

export const property = (_id: string, more: Partial<Property> = {}): Property => ({
  ...record,
  _id,
  propertyName: { en: _id },
  propertyType: 'number',
  propertyAppliesTo: 'player',
  genericProperties: {},
  ...more,
});

export const trigger = (_id: string, eventType: TriggerKind, genericProperties: TriggerSettings = {}): Trigger => ({
  ...record,
  _id,
  eventType,
  eventName: { en: _id },
  genericProperties,
});

export const action = (
  _id: string,
  [gameTypeEventId, seq, next]: [trigger: string, seq: number, next: string | null],
  actionType: ActionKind,
  genericProperties: ActionSettings = {},
  more: Partial<Action> = {},
): Action => ({
  ...record,
  _id,
  gameTypeEventId,
  actionType,
  genericProperties,
  seq,
  nextActions: { default: next },
  ...more,
});

/**
 * A small game for tests, in which everything refers to something: a quiz with a choice, a trigger that players place
 * with the blank one tied to it, and a blank one for wrong answers.
 */
export const sampleGame = () => ({
  properties: [property('score'), property('coins', { propertyShowHighscore: true })],
  triggers: [
    trigger('quiz', 'qrcode', { eventQuizMode: true, eventQuizModeProperties: ['score'] }),
    trigger('flag', 'latlng', { eventPlacement: 'user', blankEventUponPlacement: 'planted' }),
    trigger('planted', 'blank', { tied: true }),
    trigger('wrong', 'blank'),
    trigger('door', 'latlng'),
  ],
  actions: [
    action('choose', ['quiz', 0, 'ask'], 'choicepicker', {
      options: [{ targetEventId: 'wrong', key: { en: 'Left' } }, {}],
      defaultOption: { targetEventId: 'wrong' },
    }),
    action('ask', ['quiz', 1, 'steal'], 'askmcquestion', {
      errorEventId: 'wrong',
      quizModePropertiesWithValues: { score: { operator: 'sum', value: 5 } },
    }),
    action(
      'steal',
      ['quiz', 2, null],
      'fireblank',
      { appliesTo: 'other', visibleProperty: 'coins' },
      { targetEventId: 'wrong' },
    ),
    action('show', ['planted', 0, 'photo'], 'changelatlngvisible', { value: true }, { targetEventId: 'flag' }),
    action('photo', ['planted', 1, null], 'askphoto', {
      manualCheck: true,
      manualCheckMode: 'propertyAward',
      propertyAwardProperty: 'coins',
    }),
    action('pay', ['door', 0, null], 'changeproperty', { operator: 'sum', value: 1 }, { property: 'score' }),
  ],
});
