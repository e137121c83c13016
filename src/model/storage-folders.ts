/** The folders of the storage, with which keys begin. */
export const storageFolders = {
  /** Icons of an author's game type or of a Location, or shared ones. */
  icons: 'icons/',
  pictures: 'content/images/',
  sounds: 'content/sounds/',
  /** Photos that are sent while a game is played, below their group. */
  photos: 'user-generated/photos/',
  videos: 'user-generated/videos/',
  /** The records of archived groups. */
  logs: 'user-generated/logs/',
  answers: 'user-generated/answers/',
} as const;

interface Level {
  gameTypeId?: string | null;
  gameId?: string | null;
  groupId?: string | null;
}

/** The folder of an edited game among the pictures or sounds. A new game type has no id yet. */
export function levelFolder({ groupId, gameTypeId, gameId }: Level): string {
  if (groupId) return `group/${groupId}/`;
  if (gameTypeId) return `gametypes/${gameTypeId}/`;
  return gameId ? `games/${gameId}/` : 'gametypes/new/';
}
