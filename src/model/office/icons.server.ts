import { safeFileName } from '#core/texts.ts';
import { logFault } from '#platform/server/log.ts';
import { currentPartition, outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { serverRunning } from '#platform/server/running.ts';
import { isKey } from '#platform/server/storage/file-storage.ts';
import { fileAddresses, storage } from '#platform/server/storage/storage.ts';
import { selection } from '#platform/shared/filters.ts';
import { refuseUnless } from '../access.ts';
import { TrovelRoot } from '../partitions.ts';
import { Games, GameTypes, Groups } from '../registry.ts';
import { storageFolders } from '../storage-folders.ts';
import { checkIconAlreadyPresent, refuseForeignIcon } from './icon-operations.ts';
import { Icons } from './icons.ts';
import { officeView } from './visible-icons.server.ts';

checkIconAlreadyPresent.serve(async (_call, gameTypeId, fileName) => {
  const key = `${storageFolders.icons}${gameTypeId}/${safeFileName(fileName)}`;
  if (!gameTypeId || !isKey(key)) return false;
  const icon = await Icons.findOne({ url: { in: fileAddresses(key) } });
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
  const isOfStaff = serverRunning().partition === TrovelRoot;
  if (!icon || isOfStaff || currentPartition() === icon.customer) return;
  const owners = [icon.gameTypeIds, icon.gameId, icon.groupId].flat().filter(id => id !== undefined);
  if (await countOwners(owners)) return;
  const isFree = !icon.customer && !(await outsidePartitions(() => countOwners(owners)));
  refuseUnless(isFree, 403, 'Unauthorized - this icon belongs to somebody else');
});
