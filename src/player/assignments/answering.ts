import { globals } from '#core/globals.ts';
import { currentPage, goTo } from '#core/navigation.ts';
import type { AnswerData, Outcome } from '#model/play/steps.ts';
import type { handleEventTriggered as HandleEventTriggered } from '#model/play/trigger-entry.ts';
import { writeTriggerKey } from '#model/play/trigger-key.ts';
import { clientState } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import type { Play } from '../play/play.ts';
import { draftAnswer, isSending } from './kept-work.ts';
import { type Assignment, nameOf } from './open-assignments.ts';

const handleEventTriggered = remote<typeof HandleEventTriggered>('handleEventTriggered');

/** The team goes on here: it may try again at once, or the next assignment has opened by itself. */
export const staysOpen = ({ code, break: isOver, openDirect }: Partial<Outcome>): boolean =>
  Boolean(openDirect || (code === globals.WRONG_ANSWER && !isOver));

/** Sends an answer for the team and leads back to the map when there is nothing more to do here. */
export async function submitEvent(
  { team, userDevice }: Pick<Play, 'team' | 'userDevice'>,
  assignment: Assignment,
  data: AnswerData,
): Promise<void> {
  const { userAction, isReview } = assignment;
  const toMap = () => goTo('play.home_new', { _id: team.groupId });
  if (userAction.status === 'sticky') return toMap();
  if (!userDevice.main) return;

  const name = nameOf(team._id, assignment);
  const key = writeTriggerKey(assignment);
  // Another phone of the team may be faster: this answer is for this question alone.
  const answer = { ...data, actionId: userAction._id };
  clientState.set(isSending(name), true);
  try {
    const reply = await handleEventTriggered(team.groupId, team._id, key, answer, undefined, undefined, isReview);
    if (!reply) return;
    if (reply.result.code !== globals.WAIT_FOR_RETRY_TIMEOUT) clientState.set(draftAnswer(name), undefined);
    // Whoever has moved on meanwhile stays there.
    if (currentPage().params._eventId === key && !staysOpen(reply.result)) toMap();
  } catch (error) {
    console.warn(error);
  } finally {
    clientState.set(isSending(name), undefined);
  }
}
