import type { checkIconAlreadyPresent, insertIcon } from '#model/office/icon-operations.ts';
import { Icons } from '#model/office/icons.ts';
import { loadPatiently } from '#platform/client/load-patiently.ts';
import { remote } from '#platform/client/remote.ts';
import { randomId } from '#platform/shared/ids.ts';
import { getImageSize } from './images.ts';

const findPresent = remote<typeof checkIconAlreadyPresent>('checkIconAlreadyPresent');
const insert = remote<typeof insertIcon>('insertIcon');

interface GroupWithIcons {
  groupIconId?: string | null;
  game?: { gameIconId?: string | null; genericProperties?: { gameTypeIconId?: string | null } };
}

/** The address of a group's logo: the game's, after the group's own when it has one too. Empty without a game's logo. */
export function retrieveCorrectLogoUrl(group: GroupWithIcons | null | undefined): string | [string, string] {
  const addressOf = (id: string | null | undefined) => id && Icons.live.findOne(id)?.url;
  const game = addressOf(group?.game?.gameIconId || group?.game?.genericProperties?.gameTypeIconId);
  const own = addressOf(group?.groupIconId);
  if (!game) return '';
  return own ? [own, game] : game;
}

/** Stores a new icon, for the editors of a game type or for a group, and gives its id. A new game type has no folder yet. */
export async function storeIcon(file: File, folder?: string, gameTypeId?: string): Promise<string> {
  // Players' pages show icons and send none: they load without the code for uploads.
  const { FileUploads } = await loadPatiently(() => import('./file-uploads.ts'), { givesUp: true });
  const url = await FileUploads.uploadIcon(file, { folder });
  const { size } = await getImageSize(url);
  return insert({ url, size, ...(gameTypeId && { gameTypeIds: [gameTypeId] }) });
}

/** Whether the file holds another picture than the one at this address. One that can't be read counts as another. */
async function isOtherPicture(address: string, file: File): Promise<boolean> {
  // The picture is fetched anew: the browser may hold it in a form that no script can read.
  const stored = await fetch(address, { cache: 'no-store' }).then(
    answer => (answer.ok ? answer.arrayBuffer() : undefined),
    () => undefined,
  );
  if (!stored) return true;
  const [a, b] = [new Uint8Array(stored), new Uint8Array(await file.arrayBuffer())];
  return a.length !== b.length || a.some((byte, i) => byte !== b[i]);
}

/**
 * Gives the id of a game type's icon: of the one that it has under the file's name, else of the file, uploaded. A new
 * picture under an old name gets a name of its own, so that it shows, and the old one stays where it is in use.
 */
export async function uploadIconIfNecessary(gameTypeId: string | undefined, file: File): Promise<string> {
  const present = gameTypeId && (await findPresent(gameTypeId, file.name).catch(() => undefined));
  if (!present) return storeIcon(file, gameTypeId, gameTypeId);
  if (!(await isOtherPicture(present.url, file))) return present._id;
  return storeIcon(new File([file], `${randomId(8)}-${file.name}`, { type: file.type }), gameTypeId, gameTypeId);
}
