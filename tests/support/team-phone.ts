import type { Page } from 'playwright-core';
import { startLogin } from '#platform/server/accounts/logins.ts';
import type { Server } from '#platform/server/server.ts';
import { write } from '#platform/shared/wire.ts';
import { type BrowserOptions, openBrowser } from './browser.ts';

interface TeamPhone {
  /** The login of the group. */
  userId: string;
  groupId: string;
  teamId: string;
}

/** Opens a phone that has come into a game and plays for its team, on the map or on the page of the path given. */
export async function openTeamPhone(
  server: Server,
  { userId, groupId, teamId }: TeamPhone,
  path = '',
  options?: BrowserOptions,
): Promise<Page> {
  const page = await openBrowser(options);
  const kept = {
    login: write(await server.transaction(() => startLogin(userId))),
    'login-state': write({ activeTeam: { value: teamId, userId } }),
  };
  // Later loads find the login that the page itself has kept.
  await page.addInitScript(stored => {
    if (location.protocol.startsWith('http') && !localStorage.login) Object.assign(localStorage, stored);
  }, kept);
  await page.goto(`${server.url}/play/${groupId}${path}`);
  return page;
}
