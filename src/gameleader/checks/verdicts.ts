import { observable, runInAction } from 'mobx';
import { i18n } from '#core/i18n/i18n.ts';
import type { Verdict as Judgement } from '#model/play/steps.ts';
import { Teams } from '#model/play/teams.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { reasonOf } from '#platform/shared/failures.ts';
import { giveBack, sendMessage } from '#ui/chat/waiting-messages.ts';
import { goTo } from '#ui/navigation.ts';
import { showNotice } from '#ui/notices.ts';
import { keyOf, type OpenCheck } from './open-validations.ts';

/** A verdict as far as it has been made. */
interface Verdict {
  /** The award on the slider. */
  award: number;
  /** Goes to the team once the verdict counts. */
  message: string;
}

/** One answer: the next one to the same question is another. */
export const identityOf = ({ teamId, eventId, placementId, userAction }: OpenCheck): string =>
  [teamId, eventId, placementId, userAction._id, userAction.timestamp, userAction.try].join();

/** It stays while the game leader looks at the photo, and when sending it has failed. */
export const draftVerdict = (check: OpenCheck) =>
  stateKey<Verdict>(`verdict ${identityOf(check)}`, {
    keep: 'login',
    initial: { award: Number(check.userAction.propertyAwardRange?.min) || 0, message: '' },
  });

const underWay = observable.set<string>();

/** The verdict is on its way. Observed. */
export const isJudging = (check: OpenCheck): boolean => underWay.has(identityOf(check));

/** What the engine is told: the answer that was judged, with the verdict on it. */
export function approvalData(
  { data, userAction }: Pick<OpenCheck, 'data' | 'userAction'>,
  approved: boolean,
  award: number,
) {
  const { manualCheckMode, propertyAwardProperty } = userAction;
  return {
    ...data,
    approved,
    // An older or imported question may name none.
    ...(manualCheckMode === 'propertyAward' &&
      propertyAwardProperty && { propertyAwardProperty, propertyAwardValue: award }),
  } satisfies Judgement;
}

/** Sends the verdict, and after it the message. The game leader is back at the list at once. */
export async function judge(check: OpenCheck, approved: boolean): Promise<void> {
  const { teamId, teamName, review } = check;
  const groupId = Teams.live.findOne(teamId)?.groupId;
  if (isJudging(check) || !groupId) return;
  runInAction(() => underWay.add(identityOf(check)));
  const writer = pageClient().userId;
  const draft = draftVerdict(check);
  const { message, award } = clientState.get(draft);
  const data = approvalData(check, approved, award);
  const sent = handleEventTriggered(groupId, teamId, keyOf(check), data, null, null, review);
  goTo('gameleaderChecks', { _id: groupId });
  const tellMissed = (reason: string) => {
    const message = i18n.markup('gameleader_checks_verdict_error', { team: teamName, reason });
    showNotice({ kind: 'error', message, options: {} });
  };
  try {
    const answer = await sent;
    clientState.set(draft, undefined);
    if (!answer) tellMissed(i18n.__('gameleader_group_over'));
    else if (!Object.keys(answer.result).length) {
      // Somebody else was first, and the message would speak of another verdict: it waits in the conversation.
      tellMissed(i18n.__('gameleader_checks_judged_already'));
      if (message) giveBack(teamId, message, writer);
    } else if (message) sendMessage({ from: 'host', to: { teamId, groupId }, type: 'HostToTeam', message });
  } catch (error) {
    tellMissed(reasonOf(error));
  } finally {
    runInAction(() => underWay.delete(identityOf(check)));
  }
}
