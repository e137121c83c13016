import type { SettingName } from './action-settings.ts';
import type { Action, ActionKind, ActionSettings } from './actions.ts';
import type { TriggerKind, TriggerSettings } from './triggers.ts';

/** What a team sends for an assignment. */
export type Input = 'letter' | 'text' | 'photo' | 'video' | 'option' | 'team' | 'confirmation';

export interface KindRules {
  /** The settings of the kind, beside the changes of quiz mode, which any action may carry. */
  settings: readonly SettingName[];
  /** The texts that a language needs to be complete. */
  requiredTexts?: readonly SettingName[];
  /** The kind of trigger that `targetEventId` names. */
  target?: TriggerKind;
  /** Which triggers on the map "all" stands for: only those that players place, or only those that authors place. */
  placedBy?: 'players' | 'others';
  /** The action works on a property: on any, or only on a number that each team has for itself. */
  property?: 'any' | 'numbers of teams';
  /** `value` switches something on or off, whatever the property's type. */
  switches?: true;
  /** What the team is asked for: the action makes an assignment that waits for it. */
  asks?: Input;
  /** The action asks something only when it has these settings. */
  asksWith?: Partial<ActionSettings>;
  /** How many actions of one trigger may change places on the map for the whole group when one of this kind joins. */
  groupWideLimit?: number;
  /** A change may take effect after a time-out, once for each target under one trigger. */
  delayed?: true;
}

const pictureSoundVideo = ['image', 'sound', 'soundConfig', 'video'] as const;
const media = [...pictureSoundVideo, 'images', 'ar', 'arButton', 'vr', 'vrButton'] as const;
const assignment = ['title', 'openDirect', 'silent', 'nonClosable'] as const;
const link = ['linkUrl', 'linkText'] as const;
const retry = ['retryAllowed', 'retryLimit', 'retryTimeout'] as const;
const error = ['errorMessageSetting', 'errorMessage', 'errorEventId'] as const;
const check = ['manualCheck', 'manualCheckMode', 'propertyAwardProperty', 'propertyAwardRange', 'reviewStep'] as const;
const question = ['question', ...assignment, ...media] as const;

