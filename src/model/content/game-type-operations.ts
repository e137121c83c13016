import { compareStructural } from 'mobx';
import { z } from 'zod';
import { told } from '#core/i18n/refusals.ts';
import { mergedRecord } from '#core/merging.ts';
import { id } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Call } from '#platform/shared/operation.ts';
import { operation } from '#platform/shared/operation.ts';
import { serverWork } from '#platform/shared/server-work.ts';
import { record } from '#platform/shared/shapes.ts';
import { hasRole } from '#platform/shared/users.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { tagToStore } from '../office/billing-tags.ts';
import { refuseForeignTheme } from '../office/theme-operations.ts';
import { customerOf, homeOf, TrovelRoot } from '../partitions.ts';
import { emailSettings, endOfGameEmailKeys } from './end-of-game-email.ts';
import {
  type EndOfGameEmailSettings,
  type GameType,
  type GameTypeSettings,
  GameTypes,
  mostLetters,
} from './game-types.ts';
import { fileInfo } from './media-schemas.ts';
import { file } from './media-shapes.ts';
import { ownGameType } from './ownership.ts';
import {
  began,
  choice,
  flag,
  known,
  links,
  listOf,
  number,
  optional,
  orEmpty,
  orNull,
  type RulesOf,
  type StoredRulesOf,
  schemasOf,
  shapesOf,
  text,
  texts,
  type Whole,
} from './setting-rules.ts';
import { type Texts, withSomeOf } from './texts.ts';

/** The settings that the form of a game type sends. The other ones of the end-of-game mail have a checked operation. */
const sentSettings = {
  gameTypeIconId: text,
  gameTypePlayerIconId: orNull(text),
  gameTypePlayerIconSize: orNull(number),
  gameTypeMinPlayers: number,
  gameTypeMaxPlayers: number,
  gameTypeAccountCreation: choice('admin'),
  gameTypeMessageMode: text,
  gameTypeTheme: text,
  gameTypeLanguages: listOf(text),
  gameTypeNoGps: flag,
  gameTypeOverlayImage: { schema: fileInfo, shape: file },
  gameTypeHideCamera: flag,
  gameTypeSwitchInbox: flag,
  gameTypeChatButton: texts,
  gameTypeAssignmentButton: texts,
  gameTypeBillingTag: text,
  gameTypeSendEndEmail: flag,
} satisfies RulesOf<GameTypeSettings, Exclude<keyof EndOfGameEmailSettings, 'gameTypeSendEndEmail'>>;
const settings = known(sentSettings).schema;

/** All settings of a game type, as it and its copies hold them. */
export const gameTypeSettings = record<GameTypeSettings>({}, shapesOf({ ...sentSettings, ...emailSettings }));

/** The fields that authors set. */
export const gameTypeFields = {
  gameTypeName: orEmpty(texts),
  gameTypeDescription: optional(texts),
  gameTypeLinks: optional(links),
  gameTypePublic: optional(flag),
  gameTypePublicUsers: optional(listOf({ ...text, schema: id })),
  gameTypePushToAll: optional(flag),
  genericProperties: optional({ schema: settings, shape: gameTypeSettings }),
} satisfies StoredRulesOf<GameType>;
const sentGameType = z.object(schemasOf(gameTypeFields));

/** What the form of a game type sends. It has no fields for the numbers of players. */
export type SentGameType = Whole<Omit<z.input<typeof sentGameType>, 'genericProperties'>> & {
  genericProperties: Whole<Omit<z.output<typeof settings>, 'gameTypeMinPlayers' | 'gameTypeMaxPlayers'>>;
};

/** Lets the partitions of these accounts see a new game type. */
export const shareNewGameType = serverWork<[gameTypeId: string, userIds: readonly string[]]>('shareNewGameType');
/** With whom a game type was shared, and in which look. */
export interface Sharing {
  userIds: readonly string[];
  themeId?: string;
}
/** Makes a game type's partitions, and those of its look, follow the accounts with which it is shared now. */
export const shareGameType = serverWork<[gameTypeId: string, before: Sharing]>('shareGameType');

/** A name that is stored already may stay, so that others can be changed. */
const refuseLongName = (name: Texts, stored: Texts = {}) =>
  refuseUnless(
    Object.entries(name).every(([language, text]) => text.length <= mostLetters || text === stored[language]),
    302,
    `Name cannot be longer than ${mostLetters} characters`,
  );

/** Whether the customer has a game type of this name. Games of others, or shared by them, don't count. */
export async function isTaken(name: Texts, home: string | undefined, gameTypeId?: string): Promise<boolean> {
  const others = await GameTypes.find(withSomeOf('gameTypeName', name), { fields: ['gameTypeName', '_groupId'] });
  return others.some(
    other => other._id !== gameTypeId && homeOf(other) === home && compareStructural(other.gameTypeName, name),
  );
}

async function withBillingTag(
  sent: GameTypeSettings,
  stored?: GameTypeSettings,
  customer?: string,
): Promise<GameTypeSettings> {
  const { gameTypeBillingTag: typed } = sent;
  const tag = typed && (await tagToStore(typed, { stored: stored?.gameTypeBillingTag, customer }));
  return tag === typed ? sent : { ...sent, gameTypeBillingTag: tag };
}

const nameTaken = (reason: string) => told('admin_gametype_name_taken', {}, reason);

