/*
 * Checks two ways through the app that depend on older forms: a group whose theme asks for the
 * older interface, and a scanned test code that hands a picture over to the app's plugin. The
 * first test changes the theme in the store, then plays as a team from the access code to the
 * score list. The second runs the page with a scripted app and reads the calls that this app has
 * recorded. Both use one server.
 */
import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import { globals } from '#core/globals.ts';
import { placeOf } from '#model/example/example-game.ts';
import { Groups, Themes } from '#model/registry.ts';
import { type AppScript, scriptApp } from '#platform/client/phone/scripted-app.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { openBrowser } from './support/browser.ts';
import { choose } from './support/choose.ts';
import { exampleTeams } from './support/example-teams.ts';
import { makeTeam } from './support/new-team.ts';

const { lat: latitude, lng: longitude } = placeOf('exampleTree') ?? { lat: 0, lng: 0 };

let server: Server;
beforeAll(async () => {
  server = await testServer();
  return () => server.close();
});

test('a group with an older theme plays from its code to a score, in the older interface', async () => {
  const { groupId } = await exampleTeams(server, 'Beta');
  const accessCode = await server.run(async () => {
    // Takes _id and newTheme out of the default theme, so the copy is stored under an id of its
    // own and without the newer settings.
    const { _id, newTheme, ...older } = globals.DEFAULT_THEME;
    const themeId = await Themes.insert({ ...older, name: 'Harbour', uiVersion: 'old', topBar: 'blue darken-4' });
    // The callback changes the draft and returns the access code, which the update hands on for
    // the login address below.
    return Groups.update(groupId, ({ game: { genericProperties }, groupAccessCode }) => {
      genericProperties.gameTypeTheme = themeId;
      return groupAccessCode;
    });
  });

  // The phone starts 0.01 degrees of latitude, about 1.1 km, north of the tree. The question there
  // can't open until the position is set to the tree itself.
  const page = await openBrowser({ geolocation: { latitude: latitude + 0.01, longitude, accuracy: 10 } });
  const press = (name: string | RegExp) => page.getByRole('button', { name }).tap();
  await page.goto(`${server.url}/login?qac=${accessCode}`);
  await makeTeam(page, 'Alpha');
  await page.getByRole('heading', { name: 'Welcome to the park' }).waitFor();
  await press('Continue');

  const bar = page.getByRole('banner');
  await bar.getByText('Alpha').waitFor();
  // The theme's topBar is a pair of colour classes, so the computed colour shows that the theme's
  // styles really reach the page.
  expect(await bar.evaluate(element => getComputedStyle(element).backgroundColor)).toBe('rgb(13, 71, 161)');
  await page.context().setGeolocation({ latitude, longitude, accuracy: 10 });
  await choose(page, 'A robin');
  const points = page.getByRole('listitem').filter({ has: page.getByRole('button', { name: 'Points' }) });
  // The exact match keeps a score such as 100 from passing for 10.
  await points.getByText('10', { exact: true }).waitFor();

  // People keep the addresses of the older interface.
  await page.goto(`${server.url}/group/${groupId}/scores`);
  await page.getByRole('row', { name: /^1 Alpha 10/ }).waitFor();
  await press('Back');
  await press('Show where we are');
});

declare const appScript: AppScript;

test('the test code of a picture over another one opens the plugin of the app, and its end leads back', async () => {
  const page = await openBrowser();
  // The script has to be added before the page loads, because it runs ahead of the page's own
  // code.
  await page.addInitScript(scriptApp, 'Android' as const);
  await page.goto(`${server.url}/sign-in`);
  await page.getByRole('button', { name: 'Scan QR' }).tap();
  await page.getByRole('button', { name: 'Light' }).waitFor();
  const augmentationUrl = 'https://files/ghost.png';
  const code = { augmentationType: 'image', augmentationUrl, arItemId: 'tracker', arItemName: 'Old mill' };
  await page.evaluate(text => appScript.showCode(text), JSON.stringify(code));
  // Leaves out calls to other plugins, so that the poll below counts two entries: the load and the
  // run.
  const done = () => page.evaluate(() => appScript.done.filter(what => /^(load|run|close)/.test(what)));
  await expect.poll(async () => (await done()).length).toBe(2);
  const [loaded, ran] = await done();
  expect(loaded).toContain('index.html?wtcUrl=');
  // The name and the address are each encoded once in the query, so the space becomes %20.
  expect(loaded).toContain(
    `&arItemName=Old%20mill&augmentationUrl=${encodeURIComponent(augmentationUrl)} image_tracking`,
  );
  expect(ran).toMatch(/^run World\.createOverlays\(".+target\.wtc", "Old mill", "https:\/\/files\/ghost\.png"\)$/);
  // Leaving the picture view has to bring back the sign-in page and to close the plugin's world.
  await page.evaluate(() => appScript.leaveWorld());
  await page.getByLabel('Username').waitFor();
  expect(await done()).toContain('close world');
});
