import { z } from 'zod';
import { told } from '#core/i18n/refusals.ts';
import { flag, id, orNothing } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import { serverWork } from '#platform/shared/server-work.ts';
import { hasRole } from '#platform/shared/users.ts';
import { refuseUnless, requireGroup, requireRole } from '../access.ts';
import { tagsOf, tagToStore } from '../office/billing-tags.ts';
import { refuseForeignIcon } from '../office/icon-operations.ts';
import { Icons } from '../office/icons.ts';
import { customerOf } from '../partitions.ts';
import { firstOpenDay, readGameDay, today } from './game-day.ts';
import { lockGroup } from './group-lock.ts';
import { changedGroup, groupRequest, plainSettings, requestOver, validityOf } from './group-request.ts';
import { type Group, Groups } from './groups.ts';

/** Makes a group of a Location, with its login and codes, and gives its id. */
export const addGroup = serverOperation('addGroup', [groupRequest], answers<string>());

/** Makes groups that differ in their numbers alone, and gives their ids. Forms send the numbers as texts. */
export const addGroupsBatch = serverOperation(
  'addGroupsBatch',
  [groupRequest, z.coerce.number(), orNothing(z.coerce.number())],
  answers<string[]>(),
  // Groups that were made before a refusal stay.
  { stages: true },
);

export type Crowd = Pick<Group, 'groupName' | 'groupTeamCount' | 'groupPlayerCount' | 'lobbyGroup'>;

/** Tells the operator that many people may come today. */
export const EmailNotification = serverWork<[group: Crowd]>('EmailNotification');

export async function giveIcon(iconId: string | undefined, groupId: string): Promise<void> {
  if (!iconId) return;
  await Icons.update(iconId, icon => {
    icon.groupId = groupId;
  });
}

export const updateGroup = operation('updateGroup', [changedGroup], async (call, sent) => {
  const user = await requireRole(call, ['root', 'admin'], 403, 'updateGroup - Unauthorized');
  const { groupId } = sent;
  refuseUnless(!!groupId, 422, 'You must provide a groupId to update an existing group');
  await lockGroup(groupId);
  const stored = await Groups.findOne(groupId);
  refuseUnless(!!stored, 302, 'No group found to update - invalid ID');
  const request = requestOver(sent, stored);
  const { groupTeamCount, groupPlayerCount, groupBillingTag, groupIsReview } = request;
  refuseUnless(
    sent.groupName?.trim() === stored.groupName,
    422,
    `Name of your Group cannot be updated - stick with ${stored.groupName}`,
  );
  refuseUnless(
    [groupTeamCount, groupPlayerCount].every(count => count === undefined || count >= 1),
    422,
    'The number of Teams / Players has to be a minimum of 1.',
  );
  const groupGameDate = readGameDay(request.groupGameDate);
  refuseUnless(
    groupGameDate === undefined || groupGameDate >= firstOpenDay(),
    302,
    told('groups_date_past_error', {}, 'Un authorized action - Cannot update a group with a game date in the past'),
  );
  refuseUnless(
    groupGameDate !== undefined,
    302,
    'Unauthorized action - Cannot update a group with an invalid game date',
  );
  const groupValidity = validityOf(request);
  refuseUnless(
    !stored.groupIsTest || !!request.groupIsTest,
    302,
    "Unauthorized action - Cannot update an existings Groups 'test' mode.",
  );
  const isPrepaid = stored.groupPaymentMethod === 'prepaid';
  refuseUnless(
    !isPrepaid || (groupPlayerCount === stored.groupPlayerCount && groupTeamCount === stored.groupTeamCount),
    302,
    told('groups_prepaid_error', {}, 'Unauthorized action - Cannot update player count for prepaid Group'),
  );
  refuseUnless(
    !isPrepaid || groupGameDate === stored.groupGameDate,
    302,
    told('groups_prepaid_error', {}, 'Unauthorized action - Cannot update Game Date for prepaid Group'),
  );

  await refuseForeignIcon(request.groupIconId, stored.groupIconId);

  // A tag that the operator's staff choose belongs to the group's customer, not to them.
  const customer = hasRole(user, 'root') ? customerOf(stored) : undefined;
  const inherited = tagsOf(stored.game);
  const tag = await tagToStore(groupBillingTag, { stored: stored.groupBillingTag, customer, inherited });
  const settings = { ...plainSettings(request), ...(groupValidity && { groupValidity }), groupGameDate };
  const isDone = await Groups.updateMany({ _id: groupId }, group => {
    // Another day that the office gives it counts more than the booked one.
    if (group.bookedDay && groupGameDate !== group.groupGameDate) group.bookedDay = groupGameDate;
    Object.assign(group, settings, { lastUpdated: serverNow() });
    if (tag) group.groupBillingTag = tag;
    if (groupIsReview) group.groupIsTest = true;
    if (isPrepaid) group.enforceTeamCount = true;
  });
  if (settings.groupIconId !== stored.groupIconId) await giveIcon(settings.groupIconId, groupId);
  const isMoreToday = groupGameDate !== stored.groupGameDate || (groupTeamCount ?? 0) > (stored.groupTeamCount ?? 0);
  if (groupGameDate === today() && isMoreToday) await EmailNotification({ ...stored, ...settings });
  return isDone;
});

/** Keeps players from making teams, or lets them again, as the caller says: two may press the same button at once. */
export const toggleGroupLock = operation('toggleGroupLock', [id, orNothing(flag)], async (call, groupId, locked) => {
  await requireGroup(call, groupId, ['gameleader'], 403, 'lockGroup - Unauthorized');
  await lockGroup(groupId);
  await Groups.update(groupId, group => {
    group.locked = locked ?? !group.locked;
  });
});

export const removeGroupIcon = operation('removeGroupIcon', [id], async (call, groupId) => {
  await requireRole(call, ['root', 'admin'], 403, 'removeGroupIcon - Unauthorized');
  await lockGroup(groupId);
  await Groups.update(groupId, group => {
    delete group.groupIconId;
  });
});
