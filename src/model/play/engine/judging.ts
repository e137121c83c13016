import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Action, ActionKind, ActionSettings } from '../../content/actions.ts';
import { nearestAward } from '../../content/awards.ts';
import { followedByTrigger } from '../../content/failure-trigger.ts';
import type { AnswerData, Outcome, UserAction, Verdict } from '../progress.ts';
import { askedAnew } from './assignments.ts';
import { failureFor, fireForError } from './failures.ts';
import { awardProperty } from './properties.ts';
import { answerName, isRightLetter, isRightText } from './right-answers.ts';
import { inSeconds, outcome, passes, type Step, tell } from './turn.ts';

/** Keeps an answer, in one record for each attempt: a verdict that comes later goes into the same one. */
function keepAnswer({ turn, team, action }: Step, data: AnswerData, correct?: boolean, isVerdict = false): void {
  const answer = data.answer ?? data.photoId ?? data.videoId ?? '';
  const record = { groupId: turn.group._id, teamId: team._id, actionId: action._id, answer };
  turn.effects.push({
    do: isVerdict ? 'judge answer' : 'keep answer',
    answer: correct === undefined ? record : { ...record, correct },
  });
}

type Test = (answer: string, settings: ActionSettings, language: string) => boolean;

/** How answers are tested, by the kind of action. Photos and videos are right by themselves. */
const tests: Partial<Record<ActionKind, Test>> = { askmcquestion: isRightLetter, askopenquestion: isRightText };

const testOf = ({ actionType, genericProperties: { isSurvey } }: Action) => (isSurvey ? undefined : tests[actionType]);

export const isRightAnswer = (action: Action, { answer = '', language = '' }: AnswerData): boolean =>
  testOf(action)?.(answer, action.genericProperties, language) ?? true;

export function judgeAnswer(step: Step, data: AnswerData): Outcome {
  const { team, entry, action, settings, quizMode } = step;
  const { answer = '', language = team.teamLanguage, givenAt = Number.POSITIVE_INFINITY } = data;
  const test = testOf(action);
  const isRight = isRightAnswer(action, { answer, language });
  const isChecked = settings.manualCheck && globals.ACTION_TYPES_MANUAL_CHECK.includes(action.actionType);
  if (isChecked && !(settings.manualCheckMode === 'autoReview' && isRight)) return handToLeader(step, data);
  const { userAction } = entry;
  if (!isRight && userAction?.corrected && givenAt < userAction.corrected) {
    // The team has read what was corrected since: that costs no try, but only once, as the phone alone tells the time.
    delete userAction.corrected;
    return outcome({ code: globals.ALREADY_IN_INBOX, openDirect: true });
  }

  keepAnswer(step, data, settings.isSurvey ? undefined : isRight);
  if (isRight) {
    const praise = i18n.__('answer_correct', {}, team.teamLanguage);
    return test ? passes(praise, { type: 'success', display: true }) : passes();
  }
  const message = i18n.markup('answer_incorrect', { answer }, team.teamLanguage);
  if (!quizMode) return missed(step, data, message, false);
  fireForError(step);
  return failureFor(team, settings, message, { success: true, code: globals.WRONG_ANSWER });
}

const waiting = { askphoto: 'photo_pending_check', askvideo: 'video_pending_check' } as const;
const rejected = { askphoto: 'photo_rejected', askvideo: 'video_rejected' } as const;
const isMedia = (kind: ActionKind): kind is keyof typeof waiting => kind in waiting;

/** Hands an answer to the game leader: in a quiz apart from the chain, which goes on. */
function handToLeader(step: Step, data: AnswerData): Outcome {
  const { turn, team, entry, action, quizMode } = step;
  const { actionType } = action;
  keepAnswer(step, data);
  const key = isMedia(actionType) ? waiting[actionType] : 'answer_pending_check';
  const told = { code: globals.APPROVAL_REQUIRED, message: i18n.__(key, {}, team.teamLanguage), display: true };
  const { userAction } = entry;
  const handedOver = { status: 'pending', answeredAt: inSeconds(turn.now) } as const;
  if (userAction && !quizMode) Object.assign(userAction, handedOver);
  if (!userAction || !quizMode) return outcome(told);

  const { timer: _timer, ...place } = entry;
  const { timeoutStart: _start, ...assignment } = userAction;
  const eventId = `${entry.eventId}_${turn.randomText(8)}`;
  const review = { ...place, eventId, data, userAction: { ...assignment, ...handedOver }, isReview: true };
  team.reviewSteps = [...(team.reviewSteps ?? []), review];
  return outcome({ success: true, ...told });
}