export const addGameType = operation('addGameType', [sentGameType], async (call, attributes) => {
  const { gameTypeName, gameTypePublicUsers = [], genericProperties = {}, ...fields } = attributes;
  const user = await requireRole(call, ['root', 'admin'], 422, 'addGameType - Unauthorized');
  const isRoot = hasRole(user, 'root');
  refuseUnless(!!gameTypeName, 422, 'Name of your application cannot be empty');
  refuseLongName(gameTypeName);
  refuseUnless(
    !(await isTaken(gameTypeName, user.group)),
    302,
    nameTaken('An application with the same name already exists'),
  );
  refuseUnless(!fields.gameTypePublic || isRoot, 302, 'Unauthorized update public state of application');
  await refuseForeignTheme(genericProperties.gameTypeTheme);

  const now = serverNow();
  const gameTypeId = await GameTypes.insert({
    ...fields,
    gameTypeName,
    ...(isRoot && { gameTypePublicUsers }),
    genericProperties: await withBillingTag(genericProperties),
    created: now,
    lastUpdated: now,
    version: 1,
    user: user._id,
  });
  if (isRoot) await shareNewGameType(gameTypeId, gameTypePublicUsers);
  return gameTypeId;
});

/** While the mail is on, its settings stay as its own operation stored them; when it is off they go. */
function withStoredEmail(sent: GameTypeSettings, stored: GameTypeSettings): GameTypeSettings {
  const { gameTypeSendEndEmail: isOn } = sent;
  const kept = isOn ? endOfGameEmailKeys.map(key => [key, stored[key]]) : [];
  const others = Object.entries(sent).filter(([key]) => !endOfGameEmailKeys.some(one => one === key));
  return { ...Object.fromEntries([...others, ...kept]), ...(isOn === false && { gameTypeSendEndEmail: false }) };
}

const changedGameType = sentGameType.extend({ before: began(sentGameType) });

export const updateGameType = operation('updateGameType', [id, changedGameType], async (call, gameTypeId, changed) => {
  const { before, ...attributes } = changed;
  const { gameTypeName, gameTypePublic, genericProperties } = attributes;
  const gameType = await GameTypes.findOne(gameTypeId);
  refuseUnless(!!gameType, 404, 'No application found for given ID');
  const name = gameTypeName ?? gameType.gameTypeName;
  refuseLongName(name, gameType.gameTypeName);
  refuseUnless(
    !(await isTaken(name, homeOf(gameType), gameTypeId)),
    302,
    nameTaken('Another application with the same name already exists'),
  );
  await requireOwner(call, gameTypeId);
  const user = await call.user();
  const isRoot = hasRole(user, 'root');
  refuseUnless(!gameTypePublic || isRoot, 302, 'Unauthorized update public state of application');
  await refuseForeignTheme(genericProperties?.gameTypeTheme, gameType.genericProperties.gameTypeTheme);

  const isShared = isRoot && user?.group === TrovelRoot;
  const customer = isRoot ? customerOf(gameType) : undefined;
  const sent = genericProperties && (await withBillingTag(genericProperties, gameType.genericProperties, customer));
  // The game type as it stood under the lock: somebody else may just have shared it.
  const sharedBefore = await GameTypes.update(gameTypeId, draft => {
    const sharing: Sharing = {
      userIds: [...(draft.gameTypePublicUsers ?? [])],
      themeId: draft.genericProperties.gameTypeTheme,
    };
    const { genericProperties: stored } = draft;
    const now = mergedRecord(
      { ...attributes, genericProperties: sent },
      before,
      draft,
      Object.keys(sentGameType.shape),
    );
    const { gameTypePublic: isPublic, gameTypePublicUsers = [], genericProperties: settings, ...fields } = now;
    Object.assign(draft, fields, isShared && { gameTypePublicUsers });
    if (isShared && isPublic !== undefined) draft.gameTypePublic = isPublic;
    draft.gameTypeName = now.gameTypeName ?? name;
    if (settings) draft.genericProperties = withStoredEmail(settings, stored);
    draft.lastUpdated = serverNow();
    draft.version += 1;
    return sharing;
  });
  if (isShared && sharedBefore) await shareGameType(gameTypeId, sharedBefore);
  return gameTypeId;
});

async function requireOwner(call: Call, gameTypeId: string): Promise<void> {
  refuseUnless(!!(await ownGameType(call, gameTypeId)), 302, 'Unauthorized - not your application');
}

const notFound = 'Unauthorized action - GameType / GameTypeEvent not found or you are not authorized to edit it';

/** An image to play on, for games without the players' positions. */
export const updateGameTypeOverlayImage = operation(
  'updateGameTypeOverlayImage',
  [id, fileInfo],
  async (call, gameTypeId, image) => {
    refuseUnless(!!(await ownGameType(call, gameTypeId)), 403, notFound);
    return GameTypes.updateMany({ _id: gameTypeId }, draft => {
      draft.genericProperties.gameTypeNoGps = true;
      draft.genericProperties.gameTypeOverlayImage = image;
      draft.lastUpdated = serverNow();
      draft.version += 1;
    });
  },
);

export const removeGameTypeOverlayImage = operation('removeGameTypeOverlayImage', [id], async (call, gameTypeId) => {
  refuseUnless(!!(await ownGameType(call, gameTypeId)), 403, notFound);
  return GameTypes.updateMany({ _id: gameTypeId }, draft => {
    delete draft.genericProperties.gameTypeOverlayImage;
    draft.lastUpdated = serverNow();
    draft.version += 1;
  });
});

export const removeGameType = operation('removeGameType', [id], async (call, gameTypeId) => {
  await requireOwner(call, gameTypeId);
  await GameTypes.remove(gameTypeId);
});

export const removeGameTypePlayerIcon = operation('removeGameTypePlayerIcon', [id], async (call, gameTypeId) => {
  await requireOwner(call, gameTypeId);
  await GameTypes.update(gameTypeId, draft => {
    draft.genericProperties.gameTypePlayerIconId = null;
    draft.genericProperties.gameTypePlayerIconSize = null;
    draft.version += 1;
  });
});
