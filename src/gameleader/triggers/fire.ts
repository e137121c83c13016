import { when } from 'mobx';
import { i18n } from '#core/i18n/i18n.ts';
import { inlineMarkup } from '#core/inline-marks.ts';
import type {
  handleEventTriggeredBulk as FireForAll,
  handleEventTriggered as FireForTeam,
  SentTimeout,
} from '#model/play/trigger-entry.ts';
import { KeptCalls } from '#platform/client/kept-calls.ts';
import { pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { isOverdue } from '#platform/client/requests.ts';
import { randomId } from '#platform/shared/ids.ts';
import { ask } from '#ui/kit/dialogs.tsx';
import { showNotice } from '#ui/notices.ts';

/** A trigger that a game leader fires, for one team or for all of the group. */
interface Fired {
  groupId: string;
  triggerId: string;
  triggerName: string;
  team?: { id: string; name: string };
  /** The countdown with which it starts, and whether players see that. */
  timeout?: SentTimeout;
  visible?: boolean;
}

interface SentFiring extends Fired {
  id: string;
  /** When it was fired, by the device's clock. */
  since: number;
}

/** Milliseconds after which nobody expects any more that it still happens by itself. */
const patience = 2 * 60_000;

/** For as long the server remembers which calls it has had. */
const day = 24 * 60 * 60_000;

const firings = new KeptCalls<SentFiring>('firings', deliver);

/**
 * Whether the trigger is on its way to the team, alone or with all others; without a team, to any of the group. Groups of
 * one Location have the same triggers. Observed.
 */
export const isFiring = (groupId: string, triggerId: string, teamId?: string): boolean =>
  firings.waiting.some(
    fired =>
      fired.groupId === groupId &&
      fired.triggerId === triggerId &&
      (!teamId || !fired.team || fired.team.id === teamId),
  );

/** Fires a trigger, or starts its timer. Without a connection it waits. */
export const fire = (fired: Fired): void => firings.send({ ...fired, id: randomId(), since: Date.now() });

async function deliver(firing: SentFiring): Promise<void> {
  const leader = pageClient().userId;
  let until = firing.since + patience;
  for (;;) {
    if (Date.now() > until) {
      if (!(await isStillWanted(firing, leader))) return;
      until = Date.now() + patience;
    }
    try {
      return tellFired(firing, await send(firing, until));
    } catch (error) {
      if (isOverdue(error)) continue;
      // After a login that ended it waits for the next one.
      if (leader && !pageClient().userId) return;
      console.warn(error);
      return tellFired(firing, null);
    }
  }
}

/** Gives the names of those for whom it has happened; nothing when the game is over. */
async function send({ id, groupId, triggerId, team, timeout, visible }: SentFiring, until: number) {
  const callId = { id, until };
  if (team) {
    const fireForTeam = remote<typeof FireForTeam>('handleEventTriggered', { callId });
    const answer = await fireForTeam(groupId, team.id, triggerId, null, timeout, visible);
    // The server knows the team's newest name.
    return answer && (answer.targetTeam?.name ?? team.name);
  }
  await remote<typeof FireForAll>('handleEventTriggeredBulk', { callId })(groupId, triggerId, timeout, visible);
  return i18n.__('gameleader_messages_recipient_all_teams');
}

/** Asks, once there is a connection again, whether it shall happen so late. */
async function isStillWanted({ since, triggerName, team }: SentFiring, leader: string | null): Promise<boolean> {
  await when(() => pageClient().connection.status === 'connected');
  if (Date.now() - since > day || pageClient().userId !== leader) return false;
  const names = {
    trigger: triggerName,
    team: team?.name ?? i18n.__('gameleader_messages_recipient_all_teams'),
    time: new Date(since).toTimeString().slice(0, 5),
  };
  return ask({
    kind: 'warning',
    title: i18n.__('gameleader_events_late_title'),
    text: inlineMarkup(i18n.markup('gameleader_events_late_description', names)),
    cancel: i18n.__('gameleader_no'),
    confirm: i18n.__('gameleader_yes'),
  });
}

const outcomes = {
  timer: ['gameleader_events_timer_confirmation', 'gameleader_events_timer_error'],
  trigger: ['gameleader_events_trigger_confirmation', 'gameleader_events_trigger_error'],
} as const;

function tellFired({ team, timeout }: SentFiring, reached: string | null): void {
  const [confirmation, error] = outcomes[timeout ? 'timer' : 'trigger'];
  const name = reached ?? team?.name ?? i18n.__('gameleader_messages_recipient_all_teams');
  const message = i18n.markup(reached === null ? error : confirmation, { target_team: name });
  showNotice({ kind: reached === null ? 'error' : 'success', message, options: {} });
}

/** Fires what an earlier page has left, or asks whether it still shall happen. */
export const sendWaitingFirings = (): void => firings.resume();
