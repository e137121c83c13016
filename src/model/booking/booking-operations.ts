import { z } from 'zod';
import { told } from '#core/i18n/refusals.ts';
import { mergedOver } from '#core/merging.ts';
import { id, orNothing, text } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { type Filter, replaceWith } from '#platform/shared/documents.ts';
import { answers, type Call, operation, serverOperation } from '#platform/shared/operation.ts';
import { serverWork } from '#platform/shared/server-work.ts';
import { record } from '#platform/shared/shapes.ts';
import { hasRole, type User } from '#platform/shared/users.ts';
import { refuseUnless, requireRole } from '../access.ts';
import * as rules from '../content/setting-rules.ts';
import { refuseForeignIcon } from '../office/icon-operations.ts';
import { customerOf } from '../partitions.ts';
import { groupSettings } from '../places/group-request.ts';
import { noLocation } from '../places/location-operations.ts';
import { Games } from '../places/locations.ts';
import { type BookedGroupSettings, type GameSetting, GameSettings } from './booking.ts';

const template = z.union([z.string(), z.number()]);

/** The settings of the groups that are made for bookings. */
const bookedGroup = {
  ...groupSettings,
  groupNamePrefix: rules.text,
  groupDayCount: rules.number,
  groupSendEmail: rules.flag,
  groupGPX: rules.orNull(rules.route),
  groupValidity: rules.choice('until', 'onetime_until'),
  groupGameName: rules.texts,
  groupGameDescription: rules.texts,
  groupGameLinks: rules.links,
  groupMailTemplate: {
    schema: z.object({ templateId: z.record(z.string(), template).optional() }),
    shape: record<NonNullable<BookedGroupSettings['groupMailTemplate']>>({}),
  },
} satisfies rules.RulesOf<BookedGroupSettings>;

/** The fields that people set. */
export const gameSettingFields = {
  gameTypeId: rules.text,
  gameId: rules.text,
  experienceId: rules.text,
  experienceName: rules.text,
  experienceRateId: rules.text,
  experienceRateName: rules.text,
  gameSettings: rules.known(bookedGroup),
} satisfies rules.RulesOf<GameSetting, 'supplier' | 'partition' | 'isDuplicate'>;
const gameSetting = rules.known(gameSettingFields).schema;
type SentSetting = z.output<typeof gameSetting>;

/** The settings of the caller's customer; the staff reach all. */
export const within = (user: User): Filter<GameSetting> =>
  hasRole(user, 'root') ? {} : { partition: user.group ?? '' };

const requireAdmin = (call: Call, what: string) =>
  requireRole(call, ['root', 'admin'], 403, `${what} GameSettings - Unauthorized`);

/** The record as it is stored, under the customer of its Location. */
async function settingOf({ gameId = '', ...sent }: SentSetting): Promise<Omit<GameSetting, '_id'>> {
  const location = await Games.findOne(gameId);
  refuseUnless(!!location, 404, told('admin_gametype_apisettings_location_missing', {}, noLocation));
  return { ...sent, supplier: 'BOKUN', gameId, partition: customerOf(location) };
}

export const findGameSettings = operation('findGameSettings', [], async call =>
  GameSettings.find(within(await requireAdmin(call, 'Find'))),
);

export const findGameSettingsById = operation('findGameSettingsById', [id], async (call, gameId) => {
  const user = await requireAdmin(call, 'Find');
  refuseUnless(!!(await Games.findOne(gameId)), 404, noLocation);
  return GameSettings.find({ ...within(user), gameId });
});

/** Notes that the operator knows a customer, because the staff have made settings there. */
export const knowCustomer = serverWork<[customer: string | undefined]>('knowCustomer');

export const addGameSetting = operation('addGameSetting', [gameSetting], async (call, sent) => {
  const user = await requireAdmin(call, 'Find');
  await refuseForeignIcon(sent.gameSettings?.groupIconId);
  const setting = await settingOf(sent);
  if (hasRole(user, 'root')) await knowCustomer(setting.partition);
  return GameSettings.insert({ ...setting, created: serverNow() });
});

const changedSetting = (gameSetting as z.ZodType<SentSetting, Partial<GameSetting>>).and(
  z.object({ before: rules.began(gameSetting) }),
);

export const updateGameSetting = operation(
  'updateGameSetting',
  [changedSetting, id],
  async (call, given, settingsId) => {
    const user = await requireAdmin(call, 'Find');
    const stored = await GameSettings.findOne({ ...within(user), _id: settingsId });
    const { before, ...typed } = given;
    const merged = mergedOver(typed, before, stored ?? {}, Object.keys(gameSettingFields));
    // The form shows a number of days also where none is stored.
    const { groupDayCount } = typed.gameSettings ?? {};
    const sent =
      groupDayCount === undefined ? merged : { ...merged, gameSettings: { groupDayCount, ...merged.gameSettings } };
    const setting = await settingOf(sent);
    const { gameId, experienceId = null, experienceRateId = null } = setting;
    const twin = await GameSettings.findOne({ _id: { not: settingsId }, gameId, experienceId, experienceRateId });
    refuseUnless(
      !twin,
      404,
      told(
        'admin_gametype_apisettings_taken',
        {},
        'Unable to save this setting multiple times, change the Location, Bokun Experience ir Bokun Experience Rate',
      ),
    );
    await refuseForeignIcon(sent.gameSettings?.groupIconId, stored?.gameSettings?.groupIconId);
    if (hasRole(user, 'root')) await knowCustomer(setting.partition);
    return GameSettings.updateMany({ ...within(user), _id: settingsId }, draft => {
      const { created } = draft;
      replaceWith(draft, { ...setting, ...(created !== undefined && { created }), isDuplicate: false });
    });
  },
);

export const removeGameSetting = operation('removeGameSetting', [id], async (call, settingId) =>
  GameSettings.remove({ ...within(await requireAdmin(call, 'Remove')), _id: settingId }),
);

export const duplicateGameSetting = operation('duplicateGameSetting', [id], async (call, settingId) => {
  const user = await requireAdmin(call, 'Duplicate');
  const source = await GameSettings.findOne({ ...within(user), _id: settingId });
  refuseUnless(!!source, 404, 'No GameSettings found for given ID');
  const { _id, ...copy } = source;
  return GameSettings.insert({ ...copy, created: serverNow(), isDuplicate: true });
});

/** The page of the booking platform on which the signed-in customer agrees to the connection. */
export const getBokunUrl = serverOperation('getBokunUrl', [orNothing(text())], answers<string>());

/** One of the texts that the platform adds to an address. */
const parameter = z.string().max(2000).optional();

/** All that the platform adds to an address, with those parameters that are read. */
export const platformQuery = <Name extends string>(...names: Name[]) =>
  z
    .object(Object.fromEntries(names.map(name => [name, parameter])) as Record<Name, typeof parameter>)
    .catchall(parameter);

/** Completes a connection with what the platform sent back. */
export const confirmBokunOauth = serverOperation(
  'confirmBokunOauth',
  [platformQuery('domain', 'state', 'timestamp', 'hmac', 'code')],
  answers<void>(),
  { stages: true },
);

export interface Experience {
  id: string;
  name: string;
  rates: { id: string; name: string }[];
}

/** What a connected customer sells at the platform. Older screens send a token, which isn't read. */
export const fetchBokunExperiences = serverOperation(
  'fetchBokunExperiences',
  [text(), z.unknown().optional()],
  answers<{ data: { data: { experiences: { edges: { node: Experience }[] } } } }>(),
  { letsNextStart: true },
);
