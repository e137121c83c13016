import { text } from 'node:stream/consumers';
import { oneFile } from '#allowances.ts';
import { told } from '#core/i18n/refusals.ts';
import { moveImageS3, type PictureStorage } from '#core/stored-pictures.server.ts';
import { job } from '#platform/server/jobs.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { serverRunning } from '#platform/server/running.ts';
import { copyFromOutside } from '#platform/server/storage/copy-outside.ts';
import { closeToVisitors, isKey } from '#platform/server/storage/file-storage.ts';
import { fileAddress, storage } from '#platform/server/storage/storage.ts';
import { keyIn } from '#platform/server/upload-tickets.ts';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import type { Document } from '#platform/shared/documents.ts';
import { stage } from '#platform/shared/server-work.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { withOwnTag } from '../office/billing-tags.ts';
import { Icons } from '../office/icons.ts';
import { Themes } from '../office/themes.ts';
import { ARItems } from '../office/trackers.ts';
import { GameTypeEventActions } from './actions.ts';
import { uploadGame } from './author-uploads.ts';
import { bringFiles } from './brought-files.server.ts';
import { unbound } from './copying.ts';
import { importGameType } from './copying-operations.ts';
import { type GameTypeExportFile, readExportFile } from './export-file.ts';
import { GameTypes } from './game-types.ts';
import { picturesOf, withMovedPictures } from './moved-pictures.ts';
import { GameTypeProperties } from './properties.ts';
import { shownTrackers } from './shown-trackers.ts';
import { GameTypeEvents } from './triggers.ts';

const folder = 'imports/';
closeToVisitors(folder);

uploadGame.authorise(async (call, file) => {
  await requireRole(call, ['root'], 403, 'Unauthorized upload');
  const key = keyIn(folder, file, call);
  await forget.schedule(`forget ${key}`, new Date(serverNow() + dayMs), key);
  return key;
});

/** Letters beyond which only those who may import have a file read: that costs time. */
const longFrom = 10_000;

importGameType.serve(async (call, sent) => {
  const requireStaff = () => requireRole(call, ['root'], 403, 'Unauthorized action');
  const uploaded = sent.startsWith(fileAddress(folder)) ? sent.slice(fileAddress('').length) : undefined;
  if (uploaded || sent.length > longFrom) await requireStaff();
  const file = readExportFile(uploaded ? await textOf(uploaded) : sent);
  const user = await requireStaff();
  await stage(() => refusePresent(file));
  const { game, missing } = await bringAll(file);
  return stage(async () => {
    await refusePresent(game);
    await store(game, user._id);
    return [...missing, ...(await missingTrackers(game))];
  });
});

/** Removes an uploaded file a day later, whatever became of its import: the call may come again until then, and reads it. */
const forget = job<string>('forget imported file', key => storage().remove(key), { outside: 'storage' });

async function textOf(key: string): Promise<string> {
  const file = isKey(key) ? await storage().read(key) : undefined;
  refuseUnless(!!file, 404, 'The uploaded file is gone');
  return text(file);
}

/**
 * Brings an export's files. Older exports name no place for all: only pictures in a public storage are sure to be
 * there.
 */
const bringAll = async (file: GameTypeExportFile) =>
  file.files
    ? bringFiles(file, file.files)
    : { game: withMovedPictures(file, await movePictures(picturesOf(file))), missing: [] };

/** Refuses an import whose parts are here already: nothing of another game may become a part of this one. */
const refusePresent = ({ gameType, gameTypeProperties, gameTypeEvents, gameTypeEventActions }: GameTypeExportFile) =>
  outsidePartitions(async () => {
    const isPresent = await GameTypes.findOne(gameType._id);
    refuseUnless(
      !isPresent,
      302,
      told('admin_import_present', {}, 'Import impossible - GameType with the same ID already present'),
    );
    const idsOf = (records: readonly Document[]) => ({ _id: { in: records.map(({ _id }) => _id) } });
    const strange =
      (await GameTypeProperties.findOne(idsOf(gameTypeProperties))) ??
      (await GameTypeEvents.findOne(idsOf(gameTypeEvents))) ??
      (await GameTypeEventActions.findOne(idsOf(gameTypeEventActions)));
    refuseUnless(
      !strange,
      302,
      told('admin_import_present', {}, `Import impossible - ${strange?._id} belongs to another GameType already`),
    );
  });

const atOnce = 8;

/** Copies pictures of another installation and gives the address of each here. */
async function movePictures(addresses: readonly string[]): Promise<Map<string, string>> {
  const pictures: PictureStorage = {
    bucket: serverRunning().server.settings.private.S3_BUCKET,
    copyPublicFile: (address, key) => copyFromOutside(address, key, oneFile.broughtPicture),
  };
  const places = new Map<string, string>();
  for (let i = 0; i < addresses.length; i += atOnce) {
    const some = addresses.slice(i, i + atOnce);
    const moved = await Promise.all(some.map(address => moveImageS3(address, pictures)));
    for (const [n, address] of some.entries()) places.set(address, moved[n] ?? address);
  }
  return places;
}

/** Stores a game under the ids of its file, in the importer's partition. Looks and icons that are here already stay. */
async function store(game: GameTypeExportFile, user: string): Promise<void> {
  const genericProperties = await withOwnTag(game.gameType.genericProperties);
  // Nobody here shares it yet, whoever saw it where it comes from.
  const { gameTypePublic, gameTypePublicUsers, ...gameType } = unbound(game.gameType);
  await GameTypes.insert({ ...gameType, genericProperties, user });
  await GameTypeProperties.insertMany(game.gameTypeProperties.map(unbound));
  await GameTypeEvents.insertMany(game.gameTypeEvents.map(unbound));
  await GameTypeEventActions.insertMany(game.gameTypeEventActions.map(unbound));
  const { theme, icons, trackers = [] } = game;
  if (theme && !(await outsidePartitions(() => Themes.findOne(theme._id)))) {
    // The "Default" of another installation may be older than the one that dresses everybody here.
    await Themes.insert({ ...unbound(theme), createdAt: serverNow() });
  }
  for (const icon of icons) if (!(await Icons.findOne(icon._id))) await Icons.insert(icon);
  for (const tracker of trackers) {
    if (!(await outsidePartitions(() => ARItems.findOne(tracker._id)))) await ARItems.insert(unbound(tracker));
  }
}

/** The names of AR trackers that the game shows and that neither came with it nor are here. */
async function missingTrackers({ gameTypeEventActions: actions }: GameTypeExportFile): Promise<string[]> {
  const shown = new Map(
    actions.flatMap(shownTrackers).map(({ arItemId = '', arItemName }) => [arItemId, arItemName ?? arItemId]),
  );
  const here = await outsidePartitions(() => ARItems.find({ _id: { in: [...shown.keys()] } }, { fields: ['name'] }));
  for (const { _id } of here) shown.delete(_id);
  return [...shown.values()];
}
