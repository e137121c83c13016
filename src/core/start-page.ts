import type { ThemeFields } from './theme.ts';

/** A page by its route name, with the parameters of its path. */
export interface Page {
  name: string;
  parameters?: Record<string, string>;
}

const playerPages = {
  new: { disclaimer: 'disclaimer_new', onboarding: 'onboarding_new', home: 'play.home_new' },
  old: { disclaimer: 'play.disclaimer', onboarding: 'teamSelection', home: 'play.home' },
};

/** The state of a phone on its way into a group's game. */
export interface PlayerState {
  groupId: string;
  /** The theme, which chooses between the two player interfaces. */
  theme: Pick<ThemeFields, 'uiVersion'>;
  disclaimerAccepted: boolean;
  /** This phone's team: none yet, one that plays in the group, or one that no longer does. */
  team: 'none' | 'plays' | 'gone';
}

export function playerPage({ groupId, theme, disclaimerAccepted, team }: PlayerState): Page {
  const pages = playerPages[theme.uiVersion === 'new' ? 'new' : 'old'];
  if (team === 'plays') return { name: pages.home, parameters: { _id: groupId } };
  return { name: team === 'gone' || disclaimerAccepted ? pages.onboarding : pages.disclaimer };
}

export interface Visitor {
  roles: readonly string[];
  /** The one group that a game leader may lead. */
  hostGroupId?: string | null;
  /** The state of the phone; missing for a group's login whose group is gone. */
  player?: PlayerState;
}

/** The page on which a person starts after login; nothing for people with several roles, who choose for themselves. */
export function startPage({ roles, hostGroupId, player }: Visitor): Page | undefined {
  if (roles.length !== 1) return undefined;
  switch (roles[0]) {
    case 'group':
      return player ? playerPage(player) : { name: 'logout' };
    case 'gameleader':
      return hostGroupId
        ? { name: 'gameleaderDashboard', parameters: { _id: hostGroupId } }
        : { name: 'gameleaderGroupSelection' };
    case 'admin':
    case 'root':
      return { name: 'adminMain' };
    default:
      return undefined;
  }
}
