import { globals } from '#core/globals.ts';
import type { Call } from '#platform/shared/operation.ts';
import { stage } from '#platform/shared/server-work.ts';
import { hasRole, hasRoleAnywhere } from '#platform/shared/users.ts';
import { actsFor, reaches, refuseUnless, requireGroup } from '../access.ts';
import { inMilliseconds } from './engine/trigger-timers.ts';
import type { Firing, Happening } from './engine/turn.ts';
import { happen, happenIn, readLocked } from './happenings.server.ts';
import type { AnswerData, Verdict } from './progress.ts';
import { asPlay, Teams } from './teams.ts';
import { answerData, handleEventTriggered, handleEventTriggeredBulk, type SentTimeout } from './trigger-entry.ts';
import { readTriggerKey } from './trigger-key.ts';
import { withTeam } from './visits.server.ts';

function lengthOf(sent: SentTimeout): number {
  const { timeout, units } = typeof sent === 'object' && sent ? sent : { timeout: sent, units: undefined };
  return inMilliseconds(timeout ?? 0, units === 'seconds' ? units : 'minutes');
}

/** What a call lets happen: game leaders judge, and start countdowns; players answer, or fire a trigger at once. */
function happeningOf(
  key: string,
  isReview: boolean,
  data: AnswerData | Verdict,
  isLeader: boolean,
  firing: Firing,
): Happening {
  const place = readTriggerKey(key);
  if (isLeader && 'approved' in data) return { ...place, isReview, what: 'leader judges', data };
  const answer = answerData.parse(data);
  return Object.keys(answer).length
    ? { ...place, isReview, what: 'team answers', data: answer }
    : { ...place, what: 'trigger fires', ...firing };
}

handleEventTriggered.serve(async (call, groupId, teamId, sentKey, data, timeout, visible, isReview) => {
  const { eventId: key, visit, isInList } = typeof sentKey === 'string' ? { eventId: sentKey } : sentKey;
  const trace = tracer(call, groupId, teamId, key);
  const user = await call.user();
  const [group, team] = await readLocked(groupId, teamId);
  const mayPlay = group
    ? reaches(user, group, 'group', 'gameleader')
    : hasRole(user, 'group') || hasRoleAnywhere(user, 'gameleader');
  const unauthorized = [403, 'handleEventTriggered - Unauthorized'] as const;
  refuseUnless(mayPlay, ...unauthorized);
  const isKnown = !!team?.teamLanguage && (!group || team.groupId === groupId);
  refuseUnless(isKnown, 404, 'No team found for given teamId');
  refuseUnless(!group || (await actsFor(call, group, team)), ...unauthorized);

  const isLeader = reaches(user, group, 'gameleader');
  const byPlayers: Firing =
    visit && group
      ? { visit: await withTeam(visit, group, team, readTriggerKey(key)) }
      : { byHand: isInList ? 'in the list' : 'elsewhere' };
  const timing = { length: lengthOf(timeout), visible: Boolean(visible) };
  const firing = isLeader ? { timing, helps: true } : byPlayers;
  const happening = happeningOf(key, isReview ?? false, data ?? {}, isLeader, firing);
  // A verdict may come days after the game.
  const played = isLeader && team.awaitsPlayers ? { ...team, isLed: true } : team;
  const happened = group && (await happenIn(group, played, happening, isLeader ? undefined : asPlay));
  trace(happened ? 'Request RETURN FROM SERVER' : 'Execution blocked for a non-existing or archived group');
  if (!happened) return null;
  return { targetTeam: { _id: teamId, name: happened.team.teamName }, groupId, result: happened.outcome ?? {} };
});

/** Writes lines about one call to the log where the settings ask for them, with the time that it has taken. */
function tracer(call: Call, ...ids: string[]): (message: string) => void {
  const start = performance.now();
  const trace = (message: string) => {
    if (!globals.VERBOSE) return;
    call.server?.log([...ids, message].join(' '), { milliseconds: Math.round(performance.now() - start) });
  };
  trace('Request ARRIVED ON SERVER');
  return trace;
}

handleEventTriggeredBulk.serve(async (call, groupId, eventId, timeout, visible) => {
  await requireGroup(call, groupId, ['gameleader'], 403, 'handleEventTriggeredBulk - Unauthorized');
  const teamIds = await stage(async () => {
    const teams = await Teams.find({ groupId }, { sort: { created: -1 }, fields: ['teamName'] });
    return teams.map(({ _id }) => _id);
  });
  // The same countdown for all, and none where the trigger has none: it would swallow the next firing.
  const timing = { length: lengthOf(timeout), visible: Boolean(visible) };
  const forAll = { firing: call.id, countdowns: 0 };
  const happening = { ...readTriggerKey(eventId), what: 'trigger fires', timing, forAll } as const;
  for (const teamId of teamIds) await stage(async () => void (await happen(groupId, teamId, happening)));
});
