import { actionSettings, type SettingName } from '../content/action-settings.ts';
import { actionTexts } from '../content/action-texts.ts';
import type { GameTypeSettings } from '../content/game-types.ts';
import type { PropertySettings } from '../content/properties.ts';
import type { TriggerPlay, TriggerSettings } from '../content/triggers.ts';
import type { PushedKind } from './worker-jobs.ts';

export interface PushRule {
  /** The field stands beside the settings (`genericProperties`), not among them. */
  beside?: true;
  /** Locations write their own value: it is pushed only when the author picks it. */
  own?: true;
  /** The field goes with every push of its kind, unasked, and counts by itself: no Location can write it. */
  always?: true;
  /** The field tells the element's place among the others: a push of the element alone leaves it. */
  place?: true;
  /** The field changes while a game is played, and then stays as it is: each team has its own. */
  inPlay?: true;
}

type Rules<Name extends string> = Record<Name, PushRule>;

const besideOwn = { beside: true, own: true } as const;
const place = { beside: true, always: true, place: true } as const;

const general = {
  gameTypeLanguages: besideOwn,
  gameTypeLinks: besideOwn,
  gameTypeIconId: {},
  gameTypePlayerIconId: {},
  gameTypePlayerIconSize: {},
  gameTypeTheme: {},
  gameTypeMinPlayers: {},
  gameTypeMaxPlayers: {},
  gameTypeAccountCreation: {},
  gameTypeBillingTag: {},
  gameTypeNoGps: {},
  gameTypeOverlayImage: {},
  gameTypeHideCamera: {},
  gameTypeMessageMode: {},
  gameTypeSwitchInbox: {},
  gameTypeChatButton: {},
  gameTypeAssignmentButton: {},
  gameTypeSendEndEmail: {},
  gameTypeSendScores: {},
  gameTypeSendPhotos: {},
  gameTypeSendScoresOn: {},
  gameTypeSendScoresTo: {},
  gameTypeSendScoresToAddress: {},
  gameTypeSendScoresFromEmail: {},
  gameTypeSendScoresFromName: {},
  gameTypeSendScoresBcc: {},
  gameTypeSendScoresSubject: {},
  gameTypeSendScoresBody: {},
  gameTypeSendScoresCTA: {},
  gameTypeSendScoresLink: {},
  gameTypeSendScoresLinkText: {},
  gameTypeSendScoresOnboardingText: {},
} satisfies Rules<keyof GameTypeSettings | 'gameTypeLinks'>;

const properties = {
  seq: place,
  propertyName: { beside: true },
  propertyDescription: { beside: true },
  propertyAppliesTo: { beside: true, inPlay: true },
  propertyDisplayUser: { beside: true },
  propertyAlert: { beside: true },
  propertyShowHighscore: { beside: true },
  propertyDefault: {},
  propertyIconId: {},
} satisfies Rules<keyof PropertySettings | 'seq' | `property${string}`>;

const events = {
  seq: place,
  eventType: { beside: true, always: true },
  blankEventUponPlacement: { always: true },
  tied: { always: true },
  eventName: besideOwn,
  eventDescription: besideOwn,
  eventRadius: besideOwn,
  eventIconId: {},
  eventIconSize: {},
  eventFaIcon: {},
  eventActive: { inPlay: true },
  eventVisible: { inPlay: true },
  eventManualTriggerAllowed: { inPlay: true },
  eventAnnotationVisible: { inPlay: true },
  eventMultiUse: {},
  eventCustomQRId: {},
  eventPlacement: {},
  eventPlacementDistanceMin: {},
  eventPlacementDistance: {},
  eventTimerTimeout: {},
  eventTimerUnits: {},
  eventQuizMode: {},
  eventQuizModeProperties: {},
} satisfies Rules<
  | Exclude<keyof TriggerSettings, keyof TriggerPlay>
  | 'seq'
  | 'eventType'
  | 'eventName'
  | 'eventDescription'
  | 'eventRadius'
>;

/** The settings of an action for which Locations write their own values: texts and media about their place. */
const ofPlace: readonly SettingName[] = [
  ...actionTexts,
  ...(['pages', 'answerDetails', 'gpx'] as const),
  ...(['image', 'images', 'sound', 'video', 'ar', 'arButton', 'vr', 'vrButton'] as const),
];

const actions: Rules<string> = {
  seq: place,
  nextActions: place,
  actionType: { beside: true, always: true },
  ...Object.fromEntries(
    Object.keys(actionSettings).map(name => [name, ofPlace.some(own => own === name) ? { own: true } : {}]),
  ),
  options: { always: true },
  defaultOption: { always: true },
};

/** The fields that may be copied from a game type to its Locations and their groups, by name. No other ever is. */
export const pushableFields: Record<PushedKind, Rules<string>> = { general, properties, events, actions };

/** The names that an author can choose from, or those that are chosen at first. */
export const fieldNames = (kind: PushedKind, chosenAtFirst = false): string[] =>
  Object.entries(pushableFields[kind])
    .filter(([, { always, own }]) => !always && !(chosenAtFirst && own))
    .map(([name]) => name);
