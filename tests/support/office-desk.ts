import type { Page } from 'playwright-core';
import { startLogin } from '#platform/server/accounts/logins.ts';
import type { Server } from '#platform/server/server.ts';
import { write } from '#platform/shared/wire.ts';
import { type BrowserOptions, desk, openBrowser } from './browser.ts';

/** Opens a page of the back office or the console on a large screen, for somebody who is signed in already. */
export async function openOfficeDesk(
  server: Server,
  userId: string,
  path: string,
  options?: BrowserOptions,
): Promise<Page> {
  const page = await openBrowser({ ...desk, ...options });
  const login = write(await server.transaction(() => startLogin(userId)));
  // Later loads find the login that the page itself has kept.
  await page.addInitScript(stored => {
    if (!localStorage.login) localStorage.login = stored;
  }, login);
  await page.goto(server.url + path);
  return page;
}