export function judgeByVerdict(step: Step, { approved, ...data }: Verdict): Outcome {
  const { turn, team, action, settings } = step;
  const { actionType } = action;
  keepAnswer(step, data, approved, true);
  if (!approved) {
    const key = isMedia(actionType) ? rejected[actionType] : 'answer_rejected';
    return missed(step, data, i18n.__(key, {}, team.teamLanguage), true);
  }
  const { manualCheckMode, propertyAwardProperty: property, propertyAwardRange } = settings;
  if (manualCheckMode === 'propertyAward' && data.propertyAwardProperty === property) {
    const points = nearestAward(propertyAwardRange, data.propertyAwardValue);
    tell(turn, team, awardProperty(turn, team, property, points));
  }
  return passes(i18n.__('answer_approved', {}, team.teamLanguage), { type: 'success', display: true });
}

export const hasFurtherTry = ({ retryAllowed, retryLimit }: ActionSettings, tries: number): boolean =>
  !!retryAllowed && tries <= (Number(retryLimit) || Number.POSITIVE_INFINITY);

/** Wrong answers that an assignment remembers: more than come twice from the phones of one team. */
const mostRemembered = 20;

/** Whether this answer was wrong before at this asking. */
function isWrongAgain(assignment: UserAction, { answer }: AnswerData): boolean {
  if (answer === undefined) return false;
  const name = answerName(answer);
  const others = assignment.missedBy ?? [];
  if (others.includes(name)) return true;
  assignment.missedBy = [...others, name].slice(-mostRemembered);
  return false;
}

/** Gives the team another try, or tells it that there is none. The same wrong answer costs one only once. */
function missed(step: Step, data: AnswerData, message: string, isRejected: boolean): Outcome {
  const { turn, team, entry, settings } = step;
  const { userAction } = entry;
  if (!userAction) throw new Error('An answer was judged that nobody asked for.');
  const tries = userAction.try ?? 1;
  const code = isRejected ? globals.WRONG_ANSWER_REJECTED : globals.WRONG_ANSWER;
  const wait = Number(settings.retryTimeout) || 0;
  const isKnown = isWrongAgain(userAction, data);
  // Whoever may try again has to know, also where only a trigger follows the end.
  const whileOpen = settings.errorMessageSetting === 'blank' ? {} : settings;
  if (isKnown && !isRejected) return failureFor(team, whileOpen, message, { code });
  delete userAction.retryTimeoutUntil;

  if (!isKnown && (!hasFurtherTry(settings, tries) || entry.isReview)) {
    userAction.status = isRejected ? 'declined' : 'retry-blocked';
    delete userAction.timeoutStart;
    fireForError(step);
    return failureFor(team, settings, message, { code, break: true });
  }
  userAction.status = 'retry';
  if (!isKnown) userAction.try = tries + 1;
  if (wait) userAction.retryTimeoutUntil = inSeconds(turn.now) + wait;
  // Only a direct retry goes on within the same time limit.
  if (wait || isRejected) delete userAction.timeoutStart;
  // While its answer waited for the verdict, the question stood as the team had read it.
  if (isRejected) entry.userAction = askedAnew(userAction, step.action, turn.now);
  if (!isKnown && followedByTrigger(settings) === 'each failure') fireForError(step);
  const isWrongAndWaits = wait > 0 && !isRejected;
  return failureFor(team, whileOpen, message, { code: isWrongAndWaits ? globals.WRONG_ANSWER_RETRY_TIMEOUT : code });
}

export function followOption(step: Step, data: AnswerData): Outcome {
  keepAnswer(step, data);
  step.turn.fire(step.team, { eventId: data.targetEventId ?? '' });
  return passes(data.answer);
}
