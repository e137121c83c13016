import { i18n } from '#core/i18n/i18n.ts';
import { cancelJob, job } from '#platform/server/jobs.ts';
import { currentPartition, inPartition } from '#platform/server/partitions-and-locks.ts';
import { partsOf } from '#platform/server/portions.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { newId } from '#platform/shared/running.ts';
import { stage } from '#platform/shared/server-work.ts';
import { hasRole } from '#platform/shared/users.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { withOwnTag } from '../office/billing-tags.ts';
import { countForAuthors } from '../office/daily-use.ts';
import { Icons } from '../office/icons.ts';
import { partitionsOf } from '../partitions.ts';
import { Games } from '../places/locations.ts';
import { GameTypeEventActions } from './actions.ts';
import { type CopiedIds, copiedName, copyElements, elementsOf, repointLocation, unbound } from './copying.ts';
import { duplicateEventsListForGameType, duplicateGameType } from './copying-operations.ts';
import { elementsOfType } from './elements.ts';
import { lockSize, refuseTooLarge, refuseTooLong } from './game-size.ts';
import { isTaken } from './game-type-operations.ts';
import { type GameType, type GameTypeSettings, GameTypes, mostLetters } from './game-types.ts';
import type { Elements } from './in-use.ts';
import { withOwnReceivers } from './own-receivers.ts';
import { ownGameType, partitionsLike } from './ownership.ts';
import { GameTypeProperties } from './properties.ts';
import type { Texts } from './texts.ts';
import { GameTypeEvents } from './triggers.ts';

/** Actions that are stored together; others have their turn before the next ones. */
const atOnce = 200;

/** Removes the actions of a copy that was broken off before it had its triggers. */
const dropUnfinished = job<string[]>('drop unfinished copy', triggerIds =>
  GameTypeEventActions.remove({ gameTypeEventId: { in: triggerIds } }),
);
const longestCopyMs = 60 * 60 * 1000;

/**
 * Stores copies of elements in a game type, in the stages of a call. Nobody sees actions without a trigger, so these come
 * first, in portions. All else is stored at once, with what `complete` adds.
 */
async function storeCopies(
  elements: Elements,
  gameType: Pick<GameType, '_id' | '_groupId'>,
  complete: (ids: CopiedIds) => Promise<void> = async () => {},
): Promise<void> {
  const gameTypeId = gameType._id;
  const refuseUnlessFits = async (actionsToCome: number) =>
    refuseTooLarge({
      triggers: elements.triggers.length + (await GameTypeEvents.count({ gameTypeId })),
      actions: actionsToCome + (await GameTypeEventActions.count({ gameTypeId })),
    });
  await stage(() => refuseUnlessFits(elements.actions.length));
  const { ids, properties, triggers, actions } = copyElements(elements, gameTypeId, newId);
  const home = partitionsLike(gameType);
  const triggerIds = triggers.map(({ _id }) => _id);
  const unfinished = `unfinished copy ${newId(GameTypes.name)}`;
  await stage(() => dropUnfinished.schedule(unfinished, new Date(serverNow() + longestCopyMs), triggerIds));
  try {
    for (const some of partsOf(actions, atOnce)) {
      await stage(
        async () => void (await GameTypeEventActions.insertMany(some.map(action => ({ ...action, ...home })))),
      );
    }
    await stage(async () => {
      refuseUnless(await cancelJob(unfinished), 500, 'This took the server too long. Nothing was copied.');
      // Other copies may have been stored meanwhile.
      await lockSize(gameTypeId);
      await refuseUnlessFits(0);
      await GameTypeProperties.insertMany(properties.map(property => ({ ...property, ...home })));
      await GameTypeEvents.insertMany(triggers.map(trigger => ({ ...trigger, ...home })));
      await complete(ids);
    });
  } catch (refusal) {
    await stage(() => dropUnfinished.schedule(unfinished, new Date(serverNow()), triggerIds));
    throw refusal;
  }
}

/** What tells a copy's name from all others: "copy" in the copier's language, with a number for further copies. */
async function freeMark(name: Texts, language: string): Promise<string> {
  const word: string = i18n.__('admin_nav_copy', {}, language);
  const home = currentPartition() ?? undefined;
  let mark = word;
  for (let copies = 2; await isTaken(copiedName(name, mark, mostLetters), home); copies++) mark = `${word} ${copies}`;
  return mark;
}

