/*
 * Plays one long round as team alpha, with beta as its rival, and checks that the score, the
 * ranking and the timers on the phone keep up with the server. The steps build on each other:
 * points gained or lost earlier are part of the numbers expected later. Some changes come from
 * taps on the phone, others are made on the server while a page is open.
 */
import encodeQR from 'qr';
import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import { happen } from '#model/play/happenings.server.ts';
import { Groups, Teams } from '#model/registry.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { exampleTeams } from './support/example-teams.ts';
import { showToCamera } from './support/shown-code.ts';
import { openTeamPhone } from './support/team-phone.ts';

const teamId = 'alpha';

let server: Server;
let phone: { userId: string; groupId: string; teamId: string };
beforeAll(async () => {
  server = await testServer();
  phone = { ...(await exampleTeams(server, 'Alpha', 'Beta')), teamId };
  return () => server.close();
});

test('a team presses a button, watches its timer, scans a code, and sees its score and place at every step', async () => {
  const page = await openTeamPhone(server, phone);
  const { groupId } = phone;
  const map = `${server.url}/play/${groupId}`;
  const button = (name: string | RegExp) => page.getByRole('button', { name });

  await button('Points 0').waitFor();
  await button(/^Triggers/).tap();
  await button('Ask for a hint').tap();
  await button('Yes, start').tap();
  await page.waitForURL('**/assignments/exampleHint?*');

  // This phone's clock is ten minutes fast, and its timers are right.
  await page.addInitScript(() => {
    // The real clock is kept first, as the replacement would otherwise call itself without end.
    // The script runs in pages loaded from now on, hence the goto below.
    const { now } = Date;
    Date.now = () => now() + 600_000;
  });
  await page.goto(map);
  // Asking for the hint has cost two points, which puts Alpha behind Beta.
  await button('Points -2').waitFor();
  await button('Ranking').tap();
  await page.getByText('2nd').waitFor();
  // A player with a screen reader hears which page has opened, and goes on at the same button when it closes.
  await page.locator('h1:focus', { hasText: 'Ranking' }).waitFor();
  expect(await page.title()).toBe('Ranking · The Park Riddle');
  await server.transaction(() =>
    Teams.update('beta', ({ properties: [score] }) => {
      // Beta drops to -10, so Alpha with its -2 moves up to first place while the ranking is open.
      if (score) score.value = -10;
    }),
  );
  await page.getByText('1st').waitFor();
  expect(await page.locator('tbody tr').allInnerTexts()).toEqual(['1\tAlpha\t-2', '2\tBeta\t-10']);

  const timing = { length: 3_000_000, visible: true };
  await server.transaction(() => happen(groupId, teamId, { what: 'trigger fires', eventId: 'exampleKettle', timing }));
  await button('Back').tap();
  await page.locator('[aria-label="Ranking"]:focus').waitFor();
  // The timer runs for 3,000,000 milliseconds, 50 minutes, so it should show 49 and some seconds.
  // Counted by the phone's fast clock it would show 39, which the pattern refuses.
  await button(/^Timers 4\d:/).tap();
  await page.getByRole('heading', { name: 'The kettle' }).waitFor();

  // The code is drawn into the camera by a script that runs at the next page load, so it must be
  // added before the scanner opens.
  await page.addInitScript(showToCamera, encodeQR(JSON.stringify({ eventId: 'exampleDoor' }), 'raw'));
  await page.goto(`${map}/qr-scanner`);
  await page.waitForURL('**/assignments/exampleInside?*');
  await page.goto(map);
  // The door has brought 20 points: -2 becomes 18.
  await button('Points 18').waitFor();
  expect(await button(/^Timers/).count()).toBe(0);

  await page.goto(`${map}/ranking`);
  await page.getByText('1st').waitFor();
  // Long names of scores push none of their values out of sight.
  await server.run(() =>
    Groups.update(groupId, ({ game }) => {
      const names = ['Geschwindigkeitsbonus', 'Umweltpunkte', 'Rätselmeisterschaft'];
      // The first score is copied once for each name, so three columns replace the former ones.
      game.properties = game.properties
        .slice(0, 1)
        .flatMap(score =>
          names.map(name => ({ ...score, _id: name, propertyName: { en: name }, genericProperties: {} })),
        );
    }),
  );
  await page.getByText('Umweltpunkte').waitFor();
  // A difference of zero means that the list has nothing to scroll to sideways.
  expect(await page.locator('.rankingList').evaluate(list => list.scrollWidth - list.clientWidth)).toBe(0);

  // Nobody goes on reading a ranking that the game hides.
  await server.transaction(() =>
    Teams.update(teamId, team => void Object.assign(team, { showHighscores: { visible: false } })),
  );
  // The open ranking must lead back to the map by itself, with no tap or reload.
  await page.waitForURL(map);
  expect(await button('Ranking').count()).toBe(0);
});
