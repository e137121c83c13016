import { z } from 'zod';
import { FALLBACK_THEME } from '#core/fallback-theme.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { told } from '#core/i18n/refusals.ts';
import { mergedOver } from '#core/merging.ts';
import { id, orNothing, text } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { isRecord } from '#platform/shared/filters.ts';
import type { Call } from '#platform/shared/operation.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import { serverWork } from '#platform/shared/server-work.ts';
import { hasRole, type User } from '#platform/shared/users.ts';
import { refuseUnless, requireRole, withoutProtected } from '../access.ts';
import { began } from '../content/setting-rules.ts';
import { homeOf } from '../partitions.ts';
import { type Theme, Themes } from './themes.ts';

/** Whether each field that the model has is of the same type here, if it is there. */
const isLike = (model: unknown, value: unknown): boolean =>
  isRecord(model) && isRecord(value)
    ? Object.entries(model).every(([name, one]) => value[name] === undefined || isLike(one, value[name]))
    : value === null || typeof value === typeof model;

/** What the theme editor sends. Its colours are checked where they become styles. */
const themeRecord = z
  .looseObject({ name: z.string().nullish(), isPublic: z.boolean().nullish() })
  .refine(record => isLike(FALLBACK_THEME, record));
type ThemeRecord = z.output<typeof themeRecord>;

/** One theme as players see it; nothing when it is gone. */
export const getTheme = serverOperation('getTheme', [id], answers<Theme | null>());

/** Refuses a removal while anything, in any customer's partition, still shows the theme. */
export const refuseThemeInUse = serverWork<[themeId: string]>('refuseThemeInUse');

/** Refuses a theme that only other customers have, unless it is the one that was stored. */
export const refuseForeignTheme = serverWork<[chosen: string | undefined, stored?: string]>('refuseForeignTheme');

/** The theme of that id if it is the one that dresses everybody: customers see it, though it is none of theirs. */
export const everybodysTheme = serverWork<[themeId: string], Theme | undefined>('everybodysTheme');

/** The staff see the themes of all customers: of those they change, only the customer's own may not share a name. */
async function isTaken(name: string, user: User, theme?: Theme): Promise<boolean> {
  // Two copies of a theme have one name, until somebody gives them others.
  if (name === theme?.name) return false;
  const namesakes = await Themes.find({ name, ...(theme && { _id: { not: theme._id } }) });
  const home = theme ? homeOf(theme) : user.group;
  return namesakes.some(other => !hasRole(user, 'root') || homeOf(other) === home);
}

async function checkRecord(record: ThemeRecord | null | undefined, user: User, theme?: Theme): Promise<Partial<Theme>> {
  refuseUnless(!!record, 422, 'Theme undefined');
  const { name, isPublic } = record;
  refuseUnless(!!name, 422, 'Name of your Theme cannot be empty');
  refuseUnless(!(await isTaken(name, user, theme)), 302, told('admin_theme_name_taken', {}, 'Name already used'));
  refuseUnless(!isPublic || hasRole(user, 'root'), 302, 'Unauthorized update public state of theme');
  return withoutProtected(record) as Partial<Theme>;
}

export const createTheme = operation('createTheme', [orNothing(themeRecord)], async (call, record) => {
  const user = await requireRole(call, ['root', 'admin'], 403, 'theme create - Unauthorized');
  const fields = await checkRecord(record, user);
  const now = serverNow();
  return Themes.insert({ ...(fields as Theme), user: user._id, createdAt: now, lastUpdated: now });
});

async function requireOwner(call: Call, theme: Theme, reason: string): Promise<void> {
  refuseUnless(theme.user === call.userId || hasRole(await call.user(), 'root'), 403, reason);
}

export const updateTheme = operation(
  'updateTheme',
  [id, orNothing(themeRecord), began(themeRecord)],
  async (call, themeId, record, before) => {
    const user = await requireRole(call, ['root', 'admin'], 403, 'theme update - Unauthorized');
    const theme = await Themes.findOne(themeId);
    refuseUnless(!!theme, 404, 'No Theme found for given ID');
    await requireOwner(call, theme, 'theme update - Unauthorized');
    const over = (now: Theme) => record && mergedOver(record, before, now, Object.keys(record));
    await checkRecord(over(theme), user, theme);
    return Themes.updateMany({ _id: themeId }, draft => {
      Object.assign(draft, withoutProtected(over(draft) ?? {}), { lastUpdated: serverNow() });
    });
  },
);

export const removeTheme = operation('removeTheme', [orNothing(id)], async (call, themeId) => {
  await requireRole(call, ['root', 'admin'], 403, 'theme remove - Unauthorized');
  refuseUnless(!!themeId, 404, 'No ID provided');
  const theme = await Themes.findOne(themeId);
  refuseUnless(!!theme, 404, 'No Theme found for given ID');
  await requireOwner(call, theme, 'theme remove - Unauthorized');
  await refuseThemeInUse(themeId);
  return Themes.remove(themeId);
});

export const duplicateTheme = operation('duplicateTheme', [id, text()], async (call, themeId, language) => {
  const user = await requireRole(call, ['root', 'admin'], 422, 'addGameType - Unauthorized');
  const source = (await Themes.findOne(themeId)) ?? (await everybodysTheme(themeId));
  refuseUnless(!!source, 404, 'No Theme found for given ID');
  const { _id, _groupId, ...copy } = source;
  await Themes.insert({
    ...copy,
    name: `${source.name} (${i18n.__('admin_nav_copy', {}, language)})`,
    isPublic: hasRole(user, 'root') && source.isPublic,
    user: user._id,
    // The oldest "Default" dresses everybody who has no look: a copy must not be as old.
    createdAt: serverNow(),
  });
  call.server?.log('theme duplicated', { themeId });
  return true;
});
