import { completeTheme, FALLBACK_THEME } from '#core/fallback-theme.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import type { OldThemeColour, ThemeFields } from '#core/theme.ts';
import { constructReadableTheme } from '#core/theme-conversion.ts';
import { type Theme, themeOrFallback } from '#model/office/themes.ts';
import type { Group } from '#model/places/groups.ts';

type ThemedGroup = Pick<Group, 'game'>;

const themeOf = ({ game }: ThemedGroup) => themeOrFallback(game.genericProperties.gameTypeTheme);

/** The look that a theme has in the players' pages, also one that was made for the older interface. */
export const lookOf = (theme: Theme): PlayerTheme => ({
  _id: theme._id,
  ...(theme.uiVersion === 'new' ? theme.newTheme : constructReadableTheme(theme)),
});

/** The look of a group's game. */
export function gameTheme(group: ThemedGroup): PlayerTheme {
  const theme = themeOf(group);
  return theme ? lookOf(theme) : FALLBACK_THEME.newTheme;
}

/** The colour classes of the older player interface, and the styles of its bar and its menu. */
export type OlderTheme = Record<OldThemeColour, string> & Pick<ThemeFields, 'topBarStyle' | 'menuStyle'>;

/** The colours of a group that plays in the older interface; nothing for all others. */
export function olderThemeOf(group: ThemedGroup): OlderTheme | undefined {
  const theme = themeOf(group);
  return theme && theme.uiVersion !== 'new' ? completeTheme(theme) : undefined;
}
