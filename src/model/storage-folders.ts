/** Where the storage has what: the beginnings of keys. */
export const storageFolders = {
  /** Of an author's game type, of a Location, or shared. */
  icons: 'icons/',
  pictures: 'content/images/',
  sounds: 'content/sounds/',
  /** Sent while a game is played, below their group. */
  photos: 'user-generated/photos/',
  videos: 'user-generated/videos/',
  /** What archived groups leave. */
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
