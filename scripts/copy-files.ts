// Copies the files of the data folder into the bucket that the settings name. The server may run meanwhile.
import '#model/all.server.ts';
import { readDeployment } from '#platform/server/settings.ts';
import { copyFolder } from '#platform/server/storage/copy-folder.ts';
import { FolderStorage } from '#platform/server/storage/folder-storage.ts';
import { S3Storage } from '#platform/server/storage/s3-storage.ts';
import { Failure, reasonOf } from '#platform/shared/failures.ts';

try {
  const { data, settings } = readDeployment(process.env);
  if (!settings.private.S3_BUCKET) throw new Failure('settings', 'S3_BUCKET has to name the bucket');
  const { copied, present } = await copyFolder(new FolderStorage({ data, settings }), new S3Storage(settings));
  console.log(`${copied} files copied, ${present} were there already. The folder stays as it is.`);
} catch (error) {
  console.error(`The files could not be copied: ${reasonOf(error)}`);
  process.exitCode = 1;
}