/** The longest name of a Location that its form takes. */
const mostLocationLetters = 28;

interface CopyOptions {
  language: string;
  /** The account that owns the copy. */
  user: string;
  skipIcons: boolean;
  withLocations: boolean;
}

/** Copies a game type into the partition that is bound. */
async function copyGameType(
  source: GameType,
  { language, user, skipIcons, withLocations }: CopyOptions,
): Promise<void> {
  const { _id: sourceId, ...copy } = unbound(source);
  const elements = await elementsOfType(sourceId);
  refuseTooLong(elements);
  const gameTypeId = newId(GameTypes.name);
  await storeCopies(elements, { _id: gameTypeId }, async ids => {
    // Copies are told apart by their names.
    const name = Object.keys(copy.gameTypeName).length ? copy.gameTypeName : { [language]: '' };
    const mark = await freeMark(name, language);
    const gameTypeName = copiedName(name, mark, mostLetters);
    const ofCustomer = (settings: GameTypeSettings) =>
      withOwnReceivers(settings, source, currentPartition() ?? undefined);
    const genericProperties = ofCustomer(await withOwnTag(copy.genericProperties));
    await GameTypes.insert({ ...copy, genericProperties, _id: gameTypeId, gameTypeName, user });
    if (withLocations) {
      for (const location of await Games.find({ gameTypeId: sourceId })) {
        const gameName = copiedName(location.gameName, mark, mostLocationLetters);
        const placed = repointLocation(location, gameTypeId, ids);
        await Games.insert({ ...placed, genericProperties: ofCustomer(placed.genericProperties), gameName, user });
      }
    }
    if (!skipIcons) {
      await Icons.updateMany({ gameTypeIds: { has: sourceId } }, icon => {
        icon.gameTypeIds = [...(icon.gameTypeIds ?? []), gameTypeId];
      });
    }
  });
}

duplicateGameType.serve(async (call, gameTypeId, language, forGroup, skipIcons, duplicateGames) => {
  const user = await requireRole(call, ['root', 'admin'], 422, 'duplicateGameType - Unauthorized');
  const isRoot = hasRole(user, 'root');
  refuseUnless(!duplicateGames || isRoot, 422, 'duplicateGameType Games - Unauthorized');
  const found = await GameTypes.findOne(gameTypeId);
  refuseUnless(!!found, 404, 'No application found for given ID');
  const { gameTypePublicUsers, gameTypePublic, ...source } = found;
  const options = {
    language,
    user: user._id,
    skipIcons: skipIcons ?? false,
    withLocations: duplicateGames ?? false,
  };
  await stage(() => countForAuthors('games', user, 1));
  const copy = () => copyGameType(isRoot ? { ...source, gameTypePublic } : source, options);
  if (isRoot && forGroup) {
    refuseUnless(partitionsOf(found).includes(forGroup), 400, 'Cannot duplicate for non-owning user');
    await inPartition(forGroup, copy);
  } else {
    await copy();
  }
  return true;
});

duplicateEventsListForGameType.serve(async (call, gameTypeId, triggerIds) => {
  const gameType = await ownGameType(call, gameTypeId);
  refuseUnless(!!gameType, 403, 'Unauthorized action - GameType not found or you are not authorized to edit it');
  let elements: Elements | undefined;
  // A call that comes again finds its own copies beside these.
  const chosen = await stage(async () => {
    // Reading a large game to find that it can't grow would keep others waiting.
    const present = await GameTypeEvents.count({ gameTypeId });
    refuseTooLarge({ triggers: present + (triggerIds?.length ? new Set(triggerIds).size : present) });
    elements = await elementsOfType(gameTypeId);
    const ids = triggerIds?.length ? triggerIds : elements.triggers.map(({ _id }) => _id);
    refuseTooLong(elements, elementsOf(ids, elements));
    return ids;
  });
  await storeCopies(elementsOf(chosen, elements ?? (await elementsOfType(gameTypeId))), gameType);
});
