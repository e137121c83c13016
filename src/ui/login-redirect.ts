import { FALLBACK_THEME } from '#core/fallback-theme.ts';
import { type Page, type PlayerState, playerPage, startPage } from '#core/start-page.ts';
import { themeOrFallback } from '#core/theme.ts';
import { setDefaultLanguage, setLanguageByRole } from './interface-language.ts';
import { type PlayersGroup, surroundings } from './surroundings.ts';

type Interface = 'new' | 'old';

/** People are sent on from these pages alone: elsewhere they are where they want to be. */
const entryPages: Record<Interface, string[]> = {
  new: ['home', 'signIn', 'login', 'register', 'play.disclaimer', 'disclaimer_new'],
  old: ['home', 'signIn', 'adminLogin', 'login', 'play.disclaimer'],
};

async function themeOf(group: PlayersGroup): Promise<PlayerState['theme']> {
  const { operations, replica } = surroundings();
  const themeId = group.game?.genericProperties?.gameTypeTheme;
  const theme = themeId && (await operations.getTheme(themeId).catch(() => undefined));
  if (theme) return theme;
  await replica.themesLoaded();
  return themeOrFallback(replica.themes(), themeId) ?? FALLBACK_THEME;
}

/** Asks whether this phone's team still plays in the group, and forgets a team that doesn't. */
async function teamIn(groupId: string): Promise<PlayerState['team']> {
  const around = surroundings();
  if (!around.activeTeam) return 'none';
  const plays = await around.operations.validateActiveTeam(around.activeTeam, groupId).catch(() => false);
  if (plays) return 'plays';
  around.activeTeam = undefined;
  return 'gone';
}

const stateIn: Record<Interface, (group: PlayersGroup) => Promise<PlayerState>> = {
  new: async group => ({
    groupId: group._id,
    theme: await themeOf(group),
    team: await teamIn(group._id),
    disclaimerAccepted: surroundings().disclaimerAccepted,
  }),
  // The older interface wants the disclaimer accepted before it looks at the team.
  old: async ({ _id: groupId }) => {
    const { disclaimerAccepted } = surroundings();
    const team = disclaimerAccepted ? await teamIn(groupId) : 'none';
    return { groupId, theme: { uiVersion: 'old' }, team, disclaimerAccepted };
  },
};

function open(page: Page | undefined): void {
  if (page) surroundings().go(page.name, page.parameters);
}

/**
 * Sends a phone with a group's login to the disclaimer or the onboarding. A phone whose team plays stays on its page,
 * or goes to the play page when a route is forced.
 */
export async function redirectGroup(which: Interface, group: PlayersGroup, forceRoute?: string): Promise<void> {
  if (which === 'old') void setLanguageByRole();
  const player = await stateIn[which](group);
  if (player.team !== 'plays' || forceRoute) open(playerPage(player));
}

async function findStartPage(which: Interface): Promise<Page | undefined> {
  const { page = '', operations } = surroundings();
  const { roles, isScoped } = await operations.getUserRoles();
  if (roles.length !== 1 || !entryPages[which].includes(page)) return undefined;
  const [role] = roles;
  if (which === 'old' && role !== 'gameleader') void setLanguageByRole();
  const group = role === 'group' ? await operations.getGroupForUser() : undefined;
  const hostGroupId = isScoped ? await operations.getGroupForHost() : undefined;
  return startPage({ roles, hostGroupId, player: group ? await stateIn[which](group) : undefined });
}

/** Sends a person who has just logged in to the page of the role. Whoever can't be placed stays. */
export async function redirectLoggedInUser(which: Interface): Promise<void> {
  if (which === 'new') void setDefaultLanguage();
  try {
    open(await findStartPage(which));
  } catch (reason) {
    console.warn('No start page after the login:', reason);
  }
}
