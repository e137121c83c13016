import { i18n } from '#core/i18n/i18n.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import type { Team } from '#model/play/teams.ts';
import { handleEventTriggered, handleEventTriggeredBulk } from '#model/play/trigger-entry.ts';
import { showNotice } from '#ui/notices.ts';
import { timeoutOf } from './trigger-rules.ts';

const outcomes = {
  timer: ['gameleader_events_timer_confirmation', 'gameleader_events_timer_error'],
  trigger: ['gameleader_events_trigger_confirmation', 'gameleader_events_trigger_error'],
} as const;

/**
 * Tells the outcome of a call that fires something for a team; the call may know the team's newest name. It answers
 * nothing when the game is over.
 */
export async function tellFired(
  call: Promise<{ targetTeam?: { name: string } } | null | undefined>,
  teamName: string,
  kind: keyof typeof outcomes = 'trigger',
): Promise<void> {
  const [confirmation, error] = outcomes[kind];
  const tell = (isDone: boolean, name: string) => {
    const message = i18n.markup(isDone ? confirmation : error, { target_team: name });
    showNotice({ kind: isDone ? 'success' : 'error', message, options: {} });
  };
  await call.then(
    answer => tell(!!answer, answer?.targetTeam?.name ?? teamName),
    () => tell(false, teamName),
  );
}

/** Fires a trigger, or starts its timer, for one team or for all of the group. */
export function fire(trigger: TriggerCopy, groupId: string, team: Team | 'all'): Promise<void> {
  const timeout = timeoutOf(trigger);
  const kind = timeout ? 'timer' : 'trigger';
  const { eventVisible } = trigger.genericProperties;
  if (team === 'all') {
    const call = timeout
      ? handleEventTriggeredBulk(groupId, trigger._id, timeout, eventVisible)
      : handleEventTriggeredBulk(groupId, trigger._id);
    return tellFired(
      call.then(() => ({})),
      i18n.__('gameleader_messages_recipient_all_teams'),
      kind,
    );
  }
  const call = timeout
    ? handleEventTriggered(team.groupId, team._id, trigger._id, null, timeout, eventVisible)
    : handleEventTriggered(team.groupId, team._id, trigger._id);
  return tellFired(call, team.teamName, kind);
}
