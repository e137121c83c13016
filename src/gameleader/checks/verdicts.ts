import { reaction } from 'mobx';
import { i18n } from '#core/i18n/i18n.ts';
import { whyFailed } from '#core/i18n/refusals.ts';
import type { ActionSettings } from '#model/content/actions.ts';
import { Groups } from '#model/places/groups.ts';
import { askingOf, type Verdict as Judgement } from '#model/play/progress.ts';
import { Teams } from '#model/play/teams.ts';
import type { handleEventTriggered as HandleEventTriggered } from '#model/play/trigger-entry.ts';
import { KeptCalls } from '#platform/client/kept-calls.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import type { Stop } from '#platform/client/phone/types.ts';
import { remote } from '#platform/client/remote.ts';
import { stateKey } from '#platform/client/state.ts';
import { randomId } from '#platform/shared/ids.ts';
import { giveBack, sendMessage } from '#ui/chat/waiting-messages.ts';
import { goTo } from '#ui/navigation.ts';
import { showNotice } from '#ui/notices.ts';
import { rulesOf } from './check-rules.ts';
import { keyOf, type OpenCheck } from './open-validations.ts';

/** A verdict as far as it has been made. */
interface Verdict {
  /** The award on the slider. */
  award: number;
  /** Goes to the team once the verdict counts. */
  message: string;
}

/** Names one answer: the next one to the same question is another. */
export const identityOf = ({ teamId, eventId, placementId, userAction }: OpenCheck): string =>
  [teamId, eventId, placementId, userAction._id, userAction.timestamp, userAction.try].join();

/** The unfinished verdict on an answer. It stays while the game leader looks at the photo, and after a failure. */
export const draftVerdict = (check: OpenCheck) =>
  draftOf(identityOf(check), Number(check.userAction.propertyAwardRange?.min) || 0);

const draftOf = (identity: string, award = 0) =>
  stateKey<Verdict>(`verdict ${identity}`, { keep: 'login', initial: { award, message: '' } });

/** A verdict on its way, with the message after it. */
interface SentVerdict {
  id: string;
  /** The answer that it judges. */
  identity: string;
  groupId: string;
  teamId: string;
  teamName: string;
  key: string;
  data: Judgement;
  review?: true;
  message: string;
}

const sentVerdicts = new KeptCalls<SentVerdict>('sentVerdicts', deliver);

/** The verdict is on its way. Observed. */
export const isJudging = (check: OpenCheck): boolean =>
  sentVerdicts.waiting.some(({ identity }) => identity === identityOf(check));

/** The data of a verdict for the engine, with the answer that was judged. */
export function approvalData(
  { data, userAction }: Pick<OpenCheck, 'data' | 'userAction'>,
  { manualCheckMode, propertyAwardProperty }: ActionSettings,
  approved: boolean,
  award: number,
) {
  return {
    ...data,
    // The team may have sent the same answer again by the time at which this arrives.
    ...askingOf(userAction),
    approved,
    // An older or imported question may name no property.
    ...(manualCheckMode === 'propertyAward' &&
      propertyAwardProperty && { propertyAwardProperty, propertyAwardValue: award }),
  } satisfies Judgement;
}

/** Sends the verdict, and after it the message. The game leader is back at the list at once. */
export function judge(check: OpenCheck, approved: boolean): void {
  const { teamId, teamName, review } = check;
  const groupId = Teams.live.findOne(teamId)?.groupId;
  if (isJudging(check) || !groupId) return;
  const { message, award } = clientState.get(draftVerdict(check));
  sentVerdicts.send({
    id: randomId(),
    identity: identityOf(check),
    groupId,
    teamId,
    teamName,
    key: keyOf(check),
    data: approvalData(check, rulesOf(check, Groups.live.findOne(groupId)?.game.actions), approved, award),
    review,
    message,
  });
  goTo('gameleaderChecks', { _id: groupId });
}

function tellMissed(team: string, reason: string): void {
  const message = i18n.markup('gameleader_checks_verdict_error', { team, reason });
  showNotice({ kind: 'error', message, options: {} });
}

/** Tells that a colleague was first. A message would speak of another verdict: it waits in the conversation. */
function yieldToColleague(
  { teamId, teamName }: Pick<OpenCheck, 'teamId' | 'teamName'>,
  message: string,
  writer: string | null,
): void {
  tellMissed(teamName, i18n.__('gameleader_checks_judged_already'));
  if (message) giveBack(teamId, message, writer);
}

/** Keeps what is being written about an answer when a colleague judges that: its card goes, and the field with it. */
export const keepUnsentWords = (openChecks: () => readonly OpenCheck[]): Stop =>
  reaction(openChecks, (open, before) => {
    const stillOpen = new Set(open.map(identityOf));
    for (const check of before) {
      // At the end of the game the teams themselves go.
      const isJudged = !stillOpen.has(identityOf(check)) && !!Teams.live.findOne(check.teamId)?.eventSteps;
      if (!isJudged || isJudging(check)) continue;
      const draft = draftVerdict(check);
      const { message } = clientState.get(draft);
      if (!message) continue;
      clientState.set(draft, undefined);
      yieldToColleague(check, message, pageClient().userId);
    }
  });

async function deliver(verdict: SentVerdict): Promise<void> {
  const { id, identity, groupId, teamId, teamName, key, data, review, message } = verdict;
  const writer = pageClient().userId;
  try {
    const send = remote<typeof HandleEventTriggered>('handleEventTriggered', { callId: id });
    const answer = await send(groupId, teamId, key, data, null, null, review);
    clientState.set(draftOf(identity), undefined);
    if (!answer) tellMissed(teamName, i18n.__('gameleader_group_over'));
    else if (!Object.keys(answer.result).length) yieldToColleague(verdict, message, writer);
    else if (message) {
      // The message has an id that belongs to the verdict: should the page end right here, the next one sends the same.
      sendMessage({ from: 'host', to: { teamId, groupId }, type: 'HostToTeam', message }, `${id} message`);
    }
  } catch (error) {
    tellMissed(teamName, whyFailed(error));
  }
}

/** Sends the verdicts that an earlier page has left. */
export const sendWaitingVerdicts = (): void => sentVerdicts.resume();
