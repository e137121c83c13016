import { told } from '#core/i18n/refusals.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { publication } from '#platform/server/publications.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { selection } from '#platform/shared/filters.ts';
import { hasRole } from '#platform/shared/users.ts';
import { refuseUnless, visibleRecords } from '../access.ts';
import type { Group } from '../places/groups.ts';
import { published } from '../published.ts';
import { Games, GameTypes, Groups } from '../registry.ts';
import { everybodysTheme, getTheme, refuseForeignTheme, refuseThemeInUse } from './theme-operations.ts';
import { isFallback, oldest, type Theme, Themes } from './themes.ts';

refuseThemeInUse.serve(themeId =>
  outsidePartitions(async () => {
    const shown = { 'genericProperties.gameTypeTheme': themeId };
    const used = (await GameTypes.count(shown)) || (await Games.count({ ...shown, archived: { not: true } }));
    refuseUnless(!used, 302, told('admin_theme_in_use', {}, 'The theme is still in use - cannot delete'));
    const played = await Groups.count({ 'game.genericProperties.gameTypeTheme': themeId, archived: { not: true } });
    refuseUnless(!played, 302, told('admin_theme_in_use', {}, 'Theme still in use - cannot delete'));
  }),
);

const findEverybodys = async (themeId: string): Promise<Theme | undefined> => {
  const [everybodys] = await outsidePartitions(() => Themes.find(isFallback, oldest));
  return everybodys?._id === themeId ? everybodys : undefined;
};
everybodysTheme.serve(findEverybodys);

refuseForeignTheme.serve(async (themeId, stored) => {
  if (!themeId || themeId === stored || (await Themes.findOne(themeId)) || (await findEverybodys(themeId))) return;
  const isForeign = (await outsidePartitions(() => Themes.count({ _id: themeId }))) > 0;
  refuseUnless(!isForeign, 403, 'Unauthorized - this theme belongs to somebody else');
});

/** What people see of a theme: whose it is concerns its customer's people alone. */
const look = { without: ['_groupId', 'user'] } as const;

getTheme.serve(async (_call, themeId) => {
  const theme = await outsidePartitions(() => Themes.findOne(themeId));
  return theme ? selection(look)(theme) : null;
});

/** The fallback theme also dresses pages that are shown without a login. */
const fallback = Themes.query(isFallback, { fields: look, ...oldest });

const which = { themeId: orNothing(id), partition: orNothing(id) };

publication(published.Themes, which, async ({ user, watch }, { themeId: named, partition: partitionNamed }) => {
  const within = visibleRecords(user, partitionNamed);
  // Players need not wait for their group before they can ask for its look.
  const ofGame = { fields: ['game.genericProperties.gameTypeTheme'] } as const;
  const [group] =
    named || !user?.groupId ? [] : ((await watch(Groups.query({ _id: user.groupId }, ofGame))) as Group[]);
  const themeId = named ?? group?.game.genericProperties.gameTypeTheme;
  if (themeId) return [Themes.query({ _id: themeId }, { fields: look }), fallback];
  if (!within || !hasRole(user, 'root', 'admin')) return [fallback];
  // With whom a theme is shared concerns the staff alone.
  return [Themes.query(within, { fields: hasRole(user, 'root') ? 'all' : { without: ['_groupId'] } }), fallback];
});
