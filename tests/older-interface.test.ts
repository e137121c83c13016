import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import { globals } from '#core/globals.ts';
import { placeOf } from '#model/example/example-game.ts';
import { Groups, Themes } from '#model/registry.ts';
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
    const { _id, newTheme, ...older } = globals.DEFAULT_THEME;
    const themeId = await Themes.insert({ ...older, name: 'Harbour', uiVersion: 'old', topBar: 'blue darken-4' });
    return Groups.update(groupId, ({ game: { genericProperties }, groupAccessCode }) => {
      genericProperties.gameTypeTheme = themeId;
      return groupAccessCode;
    });
  });

  const page = await openBrowser({ geolocation: { latitude: latitude + 0.01, longitude, accuracy: 10 } });
  const press = (name: string | RegExp) => page.getByRole('button', { name }).tap();
  await page.goto(`${server.url}/login?qac=${accessCode}`);
  await makeTeam(page, 'Alpha');
  await page.getByRole('heading', { name: 'Welcome to the park' }).waitFor();
  await press('Continue');

  const bar = page.getByRole('banner');
  await bar.getByText('Alpha').waitFor();
  expect(await bar.evaluate(element => getComputedStyle(element).backgroundColor)).toBe('rgb(13, 71, 161)');
  await page.context().setGeolocation({ latitude, longitude, accuracy: 10 });
  await choose(page, 'A robin');
  const points = page.getByRole('listitem').filter({ has: page.getByRole('button', { name: 'Points' }) });
  await points.getByText('10', { exact: true }).waitFor();

  // People keep the addresses of the older interface.
  await page.goto(`${server.url}/group/${groupId}/scores`);
  await page.getByRole('row', { name: /^1 Alpha 10/ }).waitFor();
  await press('Back');
  await press('Show where we are');
});
