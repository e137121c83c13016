import { refused, told } from '#core/i18n/refusals.ts';
import { translatePrioritized } from '#core/languages.ts';
import { safeFileName } from '#core/texts.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { currentPartition, lock, outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { publication } from '#platform/server/publications.ts';
import { isKey } from '#platform/server/storage/file-storage.ts';
import { keyAt, storage } from '#platform/server/storage/storage.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { stage } from '#platform/shared/server-work.ts';
import { hasRole, hasRoleAnywhere, type User } from '#platform/shared/users.ts';
import { refuseUnless, requireRole, visibleRecords } from '../access.ts';
import { type Action, GameTypeEventActions } from '../content/actions.ts';
import { GameTypes } from '../content/game-types.ts';
import { namedInTexts } from '../content/in-use.ts';
import { shownTrackers } from '../content/shown-trackers.ts';
import { GameTypeEvents } from '../content/triggers.ts';
import { homeOf } from '../partitions.ts';
import { Groups } from '../places/groups.ts';
import { Games, type Location } from '../places/locations.ts';
import { groupsToPlay } from '../play/groups-to-play.server.ts';
import { published } from '../published.ts';
import { createARItem, getMindFileUrlForId, removeARItem, updateARItemMindFile } from './tracker-operations.ts';
import { type ARItem, ARItems } from './trackers.ts';

/** Whether the address is one of the system's own files: no other is ever fetched. */
async function isStored(address: string): Promise<boolean> {
  const key = keyAt(address);
  return !!key && isKey(key) && ((await storage().length(key)) ?? 0) > 0;
}

async function refuseTakenName(name: string): Promise<void> {
  const reason = told('admin_ar_name_taken', {}, 'AR Item with the same name already exists - choose a different name');
  // The staff see the trackers of all customers.
  const namesakes = await ARItems.find({ name }, { fields: ['_groupId'] });
  refuseUnless(!namesakes.some(other => homeOf(other) === currentPartition()), 302, reason);
}

createARItem.serve(async (call, typed, type, thumbnail, picture, width, height) => {
  await requireRole(call, ['root', 'admin'], 422, 'createARItem - Unauthorized');
  const name = safeFileName(typed ?? '');
  refuseUnless(name !== '', 422, 'Name of your application cannot be empty');
  refuseUnless(!!picture, 422, 'URL of Tracker image cannot be empty');
  refuseUnless((typed ?? '').length <= 14, 302, 'Name cannot be longer than 14 characters');
  await refuseTakenName(name);
  refuseUnless(await isStored(picture), 404, 'Tracker Image not found');
  // Somebody may have taken the name while the storage was asked.
  await lock(`trackers ${currentPartition()}`);
  await refuseTakenName(name);
  const now = new Date(serverNow());
  return ARItems.insert({
    name,
    type,
    trackerImage: picture,
    ...(width && { trackerImageWidth: width }),
    ...(height && { trackerImageHeight: height }),
    ...(thumbnail && { trackerThumb: thumbnail }),
    status: 'NEW',
    createdAt: now,
    lastUpdated: now,
  });
});

const showsTracker = (trackerId: string) => (action: Action) =>
  shownTrackers(action).some(({ arItemId }) => arItemId === trackerId);

async function actionShowing(trackerId: string): Promise<Action | undefined> {
  const withOverlays = await GameTypeEventActions.find({
    or: [{ 'genericProperties.ar': { not: null } }, { 'genericProperties.pages': { not: null } }],
  });
  return withOverlays.find(showsTracker(trackerId));
}

/** The first place that shows the tracker: a Location, or a group that is planned or still played. */
async function placeShowing(
  trackerId: string,
): Promise<{ place: string; event: ReturnType<typeof namedInTexts> } | undefined> {
  const found = (place: string, { actions, events }: Location) => {
    const action = actions.find(showsTracker(trackerId));
    const trigger = events.find(({ _id }) => _id === action?.gameTypeEventId);
    return action && { place, event: namedInTexts(trigger) };
  };
  for await (const location of oneByOne(Games, { archived: { not: true } }, { limit: 10 })) {
    const shown = found(translatePrioritized(location.gameName), location);
    if (shown) return shown;
  }
  for await (const { groupName, game } of groupsToPlay()) {
    const shown = found(groupName, game);
    if (shown) return shown;
  }
  return undefined;
}

async function refuseUsedTracker(trackerId: string): Promise<void> {
  const action = await actionShowing(trackerId);
  if (action) {
    const gameType = translatePrioritized((await GameTypes.findOne(action.gameTypeId))?.gameTypeName);
    const found = await GameTypeEvents.findOne(action.gameTypeEventId);
    const trigger = translatePrioritized(found?.eventName);
    const example = `on the Application '${gameType}', on trigger '${trigger}' on the action with type ${action.actionType}`;
    const reason = `Tracker is still in use and can therefore not be removed. For example ${example}.`;
    throw refused(403, told('admin_ar_in_use', { gameType, event: namedInTexts(found) }, reason));
  }
  const shown = await placeShowing(trackerId);
  if (shown) throw refused(403, told('admin_ar_in_use_at', shown));
}

removeARItem.serve(async (call, trackerId) => {
  await requireRole(call, ['root', 'admin'], 403, 'removeARItem - Unauthorized');
  if (!(await stage(() => ARItems.count({ _id: trackerId })))) return 0;
  // The staff's own games may show the tracker, too.
  await outsidePartitions(() => refuseUsedTracker(trackerId));
  return stage(() => ARItems.remove(trackerId));
});

updateARItemMindFile.serve(async (call, trackerId, mindFileUrl, rating, width, height) => {
  await requireRole(call, ['root', 'admin'], 403, 'updateARItemMindFile - Unauthorized');
  return ARItems.updateMany({ _id: trackerId }, tracker => {
    Object.assign(tracker, { mindFileUrl, rating, status: 'COMPLETED' });
    if (width && height) Object.assign(tracker, { trackerImageWidth: width, trackerImageHeight: height });
  });
});

/** A tracker that a group's game shows. The game may be another customer's, who shared it: its trackers stay there. */
async function trackerInPlay({ groupId }: User, trackerId: string): Promise<ARItem | undefined> {
  const group = groupId ? await Groups.findOne(groupId) : undefined;
  const isShown = group?.game.actions.some(showsTracker(trackerId)) || (await actionShowing(trackerId));
  return isShown ? outsidePartitions(() => ARItems.findOne(trackerId)) : undefined;
}

getMindFileUrlForId.serve(async (call, trackerId) => {
  const user = await call.user();
  const mayAsk = hasRole(user, 'root', 'admin', 'group') || hasRoleAnywhere(user, 'gameleader');
  refuseUnless(!!user && mayAsk, 403, 'getMindFileUrlForId - Unauthorized');
  const tracker = (await ARItems.findOne(trackerId)) ?? (await trackerInPlay(user, trackerId));
  refuseUnless(!!tracker, 404, 'getMindFileUrlForId - NOT FOUND');
  const { mindFileUrl, trackerImageWidth, trackerImageHeight } = tracker;
  return { mindFileUrl, trackerImageWidth, trackerImageHeight };
});

publication(published.ARItems, { partition: orNothing(id) }, ({ user }, { partition: named }) => {
  const within = hasRole(user, 'root', 'admin') && visibleRecords(user, named);
  return within ? [ARItems.query(within, { fields: { without: ['_groupId'] } })] : [];
});
