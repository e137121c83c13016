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

/** Gives the id of a game type's icon: of the one that it has under the file's name, else of the file, uploaded. */
export async function uploadIconIfNecessary(gameTypeId: string, file: File): Promise<string> {
  const around = surroundings();
  const present = await around.operations.checkIconAlreadyPresent(gameTypeId, file.name).catch(() => undefined);
  if (present) return present._id;
  const url = await around.uploadIcon(file, { folder: gameTypeId });
  const { size } = await getImageSize(url);
  return around.insertIcon({ url, gameTypeIds: [gameTypeId], size });
}
