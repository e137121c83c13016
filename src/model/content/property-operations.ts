import { compareStructural } from 'mobx';
import { z } from 'zod';
import { refused, told } from '#core/i18n/refusals.ts';
import { translatePrioritized } from '#core/languages.ts';
import { mergedRecord } from '#core/merging.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { operation } from '#platform/shared/operation.ts';
import { record, scalar } from '#platform/shared/shapes.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { castPropertySettings } from './casting.ts';
import { inOrderOf, requireOwnElements } from './element-order.ts';
import { elementsOfType } from './elements.ts';
import { lockSize, refuseLonger } from './game-size.ts';
import { type Elements, namedInTexts, ownerOf, propertyInUse, rankingNeeds } from './in-use.ts';
import { ownGameType, partitionsLike } from './ownership.ts';
import { GameTypeProperties, type Property, type PropertySettings } from './properties.ts';
import {
  began,
  choice,
  flag,
  optional,
  orEmpty,
  orNull,
  type StoredRulesOf,
  schemasOf,
  shapesOf,
  text,
  texts,
} from './setting-rules.ts';
import type { Texts } from './texts.ts';

const propertySettings = {
  propertyDefault: orEmpty(orNull({ schema: z.union([z.string(), z.number(), z.boolean()]), shape: scalar })),
  propertyIconId: optional(text),
} satisfies StoredRulesOf<PropertySettings>;
/** The fields that authors set. */
export const propertyFields = {
  propertyName: orEmpty(texts),
  propertyDescription: optional(texts),
  propertyAppliesTo: optional(choice('player', 'game')),
  propertyDisplayUser: optional(flag),
  propertyAlert: optional(flag),
  propertyShowHighscore: optional(flag),
  genericProperties: optional({
    schema: z.object(schemasOf(propertySettings)),
    shape: record<PropertySettings>({}, shapesOf(propertySettings)),
  }),
} satisfies StoredRulesOf<Property, 'gameTypeId' | 'propertyType' | 'seq'>;
const changes = z.object(schemasOf(propertyFields));
const newProperty = changes.extend({
  gameTypeId: orNothing(id),
  propertyType: z.enum(['number', 'boolean', 'string']),
  propertyAppliesTo: z.enum(['player', 'game']),
});

/** Columns of the ranking, which has to fit a phone. */
const mostRanked = 3;

const refuseLongName = (name: Texts) =>
  refuseUnless(
    Object.values(name).every(({ length }) => length <= 12),
    302,
    told('admin_gametype_properties_name_long', {}, 'Name of your property cannot be longer than 12 characters'),
  );

const isTaken = (name: Texts, others: readonly Property[]) =>
  others.some(({ propertyName }) => compareStructural(propertyName, name));

const hasFullRanking = (properties: readonly Property[]) =>
  properties.filter(({ propertyShowHighscore }) => propertyShowHighscore).length >= mostRanked;

/** Refuses when an action shows or hides the ranking and this property is all that the ranking has. */
function refuseNeeded(property: Property, elements: Elements, reason: (trigger: string) => string): void {
  const action = rankingNeeds(property, elements);
  if (!action) return;
  const trigger = ownerOf(action, elements.triggers);
  const why = reason(translatePrioritized(trigger?.eventName));
  throw refused(302, told('admin_gametype_properties_ranking_needed', { event: namedInTexts(trigger) }, why));
}

export const addGameTypeProperty = operation('addGameTypeProperty', [newProperty], async (call, attributes) => {
  const { gameTypeId, propertyName, genericProperties = {}, ...fields } = attributes;
  const gameType = await ownGameType(call, gameTypeId ?? '');
  refuseUnless(!!gameType, 403, 'Unauthorized action - GameType not found or you are not authorized to edit it');
  refuseUnless(
    !!propertyName,
    422,
    told('admin_gametype_properties_name_error', {}, 'Name of your property cannot be empty'),
  );
  refuseLongName(propertyName);
  const others = await GameTypeProperties.find({ gameTypeId: gameType._id });
  refuseUnless(
    !isTaken(propertyName, others),
    302,
    told(
      'admin_gametype_properties_name_taken',
      {},
      'Unauthorized action - A property with the same name already exists',
    ),
  );
  refuseUnless(
    !fields.propertyShowHighscore || !hasFullRanking(others),
    302,
    told(
      'admin_gametype_properties_ranking_full',
      { most: mostRanked },
      'Unauthorized action - You can only add 3 properties to the Highscore overview - uncheck ranking',
    ),
  );
  await refuseLonger(gameType._id, attributes);
  const now = serverNow();
  return GameTypeProperties.insert({
    ...partitionsLike(gameType),
    ...fields,
    gameTypeId: gameType._id,
    propertyName,
    genericProperties: castPropertySettings(genericProperties, fields.propertyType),
    created: now,
    lastUpdated: now,
    version: 1,
  });
});

