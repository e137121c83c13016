import { eachDay } from '#allowances.ts';
import { eachAlone } from '#platform/server/each-alone.ts';
import { customerNetworkOf } from '#platform/server/guesses.ts';
import { repeatingJob } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { everyNight } from '#platform/server/rhythms.ts';
import { keepContents } from '#platform/server/storage/file-storage.ts';
import { storage } from '#platform/server/storage/storage.ts';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { refuseUnless } from '../access.ts';
import { countToday, takeShare, whoUses } from '../office/daily-use.server.ts';
import { customerOf, TrovelRoot } from '../partitions.ts';
import { lockGroup } from '../places/group-lock.ts';
import type { Group } from '../places/groups.ts';
import { Uploads } from './uploads.ts';

/** A file that somebody was allowed to send for a group, for as long as it may turn out that nobody needs it. */
interface GrantedFile extends Document {
  /** The storage key. */
  key: string;
  groupId: string;
  /** Bytes. Older records don't tell. */
  size?: number;
  grantedAt: Date;
  isRegistered: boolean;
}

const GrantedFiles = collection<GrantedFile>('GrantedFiles', { indexes: ['key', 'grantedAt'] });

/** Counts a file that is about to be sent. One that is sent again counts once, unless it has grown. */
export async function grantFile(key: string, group: Group, size: number, from: string): Promise<void> {
  const { _id: groupId } = group;
  await lockGroup(groupId);
  const granted = await GrantedFiles.findOne({ key });
  const more = size - (granted ? (granted.size ?? size) : 0);
  if (granted && more <= 0) return;
  // Nobody keeps all other teams from sending photos by asking for films that never come.
  const isFair = await takeShare(`bytes of group ${groupId}`, customerNetworkOf(from), more, eachDay.bytesOfGroup);
  refuseUnless(isFair, 413, 'This group has sent too much today');
  const customer = customerOf(group);
  if (customer !== TrovelRoot) {
    const { name, isStranger } = await whoUses(customer);
    const most = isStranger ? eachDay.bytesOfGroup : eachDay.bytesOfGroups;
    await countToday(`bytes of groups of ${name}`, more, most, 'These groups have sent too much today');
  }
  if (granted) await GrantedFiles.update(granted._id, file => void Object.assign(file, { size }));
  else await GrantedFiles.insert({ key, groupId, size, grantedAt: new Date(serverNow()), isRegistered: false });
}

/** Keeps a file for good, because a record names it now, whatever becomes of that. */
export const keepFile = (key: string): Promise<number> =>
  GrantedFiles.updateMany({ key }, file => {
    file.isRegistered = true;
  });

const hasRecord = async (groupId: string, key: string): Promise<boolean> =>
  (await outsidePartitions(() => Uploads.count({ groupId, 'fileInfo.path': key }))) > 0;

// A file that a game leader has approved keeps its content.
keepContents(async key => {
  const [, , groupId = ''] = key.split('/');
  return (await GrantedFiles.count({ key, isRegistered: true })) > 0 || hasRecord(groupId, key);
});

const week = 7 * dayMs;

/** Removes files that were never registered: answers that their senders gave up, or somebody's attempt to fill the disk. */
export async function removeForgottenFiles(now = serverNow()): Promise<void> {
  const grantedAt = { lt: new Date(now - week) };
  const old = oneByOne(GrantedFiles, { grantedAt }, { limit: 100 });
  let removed = 0;
  await eachAlone(old, async ({ _id, key, groupId, isRegistered }) => {
    if (!isRegistered && !(await hasRecord(groupId, key))) {
      await storage().remove(key);
      removed++;
    }
    await GrantedFiles.remove(_id);
  });
  if (removed) log('Removed files that nobody registered', { removed });
}

repeatingJob('forgotten files', everyNight, () => removeForgottenFiles(), { outside: 'storage' });
