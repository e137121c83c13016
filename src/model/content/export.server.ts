/*
 * Serves a game as a JSON file for download. After the check of the caller, the route has
 * exportGame gather the game type, its elements, its theme, and the icons and trackers that it
 * uses. Stored files are then named by full addresses, so that another server can fetch them, and
 * the whole is written as text. A game type that isn't found comes back as undefined and ends as a
 * 404.
 */
import { translatePrioritized } from '#core/languages.ts';
import { withEach } from '#core/values.ts';
import { route } from '#platform/server/http.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { serverRunning } from '#platform/server/running.ts';
import { keyAt, storage } from '#platform/server/storage/storage.ts';
import { hasRole } from '#platform/shared/users.ts';
import { refuseUnless } from '../access.ts';
import { type Icon, Icons } from '../office/icons.ts';
import { Themes } from '../office/themes.ts';
import { ARItems } from '../office/trackers.ts';
import { unbound } from './copying.ts';
import { elementsOfType } from './elements.ts';
import { type GameTypeExportFile, writeExportFile } from './export-file.ts';
import { type GameType, GameTypes } from './game-types.ts';
import type { Elements } from './in-use.ts';
import { shownIcons } from './shown-icons.ts';
import { shownTrackers } from './shown-trackers.ts';

/** The icons that editors of the game may choose, and those that it shows. */
const iconsOf = (gameType: GameType, elements: Elements): Promise<Icon[]> =>
  Icons.find({
    or: [{ gameTypeIds: { has: gameType._id } }, { _id: { in: shownIcons(gameType.genericProperties, elements) } }],
  });

/** Files by their full addresses: whoever imports the game fetches them here. `page` is one of this server's. */
function withFullAddresses(game: GameTypeExportFile, page: string): GameTypeExportFile {
  // If the storage's base is a mere path, it takes its host from the page; a full address stays as
  // it is.
  const files = new URL(storage().base, page).href;
  // Values that are no strings, and strings in which keyAt finds no key, pass unchanged.
  const inFull = (value: unknown) => {
    const key = typeof value === 'string' ? keyAt(value) : undefined;
    return key === undefined ? value : `${files}/${key}`;
  };
  return { ...withEach(game, inFull), files };
}

/** The game type with all that belongs to it, as the import reads it; nothing without a game type. */
async function exportGame(gameTypeId: string, page: string): Promise<{ gameType: GameType; text: string } | undefined> {
  const gameType = await GameTypes.findOne(gameTypeId);
  if (!gameType) return undefined;
  const elements = await elementsOfType(gameTypeId);
  const themeId = gameType.genericProperties.gameTypeTheme;
  const theme = themeId ? await Themes.findOne(themeId) : undefined;
  // Overlays without a tracker drop out here: flatMap turns their empty list into nothing.
  const trackerIds = elements.actions.flatMap(shownTrackers).flatMap(({ arItemId }) => arItemId ?? []);
  const game = {
    gameType: unbound(gameType),
    gameTypeProperties: elements.properties.map(unbound),
    gameTypeEvents: elements.triggers.map(unbound),
    gameTypeEventActions: elements.actions.map(unbound),
    theme: theme && unbound(theme),
    icons: await iconsOf(gameType, elements),
    trackers: (await ARItems.find({ _id: { in: trackerIds } })).map(unbound),
  };
  return { gameType, text: writeExportFile(withFullAddresses(game, page)) };
}

route('GET', '/admin/export/:gameTypeId/:userId', async ({ params, headers, user }) => {
  const caller = await user();
  // Being root isn't enough: the user id in the path must be the caller's own. This comes before
  // the search, so others don't learn whether a game type exists.
  refuseUnless(hasRole(caller, 'root') && caller?._id === params.userId, 403, 'Unauthorized action');
  // The page that led here gives the host for the files' addresses; without a referer, the
  // server's own address does.
  const found = await outsidePartitions(() =>
    exportGame(params.gameTypeId ?? '', headers.referer ?? serverRunning().server.url),
  );
  refuseUnless(!!found, 404, 'No application found for given ID');
  // An empty translation counts as missing, too, so the file is then named after the id and not
  // just ".json".
  const name = translatePrioritized(found.gameType.gameTypeName) || found.gameType._id;
  return { type: 'application/json', body: found.text, fileName: `${name}.json` };
});
