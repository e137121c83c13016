import { eachAlone } from '#platform/server/each-alone.ts';
import { job, nextRun } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { storage } from '#platform/server/storage/storage.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { type Upload, Uploads, uploadId } from './uploads.ts';

/** Milliseconds until the first look for files that were missing. */
const firstPause = 10 * 60 * 1000;

/**
 * Looks whether a registered file is there. Phones send it first: somebody has made up the record of a missing one, which
 * is hidden. The answer goes on all the same: a game leader sees it.
 */
export async function lookForFile(path: string, sent: Pick<Upload, 'fileInfo' | 'groupId' | 'teamId'>): Promise<void> {
  const length = await storage().length(path);
  if (length) return;
  log(`Registered invalid upload for user - 0 bytes result ${JSON.stringify(sent)}`);
  if (length === undefined) await outsidePartitions(() => hide(uploadId(sent.teamId, path), sent.groupId));
}

async function hide(_id: string, groupId: string): Promise<void> {
  await Uploads.update(_id, upload => {
    upload.isMissing = true;
  });
  const next = await nextRun(nameOf(groupId));
  // The next look may be hours away, for one that has been missing for as long.
  if (!next || next.getTime() > serverNow() + firstPause) await lookIn(firstPause, groupId);
}

const nameOf = (groupId: string) => `missing files of ${groupId}`;

const lookIn = (pause: number, groupId: string): Promise<void> =>
  lookAgain.schedule(nameOf(groupId), new Date(serverNow() + pause), groupId);

/** A storage that was away for a while has hidden what people did send: that shows again, however late the files are back. */
const lookAgain = job<string>(
  'look for missing files',
  groupId =>
    outsidePartitions(async () => {
      await eachAlone(await Uploads.find({ groupId, isMissing: true }), async ({ _id, fileInfo: { path = '' } }) => {
        if ((await storage().length(path)) === undefined) return;
        await Uploads.update(_id, upload => {
          delete upload.isMissing;
        });
      });
      const [latest] = await Uploads.find({ groupId, isMissing: true }, { sort: { created: -1 }, limit: 1 });
      if (latest) await lookIn(Math.max(firstPause, serverNow() - latest.created), groupId);
    }),
  { outside: 'storage' },
);
