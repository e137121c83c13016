import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { stream } from '#platform/server/streams.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { replaceWith } from '#platform/shared/documents.ts';
import { randomId } from '#platform/shared/ids.ts';
import { reaches, refuseUnless, requireGroup, requireTeam, teamOfGroup } from '../access.ts';
import { lockGroup } from '../places/group-lock.ts';
import { Groups } from '../places/groups.ts';
import { createAlert, getLatestAlert } from './alert-operations.ts';
import { type Alert, type AlertContent, Alerts } from './alerts.ts';
import { Teams } from './teams.ts';
import { findEntry, readTriggerKey } from './trigger-key.ts';

const players = ['group', 'gameleader'] as const;

/** Players hear of the teams of their own group, game leaders of the teams in the groups that they lead. */
const alerts = stream('Alerts', async (user, teamId) => {
  const team = await Teams.findOne(teamId);
  return reaches(user, team && (await Groups.findOne(team.groupId)), ...players);
});

/** Sends an alert to a team's phones. One that opens something at once is also kept, for phones that are away. */
export async function alertTeam(content: AlertContent, teamId: string, groupId: string, delay = 0): Promise<void> {
  const alert: Alert = {
    ...content,
    teamId,
    groupId,
    createdAt: new Date(serverNow()),
    delay,
    active: true,
    id: randomId(),
  };
  await Promise.all([alerts.emit(teamId, alert), alert.openDirect && keepLatest(alert)]);
}

/** Keeps an alert in place of the team's earlier one. */
async function keepLatest(alert: Alert): Promise<void> {
  const { teamId: _id } = alert;
  const latest = { ...alert, _id };
  const isReplaced = await Alerts.update(_id, kept => {
    replaceWith(kept, latest);
    return true;
  });
  if (!isReplaced) await Alerts.insert(latest);
}

createAlert.serve(async (call, content, teamId, groupId, delay) => {
  const refusal = [403, 'createAlert - Unauthorized'] as const;
  // Phones show alerts in the name of the game: no team sends them to another.
  await requireGroup(call, groupId, ['gameleader'], ...refusal);
  refuseUnless(!!(await teamOfGroup(groupId, teamId)), ...refusal);
  await lockGroup(groupId);
  await outsidePartitions(() => alertTeam(content, teamId, groupId, delay ?? 0));
  return true;
});

getLatestAlert.serve(async (call, teamId, handledId) => {
  const { eventSteps } = await requireTeam(call, teamId, players, 403, 'getLatestAlert - Unauthorized');
  const alert = await Alerts.findOne(teamId);
  if (!alert || alert.id === handledId) return null;
  const { status, retryTimeoutUntil } = findEntry(eventSteps, readTriggerKey(alert.linkId ?? ''))?.userAction ?? {};
  return status === 'new' || (status === 'retry' && !retryTimeoutUntil) ? alert : null;
});
