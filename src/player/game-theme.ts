import { FALLBACK_THEME } from '#core/fallback-theme.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import { Themes } from '#model/office/themes.ts';
import type { Group } from '#model/places/groups.ts';

/** The look of a group's game, from the replica: ask once the themes are there. A theme that is gone has a stand-in. */
export function gameTheme({ game }: Pick<Group, 'game'>): PlayerTheme {
  const theme =
    Themes.live.findOne(game.genericProperties.gameTypeTheme) ??
    Themes.live.findOne({ name: { contains: 'Default' } }, { sort: { createdAt: 1 } });
  return theme ? { _id: theme._id, ...theme.newTheme } : FALLBACK_THEME.newTheme;
}
