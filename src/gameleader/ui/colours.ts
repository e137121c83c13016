import { applyText } from '#core/colour-classes.ts';
import type { OldThemeColour, ThemeFields } from '#core/theme.ts';

/** The classes that put an element into two colours of the group's theme: its ground, and the text on it. */
export const inColours = (theme: ThemeFields, ground: OldThemeColour, text: OldThemeColour): string =>
  `${theme[ground] ?? ''} ${applyText(theme[text])}`;
