import { eachAlone } from '#platform/server/each-alone.ts';
import { job } from '#platform/server/jobs.ts';
import { underLease } from '#platform/server/leases.ts';
import { log } from '#platform/server/log.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { isKey } from '#platform/server/storage/file-storage.ts';
import { storage } from '#platform/server/storage/storage.ts';
import { keepUp } from '#platform/server/store/upkeep.ts';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import type { Filter } from '#platform/shared/documents.ts';
import { GroupStats } from '../office/statistics.ts';
import { Groups } from '../places/groups.ts';
import { type Message, Messages } from '../play/messages.ts';
import { Uploads } from '../play/uploads.ts';
import { storageFolders } from '../storage-folders.ts';

// What was sent and recorded in a group lies in folders of its own, and goes with it.

const { photos, videos, logs, answers } = storageFolders;

/** Whoever stores a group's records does it under this lease: none may arrive after their removal. */
export const leaseOfRecords = (groupId: string): string => `archive ${groupId}`;

const removeFiles = job<string>(
  'remove files of group',
  groupId =>
    underLease(leaseOfRecords(groupId), async () => {
      if (await isThere(groupId)) return;
      const files = [photos, videos, logs, answers].map(folder => storage().list(`${folder}${groupId}/`));
      const keys = (await Promise.all(files)).flat().map(({ key }) => key);
      await eachAlone(keys.filter(isKey), key => storage().remove(key));
      if (keys.length) log('Removed the files of a group', { groupId, removed: keys.length });
    }),
  { outside: 'storage' },
);

const isThere = async (groupId: string): Promise<boolean> =>
  (await outsidePartitions(() => Groups.count({ _id: groupId }))) > 0;

const removeFilesOf = (groupId: string): Promise<void> =>
  removeFiles.schedule(`files of ${groupId}`, new Date(serverNow()), groupId);

Groups.beforeRemove(({ _id }) => removeFilesOf(_id));

/**
 * Removes the files of groups that servers of an older version have removed. Their statistics name them: what lies in the
 * storage and isn't known here may belong to games that this database, an older copy or a new one, has never seen.
 */
keepUp('files of removed groups', () => leftFiles.schedule('left files', new Date(serverNow() + dayMs), null));

export const removeLeftFiles = (): Promise<void> =>
  outsidePartitions(async () => {
    const seen = new Set<string>();
    await eachAlone(oneByOne(GroupStats, {}, { fields: ['group._id'], limit: 100 }), async ({ group }) => {
      if (!group?._id || seen.has(group._id)) return;
      seen.add(group._id);
      if (!(await isThere(group._id))) await removeFilesOf(group._id);
    });
  });

// A day later: while somebody restores a backup, the statistics may be there before the groups.
const leftFiles = job<null>('remove files of earlier groups', removeLeftFiles, { outside: 'database' });

/** The keys of the photos and videos of a group that records name, by whichever address. */
export function filesNamedIn(records: readonly object[], groupId: string): Set<string> {
  const key = new RegExp(`(?:${photos}|${videos})${groupId}/[\\w!.'()-]+`, 'g');
  return new Set(JSON.stringify(records).match(key));
}

/** What still names the files is looked for once: all records of the group are read for it. */
const gatheredMs = 60_000;
const gathered = (groupId: string) => `unnamed files of ${groupId}`;

/** Gathers files of a group that goes on. They are removed, but for those that other teams still see. */
export async function gatherUnnamedFiles(groupId: string, keys: ReadonlySet<string>): Promise<void> {
  if (!keys.size) return;
  const { keys: earlier = [] } = (await unnamedFiles.waiting(gathered(groupId))) ?? {};
  const all = [...new Set([...earlier, ...keys])];
  await unnamedFiles.schedule(gathered(groupId), new Date(serverNow() + gatheredMs), { groupId, keys: all });
}

/** Removes the gathered files now: no more come. */
export const removeGatheredFiles = (groupId: string): Promise<void> => unnamedFiles.hasten(gathered(groupId));

/** A game leader sends one photo to many teams. */
const unnamedFiles = job<{ groupId: string; keys: string[] }>(
  'remove unnamed files',
  ({ groupId, keys }) =>
    outsidePartitions(async () => {
      const uploads = await Uploads.find({ groupId }, { fields: ['fileInfo'] });
      const sent: Filter<Message> = { or: [{ 'from.groupId': groupId }, { 'to.groupId': groupId }] };
      const pictures = await Messages.find({ and: [sent, { image: { not: null } }] }, { fields: ['image'] });
      const named = filesNamedIn([...uploads, ...pictures], groupId);
      await eachAlone(
        keys.filter(key => !named.has(key)),
        key => storage().remove(key),
      );
    }),
  { outside: 'storage' },
);
