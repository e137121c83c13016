/*
 * Runs the settings page on two phones of one team and follows the role of main device from one to
 * the other. The phones differ by the deviceId in their browser's storage, and the server's device
 * records say which of them is the main one. What one player does has to show on the other's open
 * page, so the order of the steps is part of the test. A second test shows that switching off the
 * snow outlasts a reload. Both use the same server and group.
 */
import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import { Devices, Groups, Teams } from '#model/registry.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { exampleTeams } from './support/example-teams.ts';
import { openTeamPhone } from './support/team-phone.ts';

const phones = [
  { deviceId: 'one', playerName: 'Mia', deviceName: 'Blue phone' },
  { deviceId: 'two', playerName: 'Noah', deviceName: 'Red phone' },
] as const;

let server: Server;
let groupId: string;
let userId: string;
beforeAll(async () => {
  server = await testServer();
  // The brackets around the assignment are needed, since a line that starts with a brace would be
  // read as a block.
  ({ groupId, userId } = await exampleTeams(server, 'Foxes'));
  await server.transaction(async () => {
    await Groups.update(groupId, group => {
      group.groupMainMode = true;
    });
    await Teams.update('foxes', team => {
      // The team's currentMain and the device record with main set to true name the same phone, so
      // the test starts from data that agrees.
      team.currentMain = phones[0];
    });
    await Devices.insert({ ...phones[0], teamId: 'foxes', groupId, main: true, created: 1 });
  });
  return () => server.close();
});

async function openSettings(deviceId: string) {
  const page = await openTeamPhone(server, { userId, groupId, teamId: 'foxes' });
  // Storage belongs to the address of a page, so the page has to be open before the id can be
  // written. The reload then makes it start as that device.
  await page.evaluate(id => localStorage.setItem('deviceId', id), deviceId);
  await page.reload();
  await page.getByRole('button', { name: 'Settings' }).tap();
  await page.getByRole('heading', { name: 'Settings' }).waitFor();
  return page;
}

test('the main device is handed over before its player leaves, and each phone keeps its own language', async () => {
  const mia = await openSettings('one');
  // The second phone joins while the first one is about to leave.
  await server.transaction(() => Devices.insert({ ...phones[1], teamId: 'foxes', groupId, main: false, created: 2 }));
  // Noah's record was inserted before his page opens, so his phone is known as the second device
  // from the start.
  const noah = await openSettings('two');
  await noah.getByText('Mia').waitFor();
  // Mia's name has appeared by now, so the list has loaded and the missing button means that this
  // phone isn't the main device.
  expect(await noah.getByRole('button', { name: 'Hand over the main device' }).count()).toBe(0);

  const photosForVideos = noah.getByLabel('Answer video assignments with photos');
  await photosForVideos.check();
  await noah.reload();
  await photosForVideos.waitFor();
  // The choice has to survive the reload just before.
  expect(await photosForVideos.isChecked()).toBe(true);

  await noah.getByRole('button', { name: 'Nederlands' }).tap();
  await noah.getByRole('heading', { name: 'Instellingen' }).waitFor();
  // Noah's change of language stays on his phone; the team's own language is still English.
  expect(await server.run(() => Teams.findOne('foxes'))).toMatchObject({ teamLanguage: 'en' });

  // Two quick taps ask once.
  await mia.getByRole('button', { name: 'Log out' }).evaluate((button: HTMLElement) => {
    button.click();
    button.click();
  });
  // Had two dialogs opened, this name would match two buttons, and Playwright refuses to tap when
  // a locator isn't unique.
  await mia.getByRole('button', { name: 'Choose a phone' }).tap();
  await mia.getByRole('button', { name: 'Noah - Red phone' }).tap();
  await mia.getByRole('button', { name: 'Yes, change it' }).tap();
  // The word in brackets is Dutch for you: Noah's page has taken in the change and kept his
  // language.
  await noah.getByText('Noah (jij)').waitFor();
  await mia.getByText('Noah').waitFor();
  expect(await mia.getByRole('button', { name: 'Hand over the main device' }).count()).toBe(0);

  // The player on the main device chooses anew, and keeps that whatever happens to the team.
  await noah.getByRole('button', { name: 'English' }).tap();
  await noah.getByRole('heading', { name: 'Settings' }).waitFor();
  await server.transaction(() =>
    Teams.update('foxes', team => {
      // Any change to the team would do here. It makes the open page take in new team data, which
      // must not bring back another language.
      team.teamName = 'Vixens';
    }),
  );
  await noah.getByText('Vixens').waitFor();
  await noah.getByRole('heading', { name: 'Settings' }).waitFor();

  // A look at the other teams leads back to the game.
  await noah.getByRole('button', { name: 'Change team' }).tap();
  await noah.waitForURL('**/onboarding');
  // Whoever logs out there leaves the team, too: the main device doesn't go without another one.
  await noah.getByRole('button', { name: 'Log out' }).tap();
  await noah.getByRole('button', { name: 'Choose a phone' }).tap();
  await noah.getByRole('button', { name: 'Mia - Blue phone' }).waitFor();
  // Noah closes the question without choosing, so he remains the main device and can go back to
  // the game.
  await noah.getByRole('button', { name: 'Close' }).tap();
  await noah.getByRole('button', { name: 'Back' }).tap();
  await noah.waitForURL(`**/play/${groupId}`);

  await mia.getByRole('button', { name: 'Change team' }).tap();
  await mia.waitForURL('**/onboarding');
  await mia.getByRole('button', { name: 'Log out' }).tap();
  // The search is limited to the dialog because the button that opened it has the same name. Mia
  // isn't the main device any more, so she isn't asked to choose a successor.
  await mia.getByRole('dialog').getByRole('button', { name: 'Log out' }).tap();
  await mia.waitForURL('**/login');
  // The record stays after logging out and is marked instead. It may change a little after the
  // page has moved on, so it is polled.
  await expect
    .poll(() => server.run(() => Devices.findOne({ deviceId: 'one' })))
    .toMatchObject({ main: false, loggedOut: true });
});

test('whoever has enough of the snow switches it off on the greeting card, for good', async () => {
  await server.transaction(() =>
    Groups.update(groupId, group => {
      group.letItSnow = true;
    }),
  );
  // The phone belongs to no team of the group, as none is called gone, and so it lands on the
  // onboarding page.
  const page = await openTeamPhone(server, { userId, groupId, teamId: 'gone' });
  await page.waitForURL('**/onboarding');
  await page.goto(`${server.url}/disclaimer`);
  const snow = page.locator('.snowflakes');
  await snow.waitFor();
  await page.getByRole('switch', { name: 'Let it snow?' }).tap();
  await snow.waitFor({ state: 'detached' });
  // The tap lies beside the card.
  await page.touchscreen.tap(180, 720);
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.reload();
  // The button shows that the page has loaded again; without this wait, the count of zero could
  // come from a page still empty.
  await page.getByRole('button', { name: 'Let it snow?' }).waitFor();
  expect(await snow.count()).toBe(0);
});