export const actionKinds = {
  changeproperty: { settings: ['operator', 'value'], property: 'any' },
  checkproperty: { settings: ['operator', 'value', ...error], property: 'any' },
  takeproperty: {
    settings: ['operator', 'value', 'swap', 'message', ...assignment, ...pictureSoundVideo],
    property: 'numbers of teams',
    asks: 'team',
  },

  askmcquestion: {
    settings: [
      ...question,
      'answerA',
      'answerB',
      'answerC',
      'answerD',
      'answerCorrect',
      'isSurvey',
      'timeoutLimit',
      ...retry,
      ...error,
    ],
    requiredTexts: ['question', 'answerA', 'answerB', 'answerCorrect'],
    asks: 'letter',
  },
  choicepicker: {
    settings: [...question, 'options', 'defaultOption', 'timeoutLimit'],
    requiredTexts: ['question'],
    asks: 'option',
  },
  askopenquestion: {
    settings: [
      ...question,
      'answer',
      'altAnswer',
      'answerDetails',
      'looseMatching',
      'codeInput',
      'multiline',
      'isSurvey',
      'timeoutLimit',
      ...check,
      ...retry,
      ...error,
    ],
    requiredTexts: ['question', 'answer'],
    asks: 'text',
  },
  askphoto: {
    settings: [...question, 'sourceType', ...check, ...retry, ...error],
    requiredTexts: ['question'],
    asks: 'photo',
  },
  askvideo: {
    settings: [...question, 'highQuality', 'duration', ...check, ...retry, ...error],
    requiredTexts: ['question'],
    asks: 'video',
  },

  sendmessage: {
    settings: [
      'readConfirm',
      'message',
      'appliesTo',
      ...link,
      'continueText',
      'timeoutLimit',
      'sticky',
      ...assignment,
      ...media,
    ],
    asks: 'confirmation',
    asksWith: { readConfirm: true },
  },
  sendchatmessage: { settings: ['message', 'appliesTo', ...link, 'silent', ...media], requiredTexts: ['message'] },
  sendassignmentmessage: {
    settings: ['pages', 'continueText', 'timeoutLimit', 'sticky', ...assignment],
    asks: 'confirmation',
  },

  starttimer: { settings: [], target: 'timer' },
  pausetimer: { settings: [], target: 'timer' },
  stoptimer: { settings: [], target: 'timer' },
  fireblank: {
    settings: ['appliesTo', 'visibleProperty', 'message', ...assignment, ...pictureSoundVideo],
    target: 'blank',
    asks: 'team',
    asksWith: { appliesTo: 'other' },
  },

  changelatlngvisible: {
    settings: ['value', 'appliesTo'],
    target: 'latlng',
    placedBy: 'others',
    switches: true,
    groupWideLimit: 4,
  },
  changelatlngactive: {
    settings: ['value', 'appliesTo', 'timeout'],
    target: 'latlng',
    placedBy: 'others',
    switches: true,
    groupWideLimit: 4,
    delayed: true,
  },
  changelatlngactivevisible: {
    settings: ['value', 'appliesTo'],
    target: 'latlng',
    placedBy: 'others',
    switches: true,
    groupWideLimit: 2,
  },
  placeuserlatlng: { settings: [], target: 'latlng', placedBy: 'players' },
  changelatlngcompass: {
    settings: ['value', 'appliesTo', 'title', 'openDirect'],
    target: 'latlng',
    placedBy: 'others',
    switches: true,
    groupWideLimit: 4,
  },
  changeuserbuttonvisible: { settings: ['value', 'appliesTo'], target: 'user', switches: true },
  changeuserbuttonactive: {
    settings: ['value', 'appliesTo', 'timeout'],
    target: 'user',
    switches: true,
    delayed: true,
  },
  changeuserbuttonactivevisible: { settings: ['value', 'appliesTo'], target: 'user', switches: true },
  changeallvisibleinactive: { settings: ['changeAllVisibleInactiveValueTo'] },

  changemapoverlay: { settings: ['visible', 'image', 'closeable', 'closeButtonText'] },
  changemapgpx: { settings: ['visible', 'gpx'] },
  changeothersvisible: { settings: ['visible'] },
  changeteamvisible: { settings: ['visible'] },
  changeteamicon: { settings: ['changeTeamIconId', 'changeTeamIconSize'] },
  changeshowhighscores: { settings: ['visible'] },
  stopgame: { settings: ['appliesTo', 'endGameMode', 'stopTimers', 'clearInbox', 'setManualTriggerAllowed'] },
  callwebhook: {
    settings: ['callWebhookUrl', 'sendGroupId', 'sendTeamId', 'sendTeamName', 'sendActionId', 'sendMediaUrl'],
  },
} as const satisfies Record<ActionKind, KindRules>;

/** The kinds that ask something of a team: of these, some ask only with the settings in `asksWith`. */
export type AskingKind = {
  [Kind in ActionKind]: (typeof actionKinds)[Kind] extends { asks: Input } ? Kind : never;
}[ActionKind];

export const isActionKind = (kind: string): kind is ActionKind => Object.hasOwn(actionKinds, kind);

/** The rules of a kind that only another version knows. */
const noRules: KindRules = { settings: [] };

export const rulesOf = (kind: ActionKind): KindRules => (isActionKind(kind) ? actionKinds[kind] : noRules);

/** What the action asks of the team: it then files an assignment. */
export function inputOf({
  actionType,
  genericProperties,
}: Pick<Action, 'actionType' | 'genericProperties'>): Input | undefined {
  const { asks, asksWith = {} } = rulesOf(actionType);
  const isAsking = Object.entries(asksWith).every(([name, value]) => genericProperties[name as SettingName] === value);
  return isAsking ? asks : undefined;
}

/** The triggers for which "all" stands, in their order. */
export function allTargets<T extends { eventType: TriggerKind; genericProperties: TriggerSettings; seq?: number }>(
  kind: ActionKind,
  triggers: readonly T[],
): T[] {
  const { target, placedBy } = rulesOf(kind);
  return triggers
    .filter(({ eventType, genericProperties }) => {
      const placedByPlayers = genericProperties.eventPlacement === 'user';
      return eventType === target && (!placedBy || (placedBy === 'players') === placedByPlayers);
    })
    .toSorted((a, b) => (a.seq ?? -1) - (b.seq ?? -1));
}
