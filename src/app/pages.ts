import type { ComponentType } from 'react';
import type { TextPack } from '#core/i18n/keys.ts';
import type { RouteName } from '#core/routes.ts';

export interface PageEntry {
  /** Loads the page when somebody opens it. Routes that share an entry share the page as it stands. */
  load(): Promise<{ default: ComponentType }>;
  /** Texts beside those for players. */
  texts?: readonly TextPack[];
  /** "player": the newer player interface. All others stand in the root view, with the data of their reader's role. */
  frame?: 'player';
}

/** The page of each route; one without a row shows that there is nothing yet. */
export const pages: Partial<Record<RouteName, PageEntry>> = {
  home: { load: () => import('./home.tsx') },
  login: { load: () => import('#player/login/login-page.tsx'), frame: 'player' },
  adminLogin: { load: () => import('#account/admin-login.tsx') },
};
