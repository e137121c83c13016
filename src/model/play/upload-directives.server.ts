import { afterCommit } from '#platform/server/partitions-and-locks.ts';
import { isKey } from '#platform/server/storage/file-storage.ts';
import { fileAddress } from '#platform/server/storage/storage.ts';
import { keyIn } from '#platform/server/upload-tickets.ts';
import type { Call } from '#platform/shared/operation.ts';
import type { UploadFile } from '#platform/shared/upload-directives.ts';
import { refuseUnless, requireGroup } from '../access.ts';
import { fileInfoAt } from './file-info.ts';
import { grantFile, keepFile } from './granted-files.server.ts';
import { lookForFile } from './missing-files.server.ts';
import { uploadPhoto, uploadVideo } from './upload-directives.ts';
import { uploadKinds } from './upload-kinds.ts';
import { storedFile } from './upload-operations.ts';

const { subDirectory: photos } = uploadKinds.photo;
const { subDirectory: videos } = uploadKinds.video;

/** The folder of a group's files: nobody can register those of another group as their own. */
const into =
  (folder: string) =>
  async (call: Call, file: UploadFile, { groupId }: { groupId: string }): Promise<string> => {
    const group = await requireGroup(call, groupId, ['group', 'gameleader'], 403, 'Unauthorized upload');
    const key = keyIn(`${folder}${groupId}/`, file, call);
    await grantFile(key, group, file.size, call.server?.address ?? '');
    return key;
  };

uploadPhoto.authorise(into(photos));
uploadVideo.authorise(into(videos));

storedFile.serve(async ({ path = '' }, groupId, teamId) => {
  const folder = [photos, videos].find(one => path.startsWith(`${one}${groupId}/`));
  refuseUnless(!!folder && isKey(path), 403, 'Invalid request');
  const fileInfo = fileInfoAt(fileAddress(path), folder);
  await keepFile(path);
  afterCommit(() => lookForFile(path, { fileInfo, groupId, teamId }));
  return fileInfo;
});
