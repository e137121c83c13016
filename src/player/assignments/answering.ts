import { globals } from '#core/globals.ts';
import { asTyped } from '#core/typed-text.ts';
import type { AnswerData, Outcome } from '#model/play/progress.ts';
import { type Team, Teams } from '#model/play/teams.ts';
import type { handleEventTriggered as HandleEventTriggered } from '#model/play/trigger-entry.ts';
import { writeTriggerKey } from '#model/play/trigger-key.ts';
import { clientState } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { randomId } from '#platform/shared/ids.ts';
import { languageOfAssignment } from '#ui/assignment-language.ts';
import { whyTooLate } from '#ui/late-answer.ts';
import { currentPage, goTo } from '#ui/navigation.ts';
import type { Play } from '../play/play.ts';
import { tell, tellText } from '../uploads/notices.ts';
import { coverText } from './assignment-status.ts';
import { draftAnswer, sentAnswer } from './kept-work.ts';
import { type Assignment, assignmentsOf, findStep, nameOf } from './open-assignments.ts';

/** Whether the assignment stays open: the team may try again at once, or the next one has opened by itself. */
export const staysOpen = ({ code, break: isOver, openDirect }: Partial<Outcome>): boolean =>
  Boolean(openDirect || (code === globals.WRONG_ANSWER && !isOver));

const wrongTimes: readonly number[] = [
  globals.APPROVAL_REQUIRED,
  globals.WAIT_FOR_RETRY_TIMEOUT,
  globals.QUESTION_EXPIRED,
];

const triesOver: readonly number[] = [globals.WRONG_ANSWER, globals.WRONG_ANSWER_REJECTED];

function tellStatus(teamId: string, triggerKey: string): void {
  const team = Teams.live.findOne(teamId);
  const { userAction } = (team && findStep(team, triggerKey, false)) ?? {};
  if (userAction?.status === 'retry-blocked') return tell('player_assignments_tried_caption', 'info');
  const reason = userAction && coverText(userAction, serverNow());
  if (reason) tellText(asTyped(reason), 'info');
}

/** Tells why an answer doesn't count now. The engine tells the team everything else. */
function tellWrongTime(teamId: string, triggerKey: string, { code = 0, display }: Partial<Outcome>): void {
  if (!display && wrongTimes.includes(code)) tellStatus(teamId, triggerKey);
}

/** Tells players who fire a trigger why its question doesn't open. */
export function tellWhyClosed(teamId: string, triggerKey: string, { code = 0, display }: Partial<Outcome>): void {
  if (!display && [...wrongTimes, ...triesOver].includes(code)) tellStatus(teamId, triggerKey);
}

const toMap = ({ groupId }: Team) => goTo('play.home_new', { _id: groupId });

/** Answers an assignment for the team, and leads back to the map when there is nothing more to do here. */
export function submitEvent({ team, userDevice }: Play, assignment: Assignment, data: AnswerData): void {
  const { _id: actionId, status, timestamp: askedAt } = assignment.userAction;
  if (status === 'sticky') return toMap(team);
  if (!userDevice.main) return;
  // Another phone of the team may be faster: this answer is for this question alone.
  const language = languageOfAssignment(assignment.userAction) || undefined;
  const sent = { callId: randomId(), data: { ...data, actionId, language, askedAt, givenAt: serverNow() } };
  clientState.set(sentAnswer(nameOf(team._id, assignment)), sent);
  void deliverAnswer(team, assignment);
}

/** The ids of the calls that this page makes. Calls that an earlier page has begun have to be made again. */
const underWay = new Set<string>();

/** Sends the answer that waits for its reply, unless this page does so already. */
async function deliverAnswer(team: Team, assignment: Assignment): Promise<void> {
  const name = nameOf(team._id, assignment);
  const { callId, data } = clientState.get(sentAnswer(name)) ?? {};
  if (!callId || underWay.has(callId)) return;
  underWay.add(callId);
  const key = writeTriggerKey(assignment);
  try {
    const handleEventTriggered = remote<typeof HandleEventTriggered>('handleEventTriggered', { callId });
    const { groupId, _id } = team;
    const reply = await handleEventTriggered(groupId, _id, key, data, undefined, undefined, assignment.isReview);
    if (!reply) return;
    const isLate = reply.result.code === globals.QUESTION_EXPIRED && !data?.confirm;
    if (isLate) tell(whyTooLate(_id, { eventId: key, isReview: assignment.isReview }), 'info');
    else tellWrongTime(_id, key, reply.result);
    if (reply.result.code !== globals.WAIT_FOR_RETRY_TIMEOUT) clientState.set(draftAnswer(name), undefined);
    // Players who have opened another page meanwhile stay there.
    if (currentPage().params._eventId === key && !staysOpen(reply.result)) toMap(team);
  } catch (error) {
    console.warn(error);
  } finally {
    underWay.delete(callId);
    clientState.set(sentAnswer(name), undefined);
  }
}

/** Sends the answers that an earlier page has left, wherever its players are now, and also after their time limit. */
export const deliverWaitingAnswers = (team: Team): void =>
  assignmentsOf(team).forEach(assignment => void deliverAnswer(team, assignment));
