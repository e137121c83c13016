/*
 * Breaks the loading of chosen files in a browser and checks that the page recovers, by itself or
 * through a button. Routes decide for each request whether it fails, waits or goes on, and flags
 * or counters shared with the test change that decision midway. Waits for a load or a response are
 * mostly set up before the step that causes them, since a passing event can't be caught
 * afterwards.
 */
import { setTimeout } from 'node:timers/promises';
import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import { Groups } from '#model/registry.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { openBrowser } from './support/browser.ts';
import { exampleTeams } from './support/example-teams.ts';
import { openTeamPhone } from './support/team-phone.ts';

let server: Server;
let phone: { userId: string; groupId: string; teamId: string };
beforeAll(async () => {
  server = await testServer();
  phone = { ...(await exampleTeams(server, 'Alpha')), teamId: 'alpha' };
  return () => server.close();
});

/**
 * A fixed position handed to the browser as its geolocation.
 */
const amsterdam = { latitude: 52.3593, longitude: 4.8652 };
const expectedErrors = /ERR_FAILED|Failed to fetch|can’t be loaded/;

test('a page and a map whose files failed show then, also where the browser remembers that; one whose file never comes opens at a tap', async () => {
  const page = await openTeamPhone(server, phone, '', { geolocation: amsterdam, expectedErrors });
  const button = (name: string) => page.getByRole('button', { name });
  await button('Points 0').waitFor();

  let loads = 0;
  // Counting starts once the page is open, so the reload below is number 1.
  page.on('framenavigated', () => loads++);
  // Lets imports of a file fail until the given load, while requests made by fetch go through. The
  // page can thus find the file reachable although importing it still fails.
  const failUntil = (load: number, file: RegExp) =>
    page.route(file, route => {
      const isImport = route.request().resourceType() !== 'fetch';
      return isImport && loads < load ? route.abort() : route.continue();
    });
  // The frame fails on load 1 and comes on load 2. The renderer still fails on load 2 and comes on
  // load 3. The page must therefore load itself twice after the reload, which makes the 3 expected
  // below.
  await failUntil(2, /\/play-frame-/);
  await failUntil(3, /\/renderer-/);
  let hasWorkerFailed = false;
  await page.route(/maplibre-gl-worker-/, route => {
    if (hasWorkerFailed) return route.continue();
    hasWorkerFailed = true;
    return route.abort();
  });
  await page.reload();
  await button('The old tree').waitFor();
  await button('Points 0').waitFor();
  expect([loads, hasWorkerFailed]).toEqual([3, true]);

  await page.route('**/assets/ranking-page-*.js', route => route.abort());
  await page.goto(`${server.url}/play/${phone.groupId}/ranking`);
  await button('Try again').waitFor();
  // The block has to go before the tap, or the new attempt would fail as well.
  await page.unrouteAll();
  await button('Try again').tap();
  await page.getByText('1st').waitFor();
});

test('a thin line brings the pages of the game first, and then its map', async () => {
  const page = await openBrowser();
  // A set keeps the order in which entries were first added and ignores repeats, so it shows which
  // file went on first.
  const loaded = new Set<string>();
  await page.route(/\/(play-frame|renderer)-.*\.js$/, async route => {
    const [, file = ''] = /(play-frame|renderer)/.exec(route.request().url()) ?? [];
    // Holds up the frame alone. If the page asked for both files at once, the renderer would
    // overtake it within these 2.5 seconds and stand first.
    if (file === 'play-frame') await setTimeout(2500);
    loaded.add(file);
    await route.continue();
  });
  const group = await server.run(() => Groups.findOne(phone.groupId));
  await page.goto(`${server.url}/login?qac=${group?.groupAccessCode}`);
  await expect.poll(() => loaded.size, { timeout: 20_000 }).toBe(2);
  expect([...loaded]).toEqual(['play-frame', 'renderer']);
});

test('a page that lacks a file stays while its player takes a photo', async () => {
  const page = await openTeamPhone(server, phone, '', { expectedErrors });
  let isBack = false;
  // Imports of the renderer fail throughout. Once isBack is set, a fetch succeeds, which tells the
  // page that the file can be had again.
  await page.route(/\/renderer-/, route =>
    isBack && route.request().resourceType() === 'fetch' ? route.continue() : route.abort(),
  );
  await page.reload();
  await page.getByRole('button', { name: 'Points 0' }).waitFor();
  const camera = page.waitForEvent('filechooser');
  // Opens a file chooser from within the page, as taking a photo does, and leaves it unanswered.
  await page.evaluate(() => {
    const field = document.createElement('input');
    field.type = 'file';
    document.body.append(field);
    field.click();
  });
  const field = (await camera).element();
  const anew = page.waitForEvent('load');
  // Aborted requests give no response, so the two responses awaited next can only come from after
  // this point, with the chooser still open.
  isBack = true;
  // The page looks for the file again and again, so it hasn't left after the first time.
  for (let i = 0; i < 2; i++) await page.waitForResponse(/\/renderer-/);
  // Ends the choice of a photo; only now may the page load itself anew.
  await field.dispatchEvent('cancel');
  await anew;
});

test('a page whose first style sheet failed asks for it again; one whose texts are missing has a way on, too', async () => {
  const page = await openBrowser({ expectedErrors });
  await page.route(/\/players-/, route => route.abort());
  // Fails a single time, so the response awaited below must belong to a second request for the
  // style sheet.
  await page.route(/\/start-.*css/, route => route.abort(), { times: 1 });
  const dressed = page.waitForResponse(/\/start-.*css/);
  await page.goto(`${server.url}/login`);
  await dressed;
  await page.getByRole('button', { name: 'Try again' }).waitFor();
  await page.unrouteAll();
  await page.getByRole('button', { name: 'Try again' }).tap();
  await page.locator('input').first().waitFor();
});

test('a page loads itself anew when nothing but itself has come, or whose further file an update has taken', async () => {
  const page = await openBrowser({ expectedErrors: /404|ERR_FAILED|Failed to fetch/ });
  let isBroken = true;
  // The first load brings the document and nothing else. When it ends, the block is lifted, so
  // only a load started by the page itself can show the input.
  page.once('load', () => {
    isBroken = false;
  });
  await page.route('**/*', route =>
    isBroken && route.request().resourceType() !== 'document' ? route.abort() : route.continue(),
  );
  await page.goto(`${server.url}/login`);
  await page.locator('input').first().waitFor();
  // Makes the start page name a different start file from the one now running, as it would after
  // an update.
  await page.route(`${server.url}/`, async route => {
    const response = await route.fetch();
    await route.fulfill({ response, body: (await response.text()).replace('start-', 'start-newer-') });
  });
  await page.route('**/assets/cookies-*.js', route => route.fulfill({ status: 404 }));
  const gone = page.waitForEvent('load');
  // Clicks a link inside the page, whose file now answers 404. A load event follows only if the
  // browser fetches the whole document, and the address must then be that of the link.
  await page.evaluate(() => {
    const link = document.createElement('a');
    link.href = '/cookies';
    document.body.append(link);
    link.click();
  });
  await gone;
  expect(page.url()).toBe(`${server.url}/cookies`);
});
