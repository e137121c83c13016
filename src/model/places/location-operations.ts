import { compareStructural } from 'mobx';
import { z } from 'zod';
import { told } from '#core/i18n/refusals.ts';
import { mergedOver } from '#core/merging.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import { hasRole } from '#platform/shared/users.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { elementsOfType } from '../content/elements.ts';
import { GameTypes } from '../content/game-types.ts';
import { withOwnReceivers } from '../content/own-receivers.ts';
import {
  began,
  flag,
  links,
  listOf,
  optional,
  orEmpty,
  orNull,
  route,
  type StoredRulesOf,
  schemasOf,
  text,
  texts,
  type Whole,
} from '../content/setting-rules.ts';
import { withSomeOf } from '../content/texts.ts';
import { tagToStore } from '../office/billing-tags.ts';
import { countForAuthors } from '../office/daily-use.ts';
import { refuseForeignIcon } from '../office/icon-operations.ts';
import { Icons } from '../office/icons.ts';
import { customerOf, homeOf } from '../partitions.ts';
import { gameOfType } from './copy-model.ts';
import { Games, type Location } from './locations.ts';

export const noLocation = 'No Location found for given ID';

/** A point on the map, with whatever the place search told beside it. */
export const point = z.looseObject({ lat: z.number().min(-90).max(90), lng: z.number() });
const perLanguage = texts.schema;
const emptyForNone = orNothing(z.string()).transform(given => given || null);

const newLocation = z.object({
  gameTypeId: id,
  gameName: orNothing(perLanguage),
  gameDescription: perLanguage.optional(),
  gameCenterLatLng: orNothing(point).transform(given => given ?? undefined),
  gameIconId: emptyForNone,
  gameBillingTag: emptyForNone,
});

export const addGame = operation(
  'addGame',
  [newLocation],
  async (call, { gameTypeId, gameBillingTag, gameName, ...own }) => {
    const user = await requireRole(call, ['root', 'admin'], 403, 'addGame - Unauthorized');
    refuseUnless(!!gameName && Object.keys(gameName).length > 0, 422, 'Name of your location cannot be empty');
    // A Location out of use stays until its groups are forgotten, and its customer doesn't see it: its name is free.
    const sameText = { ...withSomeOf('gameName', gameName), archived: { not: true } };
    const others = await Games.find(sameText, { fields: ['gameName', '_groupId'] });
    const isTaken = others.some(other => homeOf(other) === user.group && compareStructural(other.gameName, gameName));
    refuseUnless(!isTaken, 302, told('admin_rollout_name_taken', {}, 'A Location with the same name already exists'));
    const gameType = await GameTypes.findOne(gameTypeId);
    refuseUnless(!!gameType, 404, 'No application found for given ID');
    await refuseForeignIcon(own.gameIconId);
    await countForAuthors('games', user, 1);

    const inherited = [gameType.genericProperties.gameTypeBillingTag];
    const tag = await tagToStore(gameBillingTag, { inherited });
    const now = serverNow();
    const gameId = await Games.insert({
      ...gameOfType(gameType, await elementsOfType(gameTypeId)),
      genericProperties: withOwnReceivers(gameType.genericProperties, gameType, user.group),
      ...own,
      gameName,
      gameDescription: own.gameDescription ?? gameType.gameTypeDescription,
      ...(tag && { gameBillingTag: tag }),
      user: user._id,
      created: now,
      lastUpdated: now,
    });
    await giveIcon(own.gameIconId, gameId);
    call.server?.log('Added Location', { gameId });
    return gameId;
  },
);

async function giveIcon(iconId: string | null, gameId: string): Promise<void> {
  if (!iconId) return;
  await Icons.update(iconId, icon => {
    icon.gameId = gameId;
  });
}

/** The fields that a Location has from its game type. */
type TakenOver = Exclude<keyof ReturnType<typeof gameOfType>, 'gameLanguages' | 'gameLinks'>;
/** The fields that change on the Location's map. */
type OnTheMap = 'gameCenterLatLng';

/** The fields that authors set. */
export const locationFields = {
  gameName: optional(texts),
  gameDescription: optional(texts),
  lobbySupport: optional(flag),
  gameLinks: optional(links),
  gameLanguages: optional(listOf(text)),
  gameGPX: orEmpty(orNull(route)),
  gameIconId: { ...orNull(text), schema: emptyForNone },
  gameBillingTag: orEmpty(text),
} satisfies StoredRulesOf<Location, TakenOver | OnTheMap | 'apiSettings' | 'archived'>;
const changedLocation = z.object(schemasOf(locationFields));

/** What the form of a Location sends. */
export type SentLocation = Whole<z.input<typeof changedLocation>>;

export const updateGame = operation(
  'updateGame',
  [id, changedLocation.extend({ before: began(changedLocation) })],
  async (call, gameId, { before, gameBillingTag, ...fields }) => {
    const user = await requireRole(call, ['root', 'admin'], 403, 'updateGame - Unauthorized');
    const location = await Games.findOne(gameId);
    refuseUnless(!!location, 404, noLocation);
    await refuseForeignIcon(fields.gameIconId, location.gameIconId);
    const customer = hasRole(user, 'root') ? customerOf(location) : undefined;
    const tag = await tagToStore(gameBillingTag, { stored: location.gameBillingTag, customer });
    await Games.update(gameId, draft => {
      Object.assign(draft, mergedOver(fields, before, draft, Object.keys(changedLocation.shape)));
      draft.lastUpdated = serverNow();
      if (before && gameBillingTag === before.gameBillingTag) return;
      if (tag) draft.gameBillingTag = tag;
      else if (gameBillingTag !== undefined) delete draft.gameBillingTag;
    });
    if (fields.gameIconId !== location.gameIconId) await giveIcon(fields.gameIconId, gameId);
    call.server?.log('Updated Location', { gameId });
    return gameId;
  },
);

export const updateGameApiSettings = operation(
  'updateGameApiSettings',
  [id, z.record(z.string(), z.unknown())],
  async (call, gameId, apiSettings) => {
    await requireRole(call, ['root', 'admin'], 403, 'updateGame - Unauthorized');
    const isDone = await Games.update(gameId, draft => {
      Object.assign(draft, { apiSettings, lastUpdated: serverNow() });
      return true;
    });
    refuseUnless(!!isDone, 404, noLocation);
    return gameId;
  },
);

export interface LocationCount {
  gameCount: number;
  /**
   * Some are of no game type that their customer sees: it was removed, or is no longer shared. Told of all Locations alone;
   * servers of the version before don't tell.
   */
  hasUntyped?: boolean;
}

/** How many Locations the caller sees, or how many of them play one game type; for the staff, of one customer. */
export const gameCount = serverOperation('gameCount', [orNothing(id), orNothing(id)], answers<LocationCount>());