const changedProperty = changes.extend({ before: began(changes) });

/** What a save makes of the fields that authors set. */
function changesOf({ before, ...sent }: z.output<typeof changedProperty>, property: Property) {
  const { genericProperties, ...fields } = mergedRecord(sent, before, property, Object.keys(changes.shape));
  return {
    ...fields,
    propertyName: fields.propertyName ?? property.propertyName,
    // The property's type stays, whatever the form showed.
    ...(genericProperties && {
      genericProperties: castPropertySettings(genericProperties, property.propertyType),
    }),
  };
}

export const updateGameTypeProperty = operation(
  'updateGameTypeProperty',
  [id, changedProperty],
  async (call, propertyId, sent) => {
    const property = await GameTypeProperties.findOne(propertyId);
    refuseUnless(!!property, 404, `No property found for given ID ${propertyId}`);
    await requireRole(call, ['root', 'admin'], 403, 'updateGameTypeProperty - Unauthorized');
    const changed = changesOf(sent, property);
    const { propertyName: name, propertyShowHighscore: isRanked = property.propertyShowHighscore } = changed;
    refuseLongName(name);
    const elements = await elementsOfType(property.gameTypeId);
    const others = elements.properties.filter(({ _id }) => _id !== propertyId);
    refuseUnless(
      !isTaken(name, others),
      302,
      told('admin_gametype_properties_name_taken', {}, 'A property with the same name already exists'),
    );
    refuseUnless(!!(await ownGameType(call, property.gameTypeId)), 302, 'Unauthorized - not your location');

    refuseUnless(
      !isRanked || property.propertyShowHighscore || !hasFullRanking(others),
      302,
      told(
        'admin_gametype_properties_ranking_full',
        { most: mostRanked },
        'Unauthorized action - You can only add 3 properties to the Highscore overview',
      ),
    );
    const reason = (trigger: string) =>
      `You cannot 'unset' the Highscore Ranking field as long as there are actions that show or hide the Highscore overview. For example under the Trigger ${trigger}. Remove this action before.`;
    if (!isRanked) refuseNeeded(property, elements, reason);

    await refuseLonger(property.gameTypeId, { ...property, ...changed }, property);
    await GameTypeProperties.update(propertyId, draft => {
      Object.assign(draft, changesOf(sent, draft));
      draft.lastUpdated = serverNow();
      draft.version += 1;
    });
    return propertyId;
  },
);

export const removeGameTypeProperty = operation('removeGameTypeProperty', [id], async (call, propertyId) => {
  const property = await GameTypeProperties.findOne(propertyId);
  refuseUnless(!!property, 404, `No property found for given ID ${propertyId}`);
  // No action joins meanwhile that needs it.
  await lockSize(property.gameTypeId);
  const elements = await elementsOfType(property.gameTypeId);
  const use = propertyInUse(propertyId, elements);
  if (use) {
    const eventName = namedInTexts(use.trigger);
    const actionType = use.action ? { text: `admin_gametype_actions_${use.action.actionType}` as const } : '';
    throw refused(302, told(use.key, { eventName, actionType }));
  }
  refuseUnless(
    !!(await ownGameType(call, property.gameTypeId)),
    403,
    'Unauthorized action - GameType not found or you are not authorized to remove from it',
  );
  const reason = (trigger: string) =>
    `You cannot remove this property as long as there are actions that show or hide the Highscore overview. For example under the Trigger ${trigger}. Remove this action before you can remove this property.`;
  refuseNeeded(property, elements, reason);
  await GameTypeProperties.remove(propertyId);
});

export const changeGameTypePropertySequence = operation(
  'changeGameTypePropertySequence',
  [z.array(id)],
  async (call, ids) => {
    await requireRole(call, ['root', 'admin'], 403, 'Unauthorized sequence update - Property');
    if (!ids.length) return 'ok';
    await requireOwnElements(call, await GameTypeProperties.find({ _id: { in: ids } }));
    await GameTypeProperties.updateMany({ _id: { in: ids } }, inOrderOf(ids));
    return 'ok';
  },
);
