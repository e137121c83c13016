import { safeFileName } from '#core/texts.ts';
import { currentPartition, outsidePartitions } from '#platform/server/binding.ts';
import type { DerivedQuery } from '#platform/server/live/engine.ts';
import { logFault } from '#platform/server/log.ts';
import { publication } from '#platform/server/publications.ts';
import { isKey } from '#platform/server/storage/file-storage.ts';
import { fileAddress, storage } from '#platform/server/storage/storage.ts';
import { selection } from '#platform/shared/filters.ts';
import { hasRole, hasRoleAnywhere } from '#platform/shared/users.ts';
import { refuseUnless } from '../access.ts';
import { shownIcons } from '../content/shown-icons.ts';
import { TrovelRoot } from '../partitions.ts';
import type { Group } from '../places/groups.ts';
import { Games, GameTypes, Groups } from '../registry.ts';
import { storageFolders } from '../storage-folders.ts';
import { checkIconAlreadyPresent, refuseForeignIcon } from './icon-operations.ts';
import { Icons } from './icons.ts';

const picture = ['url', 'size'];
const officeView = { without: ['customer'] };

checkIconAlreadyPresent.serve(async (_call, gameTypeId, fileName) => {
  const key = `${storageFolders.icons}${gameTypeId}/${safeFileName(fileName)}`;
  if (!gameTypeId || !isKey(key)) return false;
  const icon = await Icons.findOne({ url: fileAddress(key) });
  if (!icon) return false;
  const length = await storage()
    .length(key)
    .catch(error => logFault('An icon could not be looked for', error, { icon: icon._id }));
  return length ? selection(officeView)(icon) : false;
});

/** How many game types, Locations and groups of these ids the bound partition sees. */
const countOwners = async (ids: string[]): Promise<number> =>
  (await GameTypes.count({ _id: { in: ids } })) +
  (await Games.count({ _id: { in: ids } })) +
  (await Groups.count({ _id: { in: ids } }));

refuseForeignIcon.serve(async (chosen, stored) => {
  const icon = chosen && chosen !== stored ? await Icons.findOne(chosen) : undefined;
  const customer = currentPartition();
  if (!icon || customer === TrovelRoot || customer === icon.customer) return;
  const owners = [icon.gameTypeIds, icon.gameId, icon.groupId].flat().filter(id => id !== undefined);
  if (await countOwners(owners)) return;
  const isFree = !icon.customer && !(await outsidePartitions(() => countOwners(owners)));
  refuseUnless(isFree, 403, 'Unauthorized - this icon belongs to somebody else');
});

/** All that decides which icons a group's players meet. */
const naming = [
  'groupIconId',
  ...['gameIconId', 'genericProperties', 'properties', 'events', 'actions'].map(field => `game.${field}`),
];

function iconsOfGroup({ groupIconId, game }: Group): string[] {
  const { gameIconId, genericProperties, events: triggers, properties, actions } = game;
  const own = [groupIconId, gameIconId].flatMap(id => id ?? []);
  return [...own, ...shownIcons(genericProperties, { properties, triggers, actions })];
}

/** The ids alone: scores stand beside them, and no phone needs to be thought of for each point. */
const iconsShownTo = (groupId: string): DerivedQuery => ({
  collection: Icons,
  key: 'shown',
  from: Groups.query({ _id: groupId }, { fields: naming }),
  make: groups => [...new Set((groups as Group[]).flatMap(iconsOfGroup))].map(_id => ({ _id })),
});

publication('Icons', [], async ({ user, watch }) => {
  if (hasRole(user, 'root', 'admin')) return [Icons.query({}, { fields: officeView })];
  if (user && hasRoleAnywhere(user, 'gameleader')) return [Icons.query({}, { fields: picture })];
  if (!user?.groupId) return [];
  // A phone on a thin connection needs those of its game, not those of all customers.
  const shown = await watch(iconsShownTo(user.groupId));
  return [Icons.query({ _id: { in: shown.map(({ _id }) => _id) } }, { fields: picture })];
});
