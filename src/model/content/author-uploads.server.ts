import { levelFolder, storageFolders } from '../storage-folders.ts';
import '#platform/server/upload-tickets.ts';
import { safeFileName } from '#core/texts.ts';
import { isKey } from '#platform/server/storage/file-storage.ts';
import type { Call } from '#platform/shared/operation.ts';
import type { UploadFile } from '#platform/shared/upload-directives.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { countForAuthors } from '../office/daily-use.ts';
import { Games } from '../places/locations.ts';
import { uploadARImage, uploadContent, uploadGPX, uploadIcon, uploadSound, uploadVRImage } from './author-uploads.ts';
import { ownGameType } from './ownership.ts';

const { icons, pictures, sounds } = storageFolders;

async function admit(call: Call, { size }: UploadFile): Promise<void> {
  const author = await requireRole(call, ['root', 'admin'], 403, 'Unauthorized upload');
  await countForAuthors('bytes', author, size);
}

const sharedFolders = ['rollout', '000_groupIcons'];

// Icons of a game type or Location are found again by their file's name, and a file of the same name takes its place:
// nobody may do that to somebody else's game, shared or not. All other files get names of their own.
uploadIcon.authorise(async (call, file, { folder }) => {
  await admit(call, file);
  if (!folder || sharedFolders.includes(folder)) return `${icons}${folder ?? 'new'}/`;
  const owner = (await ownGameType(call, folder)) ?? (await Games.findOne(folder));
  refuseUnless(!!owner, 403, 'Unauthorized upload');
  const key = `${icons}${folder}/${safeFileName(file.name)}`;
  return isKey(key) ? key : `${icons}${folder}/`;
});

uploadContent.authorise(async (call, file, level) => {
  await admit(call, file);
  return pictures + levelFolder(level);
});

uploadSound.authorise(async (call, file, level) => {
  await admit(call, file);
  return sounds + levelFolder(level);
});

uploadGPX.authorise(async (call, file, { gameId, group }) => {
  await admit(call, file);
  return `content/routes/${group ? 'group' : 'games'}/${gameId ?? 'new'}/`;
});

const arFolders = { overlayImage: 'overlays', trackerImage: 'trackers', trackerThumb: 'thumbs', mindFile: 'targets' };

uploadARImage.authorise(async (call, file, { type }) => {
  await admit(call, file);
  return `content/ar/${arFolders[type]}/`;
});

uploadVRImage.authorise(async (call, file) => {
  await admit(call, file);
  return 'content/vr/';
});
