import { z } from 'zod';
import { anyNumber, id, openRecord, orNothing, text } from '#platform/shared/arguments.ts';
import { answers, type Call, operation, serverOperation } from '#platform/shared/operation.ts';
import { hasRole, hasRoleAnywhere } from '#platform/shared/users.ts';
import { reaches, refuseUnless } from '../access.ts';
import { Groups } from '../places/groups.ts';
import { type Alert, Alerts } from './alerts.ts';

const content = openRecord({
  code: anyNumber.optional(),
  message: text().optional(),
  type: z.enum(['info', 'success', 'warning', 'error']).optional(),
  display: z.boolean().optional(),
  success: z.boolean().optional(),
  link: z.enum(['open-inbox', 'open-compass', 'open-messages']).optional(),
  linkId: text(0, 200).optional(),
  openDirect: z.boolean().optional(),
});

export const createAlert = serverOperation('createAlert', [content, id, id, orNothing(anyNumber)], answers<boolean>());

/** What a phone that was away missed: the last alert that opened something, while its assignment still waits. */
export const getLatestAlert = serverOperation('getLatestAlert', [id, orNothing(text())], answers<Alert | null>());

async function deactivate(call: Call, ids: readonly string[]): Promise<number> {
  const user = await call.user();
  const isPlaying = hasRole(user, 'group') || hasRoleAnywhere(user, 'gameleader');
  refuseUnless(isPlaying, 403, 'handleEventTriggered - Unauthorized');
  const groupIds = (await Alerts.find({ _id: { in: ids } })).map(({ groupId }) => groupId);
  const groups = await Groups.find({ _id: { in: groupIds } });
  const own = groups.filter(group => reaches(user, group, 'group', 'gameleader')).map(({ _id }) => _id);
  return Alerts.updateMany({ _id: { in: ids }, groupId: { in: own } }, alert => {
    alert.active = false;
  });
}

export const deactivateAlert = operation('deactivateAlert', [id], (call, alertId) => deactivate(call, [alertId]));
export const deactivateAlerts = operation('deactivateAlerts', [z.array(id)], deactivate);
