import { getImageSize } from './images.ts';
import { surroundings } from './surroundings.ts';

interface GroupWithIcons {
  groupIconId?: string | null;
  game?: { gameIconId?: string | null; genericProperties?: { gameTypeIconId?: string | null } };
}

/** The address of a group's logo: the game's, after the group's own when it has one too. Empty without a game's logo. */
export function retrieveCorrectLogoUrl(group: GroupWithIcons | null | undefined): string | [string, string] {
  const addressOf = (id: string | null | undefined) => id && surroundings().replica.icon(id)?.url;
  const game = addressOf(group?.game?.gameIconId || group?.game?.genericProperties?.gameTypeIconId);
  const own = addressOf(group?.groupIconId);
  if (!game) return '';
  return own ? [own, game] : game;
}

/** Stores a new icon, for the editors of a game type or for a group, and gives its id. */
export async function storeIcon(file: File, folder: string, gameTypeId?: string): Promise<string> {
  const { uploadIcon, insertIcon } = surroundings();
  const url = await uploadIcon(file, { folder });
  const { size } = await getImageSize(url);
  return insertIcon({ url, size, ...(gameTypeId && { gameTypeIds: [gameTypeId] }) });
}

/** Gives the id of a game type's icon: of the one that it has under the file's name, else of the file, uploaded. */
export async function uploadIconIfNecessary(gameTypeId: string, file: File): Promise<string> {
  const { operations } = surroundings();
  const present = await operations.checkIconAlreadyPresent(gameTypeId, file.name).catch(() => undefined);
  return present ? present._id : storeIcon(file, gameTypeId, gameTypeId);
}
