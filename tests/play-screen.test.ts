/*
 * Follows a team's phone through what the server tells it while a page is open: alerts, a change
 * of the main device and the end of the game. Both tests share one server and one made world, and
 * the second archives groupA, so it has to come last. The server side changes in transactions, and
 * the browser is then watched for the result. Where a message could come too early, a spy on the
 * server's streams shows when the phone is listening.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import '#model/all.server.ts';
import { alertTeam } from '#model/play/alerts.server.ts';
import type { AlertContent } from '#model/play/alerts.ts';
import { archiveGroup } from '#model/played/archiving.server.ts';
import { Devices, Groups, Teams } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { openTeamPhone } from './support/team-phone.ts';

const phone = { userId: 'playerA', groupId: 'groupA', teamId: 'teamA' };

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  return () => server.close();
});

/**
 * Alerts go to the team of the phone above and run in a transaction of their own, so a test can
 * await one before it looks at the page.
 */
const alert = (content: AlertContent) => server.transaction(() => alertTeam(content, phone.teamId, phone.groupId));

test('a team reads its alerts on any page, and what opened while its phone was away opens once', async () => {
  // The spy must be in place before the page opens, or the phone's first call to listen would go
  // uncounted. It still lets the real method run.
  const listening = vi.spyOn(server.streams, 'listen');
  const page = await openTeamPhone(server, phone, '/properties');
  await page.getByText('Score').waitFor();
  // A phone that doesn't listen yet misses an alert that opens nothing.
  const listens = (times: number) =>
    expect.poll(() => listening.mock.settledResults.filter(({ type }) => type === 'fulfilled').length).toBe(times);
  await listens(1);
  await alert({ type: 'success', message: 'You *found* <b>it</b>' });
  // The asterisks are gone from the text because they are markup, while the b tags are shown as
  // plain characters and don't become HTML.
  const notice = page.getByRole('status').filter({ hasText: 'You found <b>it</b>' });
  await notice.tap();
  await notice.waitFor({ state: 'detached' });

  await server.transaction(() =>
    Teams.update(phone.teamId, team => {
      const userAction = { _id: 'questionA', actionType: 'askopenquestion', status: 'new', timestamp: 1 } as const;
      team.eventSteps = [{ eventId: 'triggerA', step: 0, userAction }];
    }),
  );
  // The order matters: the page has to notice that it is offline before the alert is made, so that
  // the alert really falls into the gap.
  await page.context().setOffline(true);
  await page.getByText('No connection right now').waitFor();
  await alert({ openDirect: true, link: 'open-inbox', linkId: 'triggerA' });
  await page.context().setOffline(false);
  await page.waitForURL('**/play/groupA/assignments/triggerA?skipAnimation=true');

  await page.goto(`${server.url}/play/groupA`);
  await page.getByRole('button', { name: 'Chat (1)' }).waitFor();
  // The count goes on from the first visit and isn't reset: after the break in the connection and
  // the new page load it must stand at exactly three.
  await listens(3);
  await alert({ message: 'Still on the map' });
  await page.getByText('Still on the map').waitFor();
  // The alert with the link was followed before this visit. Were it followed again, the path would
  // end in assignments/triggerA.
  expect(new URL(page.url()).pathname).toBe('/play/groupA');
});

test('a phone learns its part in the team as it changes, and leaves a game that is over', async () => {
  await server.transaction(() =>
    Groups.update('groupA', group => {
      group.groupMainMode = true;
    }),
  );
  const page = await openTeamPhone(server, { ...phone, teamId: 'teamA2' });
  await page.getByRole('button', { name: 'Main device' }).waitFor();
  // The id in the browser's storage and the one in the new record must match, since that is how
  // the phone is found among the devices. The reload lets the page start with this id.
  await page.evaluate(() => localStorage.setItem('deviceId', 'second'));
  await server.transaction(() =>
    Devices.insert({ teamId: 'teamA2', groupId: 'groupA', deviceId: 'second', main: false, created: 1 }),
  );
  await page.reload();
  await page.getByRole('button', { name: 'Support device' }).tap();
  await page.getByRole('dialog').getByText('Your answers go through your team’s main device.').waitFor();
  await page.getByRole('button', { name: 'Close' }).tap();
  await server.transaction(() =>
    Devices.update({ deviceId: 'second' }, device => {
      // There is no reload after this change: the open page has to turn its button from support to
      // main device by itself.
      device.main = true;
    }),
  );
  await page.getByRole('button', { name: 'Main device' }).tap();
  // This dialog is left open on purpose, as the end of the game has to clear it away, which the
  // count of zero below checks.
  await page.getByRole('dialog').waitFor();

  expect(await server.run(() => archiveGroup('groupA'))).toMatchObject({ status: 200 });
  await page.getByText('This game is over').waitFor();
  expect(await page.getByRole('dialog').count()).toBe(0);
  // After a reload the phone must learn anew that the game is over, without having been there when
  // it ended.
  await page.reload();
  await page.getByText('This game is over').waitFor();
  await page.getByRole('button', { name: 'Sign in with a code' }).tap();
  await page.getByText('This game is over').waitFor({ state: 'detached' });
});
