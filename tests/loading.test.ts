import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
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
