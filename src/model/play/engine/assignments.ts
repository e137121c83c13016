import { globals } from '#core/globals.ts';
import { trimMarked } from '#core/inline-marks.ts';
import { inputOf, type Input as Kind } from '../../content/action-kinds.ts';
import type { Action } from '../../content/actions.ts';
import { detailsOf } from '../../content/answer-details.ts';
import { taken } from '../own-fields.ts';
import {
  type AnswerData,
  type AskedByAction,
  type AssignmentStatus,
  assignmentSettings,
  type Outcome,
  type StepEntry,
  type UserAction,
} from '../progress.ts';
import type { Team } from '../teams.ts';
import { writeTriggerKey } from '../trigger-key.ts';
import { withId } from './find-record.ts';
import { optionalAnswers } from './right-answers.ts';
import { inSeconds, outcome, passes, type Step, type Turn, textFor } from './turn.ts';

export function assignmentOf(
  { _id, actionType, property, genericProperties: settings }: Action,
  now: number,
): UserAction {
  const given = assignmentSettings.filter(name => settings[name] !== undefined).map(name => [name, settings[name]]);
  const shown = actionType === 'takeproperty' ? property : settings.visibleProperty;
  return {
    ...Object.fromEntries(given),
    ...(actionType === 'askmcquestion' && !settings.isSurvey && optionalAnswers(settings)),
    // A survey has no code to fill in, though its question may have had one before. Older actions count a blank at the
    // end of their answer, and nobody could fill in its box.
    ...(settings.codeInput &&
      (settings.isSurvey ? { codeInput: false } : { answerDetails: detailsOf(settings.answer) })),
    _id,
    actionType,
    status: 'new',
    timestamp: inSeconds(now),
    try: 1,
    ...(shown && shown !== 'none' && { extraInfo: { property: shown } }),
  };
}

const howFar = {
  ...{ status: true, timestamp: true, try: true, missedBy: true, corrected: true },
  ...{ timeoutStart: true, retryTimeoutUntil: true, lateUntil: true, answeredAt: true, forAll: true },
} satisfies Record<Exclude<keyof UserAction, AskedByAction>, true>;
const ownOfAssignment = Object.keys(howFar);

/** The assignment as its action asks by now: how far the team is with it stays. The very same when nothing is new. */
export function askedAnew(assignment: UserAction, action: Action, now: number): UserAction {
  // A time limit that runs keeps its length, and a message at hand has none.
  const keepsLimit = assignment.timeoutStart !== undefined || assignment.status === 'sticky';
  return taken(
    assignment,
    assignmentOf(action, now),
    keepsLimit ? [...ownOfAssignment, 'timeoutLimit'] : ownOfAssignment,
  );
}

/** Names an assignment by its team and trigger. */
export const assignmentName = (team: Team, entry: StepEntry): string => `${team._id}/${writeTriggerKey(entry)}`;

/** Whether this is a message to read behind which nothing follows. */
export const isLastMessage = ({ actions }: Pick<Turn, 'actions'>, action: Action): boolean =>
  inputOf(action) === 'confirmation' && !withId(actions, action.nextActions.default ?? undefined);

/** Files an assignment for the team, which gets a notice, or whose phones open it at once. */
export function fileAssignment({ turn, team, entry, action, settings }: Step): Outcome {
  const { title, question, message, pages, openDirect = false, silent } = settings;
  const { forAll } = turn;
  const isMessage = inputOf(action) === 'confirmation';
  entry.userAction = { ...assignmentOf(action, turn.now), ...(forAll && isMessage && { forAll }) };
  const name = assignmentName(team, entry);
  if (isLastMessage(turn, action)) turn.lastWords.add(name);
  else turn.lastWords.delete(name);
  const texts = [title, question, message, pages?.[0]?.title, pages?.[0]?.message];
  const heading = texts.map(text => textFor(team, text)).find(Boolean) ?? '';
  return outcome({
    code: globals.INPUT_REQUIRED,
    message: trimMarked(heading, 60),
    display: openDirect || !silent,
    openDirect,
  });
}

const closed: Partial<Record<AssignmentStatus, Partial<Outcome>>> = {
  pending: { code: globals.APPROVAL_REQUIRED },
  expired: { code: globals.QUESTION_EXPIRED },
  declined: { code: globals.WRONG_ANSWER_REJECTED },
  'retry-blocked': { code: globals.WRONG_ANSWER, break: true },
};

/** Whether an answer that comes after the end of the time limit was given before it, by the phone's countdown. */
function isGivenInTime({ timeoutStart, timeoutLimit, lateUntil = 0 }: UserAction, givenAt: number, now: number) {
  const passed = inSeconds(givenAt) - (timeoutStart ?? Number.NaN);
  return now < lateUntil && passed >= 0 && passed <= Number(timeoutLimit);
}

/** Why an assignment takes no answer now. */
export function refusalOf(assignment: UserAction, now: number, { givenAt = 0 }: AnswerData = {}): Outcome | undefined {
  const { status, retryTimeoutUntil = 0 } = assignment;
  if (status === 'expired' && isGivenInTime(assignment, givenAt, now)) return undefined;
  if (status === 'retry' && retryTimeoutUntil > inSeconds(now))
    return outcome({ code: globals.WAIT_FOR_RETRY_TIMEOUT });
  return closed[status] && outcome(closed[status]);
}

type Fits = (data: AnswerData, asked: { action: Action; turn: Turn; team: Team }) => boolean;

const sentFile = (id: string | undefined, { upload, group }: Turn) =>
  id !== undefined && upload?._id === id && upload.groupId === group._id;

/** What an answer may name, by its kind: an option of the action, a file and another team of the group. */
const fits: Record<Kind, Fits> = {
  letter: ({ answer = '' }) => /^[A-D]$/.test(answer),
  text: ({ answer, targetEventId }) => Boolean(answer?.trim()) && !targetEventId,
  option: ({ targetEventId }, { action }) =>
    Boolean(targetEventId && action.genericProperties.options?.some(option => option.targetEventId === targetEventId)),
  photo: ({ photoId }, { turn }) => sentFile(photoId, turn),
  // Phones that can't record a video answer with a photo.
  video: ({ videoId, photoId }, { turn }) => sentFile(videoId ?? photoId, turn),
  team: ({ teamId = '', confirm }, { turn, team }) => {
    if (!teamId && confirm) return turn.isAlone === true;
    const chosen = turn.teams[teamId];
    return chosen !== undefined && teamId !== team._id && chosen.groupId === team.groupId && !chosen.archived;
  },
  confirmation: ({ confirm }) => confirm === true,
};

/** Whether the data answers this action. It may name the action that it is meant for. */
export function isAnswerTo(data: AnswerData, action: Action, turn: Turn, team: Team): boolean {
  const asked = inputOf(action);
  return (
    (!data.actionId || data.actionId === action._id) && asked !== undefined && fits[asked](data, { action, turn, team })
  );
}

/** Notes that the team has read a message. A sticky one stays at hand, in place of the trigger's older one. */
export function confirmMessage({ team, entry, settings }: Step): Outcome {
  if (settings.sticky && entry.userAction) {
    const { timeoutLimit: _limit, timeoutStart: _start, ...assignment } = entry.userAction;
    const { timer: _timer, data: _data, ...place } = entry;
    const others = (team.stickySteps ?? []).filter(other => writeTriggerKey(other) !== writeTriggerKey(entry));
    team.stickySteps = [...others, { ...place, userAction: { ...assignment, status: 'sticky' } }];
  }
  return passes();
}
