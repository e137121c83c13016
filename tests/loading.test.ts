import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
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

test('a page and a map whose files come late show then; a page whose file never comes says so, and opens at a tap', async () => {
  const page = await openTeamPhone(server, phone, '', {
    geolocation: { latitude: 52.3593, longitude: 4.8652 },
    expectedErrors: /ERR_FAILED|Failed to fetch/,
  });
  const button = (name: string) => page.getByRole('button', { name });
  await button('Points 0').waitFor();

  const failed = new Set<string>();
  await page.route(/play-frame-|maplibre-gl-worker-/, route => {
    const isFirst = !failed.has(route.request().url());
    failed.add(route.request().url());
    return isFirst ? route.abort() : route.continue();
  });
  await page.reload();
  await button('Points 0').waitFor();
  await button('The old tree').waitFor();
  expect(failed.size).toBe(2);

  await page.route('**/assets/ranking-page-*.js', route => route.abort());
  await page.goto(`${server.url}/play/${phone.groupId}/ranking`);
  await button('Try again').waitFor();
  await page.unrouteAll();
  await button('Try again').tap();
  await page.getByText('1st').waitFor();
});

test('a page loads itself anew whose first file another server has, or whose further file an update has taken', async () => {
  const page = await openBrowser({ expectedErrors: /404|Failed to fetch/ });
  await page.route('**/assets/start-*.js', route => route.fulfill({ status: 404 }), { times: 1 });
  await page.goto(`${server.url}/login`);
  await page.locator('input').first().waitFor();
  await page.route(`${server.url}/`, async route => {
    const response = await route.fetch();
    await route.fulfill({ response, body: (await response.text()).replace('start-', 'start-newer-') });
  });
  await page.route('**/assets/cookies-*.js', route => route.fulfill({ status: 404 }));
  const gone = page.waitForEvent('load');
  await page.evaluate(() => {
    const link = document.createElement('a');
    link.href = '/cookies';
    document.body.append(link);
    link.click();
  });
  await gone;
  expect(page.url()).toBe(`${server.url}/cookies`);
});
