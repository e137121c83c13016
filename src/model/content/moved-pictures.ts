import { isRecord } from '#platform/shared/filters.ts';
import type { Action } from './actions.ts';
import type { GameTypeExportFile } from './export-file.ts';
import type { FileInfo } from './media.ts';

type Images = Action['genericProperties']['image'];

/** The same picture or pictures, each changed; one for all languages is told by its address. */
function eachPicture(images: Images, change: (picture: FileInfo) => FileInfo): Images {
  if (!isRecord(images) || typeof images.url === 'string') return images && change(images as FileInfo);
  const changed = Object.entries(images).map(([language, one]) => [language, isRecord(one) ? change(one) : one]);
  return Object.fromEntries(changed);
}

/** The addresses of a game's icons and of the pictures that its actions show, each once. */
export function picturesOf({ gameTypeEventActions, icons }: GameTypeExportFile): string[] {
  const addresses = new Set(icons.map(({ url }) => url));
  for (const { genericProperties } of gameTypeEventActions) {
    eachPicture(genericProperties.image, picture => {
      if (picture.url) addresses.add(picture.url);
      return picture;
    });
  }
  return [...addresses];
}

const storage = (address: string) => address.split('.com')[0] ?? '';

/** The game with its pictures at their new addresses. */
export function withMovedPictures(game: GameTypeExportFile, places: ReadonlyMap<string, string>): GameTypeExportFile {
  const move = (picture: FileInfo): FileInfo => {
    const { url = '', baseUrl } = picture;
    const place = places.get(url);
    if (!place || place === url) return picture;
    return {
      ...picture,
      url: place,
      ...(baseUrl && { baseUrl: baseUrl.replace(storage(baseUrl), () => storage(place)) }),
    };
  };
  return {
    ...game,
    icons: game.icons.map(icon => ({ ...icon, url: places.get(icon.url) ?? icon.url })),
    gameTypeEventActions: game.gameTypeEventActions.map(action => {
      const { image } = action.genericProperties;
      if (!image) return action;
      return { ...action, genericProperties: { ...action.genericProperties, image: eachPicture(image, move) } };
    }),
  };
}
