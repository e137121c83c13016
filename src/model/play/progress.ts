import type { ActionKind, ActionSettings } from '../content/actions.ts';

/** How far a team is in the chain of one trigger, and what it owes there. */
export interface StepEntry {
  /** The trigger; in a review entry followed by "_" and a suffix. */
  eventId: string;
  placementId?: string;
  /** The place in the chain, from 0. */
  step: number;
  /** The action at which the team stands; empty when the chain is done. */
  actionId?: string | null;
  /** What the team sent last. */
  data?: AnswerData | null;
  timer?: StepTimer;
  userAction?: UserAction | null;
  isReview?: boolean;
  /** Which phone of the team came to the place last, and when; and those that came to it there. */
  visit?: { phone: string; at: number; others?: string[] };
}

/** A phone stands at the place of a trigger. */
export interface Visit {
  /** Any name by which this phone is told apart from the others of its team. */
  phone: string;
  /** The phone stood there before, and has only looked at its map again. */
  stays?: boolean;
  /** The phone was taken out there, and can't tell where its team was meanwhile. Its reports have this name since. */
  wakes?: string;
  /** The name of its reports now. Pages of an earlier version don't tell it, nor the next. */
  reportsAs?: string;
  /** When it came, by the server's time as the phone knows it: it may have had no line. */
  cameAt?: number;
}

/** A trigger that is fired for all teams at once: each has a turn of its own, one shortly after the other. */
export interface FiredForAll {
  firing: string;
  /** How many countdowns have begun since the trigger was fired for all, one after the other. */
  countdowns: number;
}

/** The countdown of a timer trigger, in milliseconds. */
export type StepTimer =
  | {
      status: 'RUNNING';
      started: number;
      endDateTime: number;
      cronJobId: string;
      visible: boolean;
      /** Timers of an earlier version don't say whether they run for all teams. */
      forAll?: FiredForAll | null;
    }
  | { status: 'PAUSED'; timeRemaining: number; visible: boolean }
  | { status: 'ENDED' | 'STOPPED'; ended: number };

export type AssignmentStatus = 'new' | 'retry' | 'retry-blocked' | 'pending' | 'expired' | 'declined' | 'sticky';

/** The settings of an action that its assignment carries. Right answers are not among them. */
export const assignmentSettings = [
  'retryAllowed',
  'retryLimit',
  'manualCheck',
  'manualCheckMode',
  'propertyAwardProperty',
  'propertyAwardRange',
  'question',
  'title',
  'message',
  'pages',
  'answerA',
  'answerB',
  'answerC',
  'answerD',
  'options',
  'continueText',
  'linkUrl',
  'linkText',
  'image',
  'images',
  'video',
  'sound',
  'soundConfig',
  'ar',
  'arButton',
  'vr',
  'vrButton',
  'nonClosable',
  'multiline',
  'codeInput',
  'answerDetails',
  'sourceType',
  'duration',
  'highQuality',
  'quizModePropertiesWithValues',
  'openDirect',
  'timeoutLimit',
] as const satisfies readonly (keyof ActionSettings)[];

/** What an assignment has from its action. All else tells how far the team is with it. */
export type AskedByAction = (typeof assignmentSettings)[number] | '_id' | 'actionType' | 'extraInfo';

/** An assignment: what the team is asked for, and how far it is with it. */
export interface UserAction extends Pick<ActionSettings, (typeof assignmentSettings)[number]> {
  /** The action's id. */
  _id: string;
  actionType: ActionKind;
  status: AssignmentStatus;
  /** Seconds since the epoch, as the next two. */
  timestamp: number;
  /** As the phone tells that opened it. */
  timeoutStart?: number;
  retryTimeoutUntil?: number;
  /** Once it has expired: until then an answer still counts that was given in time. Milliseconds. */
  lateUntil?: number;
  /** When the team got what its author has corrected since it was asked. Milliseconds. */
  corrected?: number;
  /** When the answer came that a game leader judges. Seconds; those of an earlier version lack it. */
  answeredAt?: number;
  /** The attempt now being made, from 1. */
  try?: number;
  /** The firing for all teams with which this message came. */
  forAll?: FiredForAll & { eventId: string };
  /** The latest wrong answers by their short names: the phones of a team may send the same one. */
  missedBy?: string[];
  /** The property shown beside each team that can be picked. */
  extraInfo?: { property: string };
}

/** Nothing that the team does can change the assignment any more. */
const isFinal = ({ status }: UserAction): boolean => ['retry-blocked', 'expired', 'declined'].includes(status);

/** The team stands at a question that takes no answer any more, and the rest of the chain lies behind it. */
export const isStuck = ({ actionId, userAction }: StepEntry): boolean =>
  !!actionId && !!userAction && isFinal(userAction);

/** The team can do nothing more in the chain of the trigger. */
export const isOver = (entry: StepEntry): boolean => !entry.actionId || isStuck(entry);

/**
 * Which asking of an assignment a phone or console had before it: the same action may be asked again later, and tried
 * again. Pages of an earlier version don't tell. A correction of what is asked leaves both.
 */
export interface Asking {
  /** The assignment's `timestamp`. */
  askedAt?: number;
  /** The attempt, from 1. */
  try?: number;
}

export const askingOf = ({ timestamp, try: attempt = 1 }: UserAction): Required<Asking> => ({
  askedAt: timestamp,
  try: attempt,
});

/** Whether the assignment is still the one that was meant, as far as that is told. */
export function isStillAsked({ askedAt, try: attempt }: Asking, assignment: UserAction): boolean {
  const now = askingOf(assignment);
  return (!askedAt || askedAt === now.askedAt) && (!attempt || attempt === now.try);
}

/** What a team sends for an assignment. It tells no attempt: who may say which one an answer belongs to, may guess on. */
export interface AnswerData extends Pick<Asking, 'askedAt'> {
  /** The action that is answered. */
  actionId?: string;
  answer?: string;
  targetEventId?: string;
  photoId?: string;
  videoId?: string;
  teamId?: string;
  confirm?: boolean;
  /** When the team gave it, by the server's time as its phone knows it: a line may be slow, or dead for a while. */
  givenAt?: number;
  /** In which the phone asked: a phone keeps its own language when it leads a team of another one. */
  language?: string;
}

/** What a game leader says of an answer. */
export interface Verdict extends AnswerData, Asking {
  approved: boolean;
  propertyAwardProperty?: string;
  propertyAwardValue?: number;
}

export type NoticeType = 'info' | 'success' | 'warning' | 'error';

/** What came of a step. */
export interface Outcome {
  success: boolean;
  type: NoticeType;
  /** 0, or a step result code. */
  code: number;
  /** Markdown with small fragments of HTML that the engine wrote. */
  message: string;
  /** The team is shown the message. */
  display: boolean;
  /** Leave the answer screen all the same. */
  break?: boolean;
  /** An assignment was opened for the team at once. */
  openDirect?: boolean;
}
