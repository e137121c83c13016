// Takes the pictures of the README anew, from the example game on a server of its own: `npm run pictures`.

import { mkdir } from 'node:fs/promises';
import type { BrowserContextOptions, Page } from 'playwright-core';
import { writeAccessLink } from '#core/login-code.ts';
import '#model/all.server.ts';
import { centre, placeOf } from '#model/example/example-game.ts';
import { GameTypes, Groups } from '#model/registry.ts';
import { startLogin } from '#platform/server/accounts/logins.ts';
import '#platform/server/client-files.ts';
import { testServer } from '#platform/server/testing.ts';
import { write } from '#platform/shared/wire.ts';
import { startMapService } from '#ui/map/map-stand-in.server.ts';
import { launchChromium } from '../tests/support/chromium.ts';
import { exampleTeams } from '../tests/support/example-teams.ts';

/**
 * Relative to the working directory, so this has to run from the project's root.
 */
const folder = 'docs/pictures';
const phone = { viewport: { width: 390, height: 780 }, isMobile: true, hasTouch: true, permissions: ['geolocation'] };
const desk = { viewport: { width: 1200, height: 750 } };

/**
 * The map service starts first because the server needs its settings.
 */
const maps = await startMapService(centre);
const server = await testServer({ settings: { public: maps.settings } });
const browser = await launchChromium();

/** Opens a page for somebody who is signed in already, and plays for a team on a phone. */
async function open(userId: string, path: string, options: BrowserContextOptions, teamId?: string): Promise<Page> {
  const context = await browser.newContext({ locale: 'en-GB', ...options });
  const page = await context.newPage();
  // Both entries are what the page would find in localStorage after a login. Without a team the
  // second is left out, as for the editor.
  const kept = {
    login: write(await server.transaction(() => startLogin(userId))),
    ...(teamId && { 'login-state': write({ activeTeam: { value: teamId, userId } }) }),
  };
  // Runs before the page's own scripts, so the app finds the login on its first load; set after
  // goto, it would come too late.
  await page.addInitScript(stored => void Object.assign(localStorage, stored), kept);
  await page.goto(server.url + path);
  return page;
}

async function take(page: Page, name: string): Promise<void> {
  // Maps come in pieces, and dialogs move.
  await page.waitForLoadState('networkidle');
  // A quiet network doesn't mean that everything is drawn, hence the fixed wait on top.
  await page.waitForTimeout(8000);
  await page.screenshot({ path: `${folder}/${name}.png` });
}

// Whatever fails from here on, the browser and both services are still closed at the end.
try {
  await mkdir(folder, { recursive: true });
  const { userId, groupId } = await exampleTeams(server, 'Foxes', 'Otters');
  const group = await server.run(() => Groups.findOne(groupId));
  const gameType = await server.run(() => GameTypes.findOne({}));
  if (!group || !gameType) throw new Error('The example is not whole.');

  const near = (trigger: string, metres: number) => {
    // A degree of latitude is about 111,195 metres, so 110 metres move the phone some 0.00099
    // degrees south of the trigger. A trigger without a place falls back to the centre.
    const { lat, lng } = placeOf(trigger) ?? centre;
    return { geolocation: { latitude: lat - metres / 111_195, longitude: lng, accuracy: 8 } };
  };
  const play = (teamId: string, place: BrowserContextOptions) =>
    open(userId, `/play/${groupId}`, { ...phone, ...place }, teamId);
  // Each team plays in a browser context of its own, because login, active team and position
  // belong to the context. The otters' page isn't pictured itself, but stays open while the
  // pictures are taken.
  const foxes = await play('foxes', near('exampleTree', 110));
  await play('otters', near('exampleBridge', 110));
  await foxes.getByRole('button', { name: 'The old tree' }).tap();
  // Waits for the question's text, so the picture can't be taken before the tap has had its
  // effect.
  await foxes.getByText('The gardener carved a question here.').waitFor();
  await take(foxes, 'map');

  // Opens as the user whom the game type names, not as the player above.
  const editor = await open(gameType.user ?? '', `/admin/gametype/${gameType._id}/edit`, desk);
  await editor.getByRole('tab', { name: 'Triggers' }).click();
  await editor.getByRole('button', { name: 'The old tree' }).last().click();
  await take(editor, 'editor');

  // This context gets no stored login: the access link, made from the group's host code, has to
  // let the leader in.
  const leader = await (await browser.newContext({ locale: 'en-GB', ...desk })).newPage();
  await leader.goto(writeAccessLink(server.url, group.groupHostCode ?? ''));
  // Markers come after the map itself, so the first one shows that there is something to picture.
  await leader.locator('.maplibregl-marker').first().waitFor();
  await take(leader, 'leader');
} finally {
  // The browser goes first, so no open page is left calling a server that has closed.
  await browser.close();
  await Promise.all([server.close(), maps.close()]);
}
