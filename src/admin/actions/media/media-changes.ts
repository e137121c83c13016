import type { ActionHome } from '#model/content/action-home.ts';
import * as media from '#model/content/action-media-operations.ts';
import * as speech from '#model/speech/action-speech.ts';
import { countForAll, type MediaHolder } from './media-rules.ts';

// Media are stored at once, where the action lives: in the game type, its Location's copy or a group's.

type OfGameType<A extends unknown[]> = (actionId: string, ...args: A) => Promise<unknown>;
type OfCopy<A extends unknown[]> = (homeId: string, actionId: string, ...args: A) => Promise<unknown>;

const atLevel =
  <A extends unknown[]>(gameType: OfGameType<A>, location: OfCopy<A>, group: OfCopy<A>) =>
  (home: ActionHome, actionId: string, ...args: A): Promise<unknown> => {
    if (home.level === 'gameType') return gameType(actionId, ...args);
    return (home.level === 'location' ? location : group)(home._id, actionId, ...args);
  };

export const changeImage = atLevel(
  media.updateGameTypeEventActionImage,
  media.updateGameActionImage,
  media.updateGroupGameActionImage,
);
export const addImage = atLevel(
  media.addGameTypeEventActionImage,
  media.addGameActionImage,
  media.addGroupGameActionImage,
);
export const addSound = atLevel(
  speech.updateGameTypeEventActionSound,
  speech.updateGameActionSound,
  speech.updateGroupGameActionSound,
);
export const addVideo = atLevel(
  media.updateGameTypeEventActionVideo,
  media.updateGameActionVideo,
  media.updateGroupGameActionVideo,
);
export const addAR = atLevel(
  media.updateGameTypeEventActionAR,
  media.updateGameActionAR,
  media.updateGroupGameActionAR,
);
export const addVR = atLevel(
  media.updateGameTypeEventActionVR,
  media.updateGameActionVR,
  media.updateGroupGameActionVR,
);

export const removeImage = atLevel(
  media.removeGameTypeEventActionImage,
  media.removeGameActionImage,
  media.removeGroupGameActionImage,
);
export const removeSound = atLevel(
  media.removeGameTypeEventActionSound,
  media.removeGameActionSound,
  media.removeGroupGameActionSound,
);
export const removeVideo = atLevel(
  media.removeGameTypeEventActionVideo,
  media.removeGameActionVideo,
  media.removeGroupGameActionVideo,
);
export const removeAR = atLevel(
  media.removeGameTypeEventActionAR,
  media.removeGameActionAR,
  media.removeGroupGameActionAR,
);
export const removeVR = atLevel(
  media.removeGameTypeEventActionVR,
  media.removeGameActionVR,
  media.removeGroupGameActionVR,
);

const makeMediaMultiLingual = atLevel(
  media.makeGameTypeEventActionMediaMultilingual,
  media.makeGameActionMediaMultilingual,
  media.makeGroupGameActionMediaMultilingual,
);
/** Gives each language its own copy of what is stored for all. */
export async function copyToEach(
  home: ActionHome,
  actionId: string,
  holder: MediaHolder,
  languages: readonly string[],
  ...page: [place?: number, number?: number]
): Promise<void> {
  // Each call converts one stored value.
  for (let left = countForAll(holder); left; left--) {
    await makeMediaMultiLingual(home, actionId, [...languages], ...page);
  }
}
export const removeExistingMedia = atLevel(
  media.removeMediaFromGameTypeEventAction,
  media.removeMediaFromGameAction,
  media.removeMediaGroupGroupGameAction,
);
