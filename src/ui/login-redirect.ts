import { when } from 'mobx';
import { FALLBACK_THEME } from '#core/fallback-theme.ts';
import { type Page, type PlayerState, playerPage, startPage } from '#core/start-page.ts';
import type { getTheme as themeById } from '#model/office/theme-operations.ts';
import { themeOrFallback } from '#model/office/themes.ts';
import type { getGroupForHost as groupForHost } from '#model/places/own-group.ts';
import type { validateActiveTeam as validateTeam } from '#model/play/team-operations.ts';
import { published } from '#model/published.ts';
import { clientState, pageClient, pageRouter } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { stateKey } from '#platform/client/state.ts';
import type { Subscription } from '#platform/client/subscriptions.ts';
import { accessTeam, activeTeam, disclaimerAccepted } from './client-state.ts';
import { setDefaultLanguage, setLanguageByRole } from './interface-language.ts';
import { currentPage } from './navigation.ts';
import { getGroupForUser, getUserRoles } from './signed-in.ts';

const getTheme = remote<typeof themeById>('getTheme');
const getGroupForHost = remote<typeof groupForHost>('getGroupForHost');
const validateActiveTeam = remote<typeof validateTeam>('validateActiveTeam');

/** The fields of a group that decide where its players go. */
export interface PlayersGroup {
  _id: string;
  groupLanguages?: readonly string[];
  lobbyGroup?: boolean;
  game?: { genericProperties?: { gameTypeTheme?: string } };
}

type Interface = 'new' | 'old';

/** The pages from which people are sent on: elsewhere they are where they want to be. */
const entryPages: Record<Interface, string[]> = {
  new: ['home', 'signIn', 'login', 'register', 'play.disclaimer', 'disclaimer_new'],
  old: ['home', 'signIn', 'adminLogin', 'login', 'play.disclaimer'],
};

let themes: Subscription | undefined;

async function themesLoaded(): Promise<void> {
  // The subscription stays from now on: the fallback theme dresses later screens too.
  themes ??= pageClient().subscribe(published.Themes());
  await when(() => themes?.ready ?? true);
}

async function themeOf(group: PlayersGroup): Promise<PlayerState['theme']> {
  const themeId = group.game?.genericProperties?.gameTypeTheme;
  const theme = themeId && (await getTheme(themeId).catch(() => undefined));
  if (theme) return theme;
  await themesLoaded();
  return themeOrFallback(themeId) ?? FALLBACK_THEME;
}

/** Asks whether this phone's team still plays in the group, and forgets a team that doesn't. */
async function teamIn(groupId: string): Promise<PlayerState['team']> {
  const teamId = clientState.get(activeTeam);
  // Players who come with another team's code want to play in that team.
  if (!teamId || clientState.get(accessTeam)) return 'none';
  // A failure tells nothing about the team, and players who never got a PIN couldn't come back to a forgotten one.
  const plays = await validateActiveTeam(teamId, groupId).catch(() => true);
  if (plays) return 'plays';
  // The phone may have joined another team while the answer was on its way.
  const present = clientState.get(activeTeam);
  if (present && present !== teamId) return teamIn(groupId);
  clientState.set(activeTeam, undefined);
  return 'gone';
}

const stateIn: Record<Interface, (group: PlayersGroup) => Promise<PlayerState>> = {
  new: async group => ({
    groupId: group._id,
    theme: await themeOf(group),
    team: await teamIn(group._id),
    disclaimerAccepted: clientState.get(disclaimerAccepted) ?? false,
  }),
  // The older interface wants the disclaimer accepted before it looks at the team.
  old: async ({ _id: groupId }) => {
    const hasAccepted = clientState.get(disclaimerAccepted) ?? false;
    const team = hasAccepted ? await teamIn(groupId) : 'none';
    return { groupId, theme: { uiVersion: 'old' }, team, disclaimerAccepted: hasAccepted };
  },
};

function open(page: Page | undefined): void {
  if (page) pageRouter().navigate(page.name, page.parameters);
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

/** Whether visitors stand at the door with the login of a game of theirs: it may be over, and the door's page sees to that. */
export const isAtDoor = stateKey<boolean>('isAtDoor', { initial: false });

async function findStartPage(which: Interface, isResumed: boolean): Promise<Page | undefined> {
  const { name: page } = currentPage();
  const { roles, isScoped } = await getUserRoles();
  if (roles.length !== 1 || !entryPages[which].includes(page ?? '')) return undefined;
  const [role] = roles;
  if (which === 'old' && role !== 'gameleader') void setLanguageByRole();
  const group = role === 'group' ? await getGroupForUser() : undefined;
  if (isResumed && page === 'login' && group?.lobbyGroup) {
    clientState.set(isAtDoor, true);
    return undefined;
  }
  const hostGroupId = isScoped ? await getGroupForHost() : undefined;
  return startPage({ roles, hostGroupId, player: group ? await stateIn[which](group) : undefined });
}

/**
 * Sends a person who has just logged in to the page of the role, or whose login a new page has resumed. People without a
 * start page stay where they are.
 */
export async function redirectLoggedInUser(which: Interface, { isResumed = false } = {}): Promise<void> {
  if (which === 'new') void setDefaultLanguage();
  clientState.set(isAtDoor, false);
  const { name } = currentPage();
  try {
    const start = await findStartPage(which, isResumed);
    // Somebody who got to another page meanwhile, by a link in a mail for example, is where they want to be.
    if (currentPage().name === name) open(start);
  } catch (reason) {
    console.warn('No start page after the login:', reason);
  }
}

/** Goes on as the button asks. People with several roles choose their place at the office's door. */
export function goOn(which: Interface): void {
  if ((pageClient().user?.roles?.length ?? 0) > 1) pageRouter().navigate('adminLogin');
  else void redirectLoggedInUser(which);
}
