import { createContext, useContext } from 'react';
import type { PlayerTheme } from '#core/styles/theme-values.ts';

/** The look of the game around these components; without one they wear the fallback theme. */
export const ThemeContext = createContext<PlayerTheme>(null);

export const useTheme = (): PlayerTheme => useContext(ThemeContext);
