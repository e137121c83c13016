import { collection } from '#platform/shared/collection.ts';
import type { PartitionedDocument } from '../partitions.ts';
import type { GPXRoute, Media, SoundConfig } from './media.ts';
import type { PropertyType, PropertyValue } from './properties.ts';
import type { PerLanguage, Texts } from './texts.ts';

export type ActionKind =
  | 'changeproperty'
  | 'checkproperty'
  | 'takeproperty'
  | 'askmcquestion'
  | 'choicepicker'
  | 'askopenquestion'
  | 'askphoto'
  | 'askvideo'
  | 'sendmessage'
  | 'sendchatmessage'
  | 'sendassignmentmessage'
  | 'starttimer'
  | 'pausetimer'
  | 'stoptimer'
  | 'fireblank'
  | 'changelatlngvisible'
  | 'changelatlngactive'
  | 'changelatlngactivevisible'
  | 'placeuserlatlng'
  | 'changelatlngcompass'
  | 'changeuserbuttonvisible'
  | 'changeuserbuttonactive'
  | 'changeuserbuttonactivevisible'
  | 'stopgame'
  | 'changemapoverlay'
  | 'changemapgpx'
  | 'changeothersvisible'
  | 'changeteamvisible'
  | 'changeteamicon'
  | 'callwebhook'
  | 'changeshowhighscores'
  | 'changeallvisibleinactive';

/** One step of what happens when a trigger fires. */
export interface Action extends PartitionedDocument {
  gameTypeId: string;
  /** The trigger that owns the action. */
  gameTypeEventId: string;
  actionType: ActionKind;
  /** The trigger that the action works on. */
  targetEventId?: string;
  /** The property that the action works on, and its type. */
  property?: string;
  propertyType?: PropertyType;
  genericProperties: ActionSettings;
  /** The place in the trigger's list; `nextActions` always says the same. */
  seq: number;
  nextActions: { default: string | null };
  created: number;
  lastUpdated: number;
  version: number;
  /** When what Locations may have of their own last changed, such as texts. */
  contentUpdated?: number;
}

export type ChangeOperator = 'sum' | 'dif' | 'assignValue' | 'product' | 'divide';
export type CompareOperator = 'equalTo' | 'notEqualTo' | 'greaterThan' | 'smallerThan';

export interface PropertyChange {
  operator?: ChangeOperator;
  value?: PropertyValue;
}

export interface Option {
  /** The blank trigger that the choice fires. */
  targetEventId?: string;
  /** The label. */
  key?: Texts;
}

export interface AwardRange {
  min: number;
  max: number;
  step: number;
}

/** What code boxes need to know of the answer. */
export interface AnswerDetails {
  answerLength: number;
  numeric: boolean;
}

/** A page of a paged message. The order of the list is the order of reading. */
export interface Page extends Media {
  /** The page's number, written once and never counted again. */
  page?: number;
  title?: Texts;
  message?: Texts;
  linkUrl?: Texts;
  linkText?: Texts;
  soundConfig?: SoundConfig;
}

export type AnswerLetter = 'A' | 'B' | 'C' | 'D';

/** The settings of all kinds; `action-kinds.ts` tells which kind has which, `action-settings.ts` what each takes. */
export interface ActionSettings extends Media {
  /** Teams: the triggering one or all of the group; "self" and "other" for a fired blank trigger. */
  appliesTo?: 'team' | 'group' | 'self' | 'other';

  // Properties
  operator?: ChangeOperator | CompareOperator;
  value?: PropertyValue;
  /** The taking team changes the other way round. */
  swap?: boolean;
  /** Changes in quiz mode, by property. */
  quizModePropertiesWithValues?: Record<string, PropertyChange>;

  // Texts
  title?: Texts;
  question?: Texts;
  message?: Texts;
  continueText?: Texts;
  linkUrl?: Texts;
  linkText?: Texts;
  pages?: Page[];
  soundConfig?: SoundConfig;

  // How the assignment shows
  openDirect?: boolean;
  silent?: boolean;
  nonClosable?: boolean;
  sticky?: boolean;
  /** An older message that is confirmed like an assignment; else it goes to the chat. */
  readConfirm?: boolean;
  /** The property shown beside each team that can be picked, or "none". */
  visibleProperty?: string;

  // Answers
  answerA?: Texts;
  answerB?: Texts;
  answerC?: Texts;
  answerD?: Texts;
  answerCorrect?: PerLanguage<AnswerLetter>;
  answer?: Texts;
  altAnswer?: Texts;
  answerDetails?: PerLanguage<AnswerDetails>;
  looseMatching?: boolean;
  codeInput?: boolean;
  multiline?: boolean;
  isSurvey?: boolean;
  options?: Option[];
  /** Its trigger fires when the time runs out without a choice. */
  defaultOption?: Option | null;
  sourceType?: 'camera' | 'gallery';
  highQuality?: boolean;
  /** The longest video, in seconds; 0 for any. */
  duration?: number;

  // Time, tries, errors
  /** Seconds to answer. */
  timeoutLimit?: number | 'unlimited';
  retryAllowed?: boolean;
  /** Further tries after the first. */
  retryLimit?: number | 'unlimited';
  /** Seconds before the next try. */
  retryTimeout?: number | 'none';
  errorMessageSetting?: 'default' | 'custom' | 'blank' | 'hidden';
  errorMessage?: Texts;
  /** The blank trigger fired when an answer or a check fails or its time runs out. */
  errorEventId?: string;

  // Checks by a game leader
  manualCheck?: boolean;
  manualCheckMode?: 'default' | 'autoReview' | 'propertyAward';
  propertyAwardProperty?: string;
  propertyAwardRange?: Partial<AwardRange>;
  reviewStep?: boolean;

  // Triggers, map and teams
  /** Seconds after which a change of activity counts. */
  timeout?: number;
  /** Shows or hides an overlay, a route, the other teams, the own team or the ranking. */
  visible?: boolean;
  closeable?: boolean;
  closeButtonText?: Texts;
  gpx?: GPXRoute;
  changeTeamIconId?: string;
  changeTeamIconSize?: number;
  changeAllVisibleInactiveValueTo?: 'active' | 'invisible';

  // End of the game
  endGameMode?: 'default' | 'inactive' | 'invisible' | 'nochange';
  stopTimers?: boolean;
  clearInbox?: boolean;
  setManualTriggerAllowed?: boolean;

  // Webhook
  callWebhookUrl?: string;
  sendGroupId?: boolean;
  sendTeamId?: boolean;
  sendTeamName?: boolean;
  sendActionId?: boolean;
  sendMediaUrl?: boolean;
}

export const GameTypeEventActions = collection<Action>('GameTypeEventActions', {
  partitioned: true,
  measured: true,
  indexes: ['gameTypeId', 'gameTypeEventId', 'seq', 'created'],
});
