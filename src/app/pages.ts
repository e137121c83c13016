import type { ComponentType } from 'react';
import type { TextPack } from '#core/i18n/keys.ts';
import type { RouteName } from '#core/routes.ts';

export interface PageEntry {
  /**
   * Loads the page when somebody opens it. Routes that share an entry share the page as it stands; one whose frame says
   * it all has none.
   */
  load?(): Promise<{ default: ComponentType }>;
  /** Texts beside those for players. */
  texts?: readonly TextPack[];
  /**
   * "player": the newer player interface. "play": its pages within a game, over the map. All others stand in the root
   * view, with the data of their reader's role.
   */
  frame?: 'player' | 'play';
}

/** The page of each route; one without a row shows that there is nothing yet. */
export const pages: Partial<Record<RouteName, PageEntry>> = {
  home: { load: () => import('./home.tsx') },
  login: { load: () => import('#player/login/login-page.tsx'), frame: 'player' },
  'play.home_new': { frame: 'play' },
  'play.properties_new': { load: () => import('#player/scores/property-page.tsx'), frame: 'play' },
  adminLogin: { load: () => import('#account/admin-login.tsx') },
};
