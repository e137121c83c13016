import type { Page } from 'playwright-core';
import encodeQR from 'qr';
import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import { placeOf } from '#model/example/example-game.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { Answers, Groups, Teams } from '#model/registry.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { openBrowser } from './support/browser.ts';
import { choose } from './support/choose.ts';
import { exampleTeams } from './support/example-teams.ts';
import { makeTeam } from './support/new-team.ts';
import { showToCamera } from './support/shown-code.ts';
import { openTeamPhone } from './support/team-phone.ts';

const { lat: latitude, lng: longitude } = placeOf('exampleTree') ?? { lat: 0, lng: 0 };
const home = { latitude: latitude + 0.01, longitude, accuracy: 10 };

let server: Server;
let groupId: string;
let accessCode: string;
beforeAll(async () => {
  server = await testServer();
  ({ groupId } = await exampleTeams(server, 'Beta'));
  await server.transaction(async () => {
    const group = await Groups.update(groupId, ({ game: { events }, groupAccessCode, _groupId = [] }) => {
      const kettle = events.find(({ _id }) => _id === 'exampleKettle');
      Object.assign(kettle?.genericProperties ?? {}, { eventTimerTimeout: 15, eventTimerUnits: 'seconds' });
      return { code: groupAccessCode, partition: _groupId[0] };
    });
    accessCode = String(group?.code);
    await Users.insert({
      _id: 'leader',
      username: 'leader',
      group: group?.partition,
      roles: [{ role: 'gameleader' }],
    });
    await Teams.update('beta', ({ properties: [score] }) => {
      if (score) score.value = 9;
    });
  });
  return () => server.close();
});

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).tap();

/** The score that a phone shows on its map and on the ranking's page. Notices may lie over the way there. */
async function readStanding(page: Page): Promise<string> {
  const points = await page.getByRole('button', { name: /^Points/ }).getAttribute('aria-label');
  await page.getByRole('button', { name: 'Ranking' }).press('Enter');
  const place = await page.locator('.ownRanking .place').innerText();
  await page.getByRole('button', { name: 'Back' }).press('Enter');
  return `${points}, ${place}`;
}

test('two phones of a team play a game from its code to its end, and agree at every step', async () => {
  const first = await openBrowser({ geolocation: home });
  await first.goto(`${server.url}/login`);
  await press(first, 'Sign in with a code');
  await first.getByLabel('Enter your 6-character code 1').waitFor();
  await first.keyboard.type(accessCode.toLowerCase());
  await makeTeam(first, 'Alpha');
  await first.getByRole('heading', { name: 'Welcome to the park' }).waitFor();

  const second = await openBrowser({ geolocation: home, expectedErrors: /WebSocket/ });
  await second.goto(`${server.url}/login?qac=${accessCode}`);
  await press(second, 'Continue');
  await press(second, 'Join my team');
  await press(second, 'Alpha');
  await second.getByLabel('PIN 1').waitFor();
  await second.keyboard.type('0042');
  await second.getByRole('heading', { name: 'Welcome to the park' }).waitFor();
  await press(first, 'Continue');
  await press(second, 'Back to the map');

  const expectStanding = (standing: string) =>
    expect.poll(() => Promise.all([first, second].map(readStanding))).toEqual([standing, standing]);
  await expectStanding('Points 0, 2nd');

  // The question opens on both phones. The answer that waits for a connection comes too late to count again.
  await first.context().setGeolocation({ latitude, longitude, accuracy: 10 });
  await choose(first, 'An oak');
  await second.getByText('“A” isn’t the right answer').waitFor();
  await second.context().setOffline(true);
  await choose(second, 'A robin');
  await first.reload();
  await choose(first, 'A robin');
  await second.context().setOffline(false);
  await expectStanding('Points 10, 1st');

  // A phone in a pocket sleeps, and has all changes when it wakes.
  const pocket = await second.context().newCDPSession(second);
  await pocket.send('Page.setWebLifecycleState', { state: 'frozen' });
  await press(first, /^Triggers/);
  await press(first, 'Ask for a hint');
  await press(first, 'Yes, start');
  // A team that closes the hint unread finds it again at its place, and pays once.
  await first.getByRole('heading', { name: 'A hint' }).waitFor();
  await press(first, 'Close');
  await press(first, /^Triggers/);
  await press(first, 'Ask for a hint');
  await press(first, 'Yes, start');
  await press(first, 'Continue');
  await pocket.send('Page.setWebLifecycleState', { state: 'active' });
  await press(second, 'Back to the map');
  await expectStanding('Points 8, 2nd');

  await callAs(server, 'leader', handleEventTriggered, groupId, await alphaId(), 'exampleBridge');
  await press(first, 'Continue');
  await second.getByRole('heading', { name: 'The kettle sings' }).waitFor();
  await press(second, 'Continue');
  await press(first, 'Back to the map');
  await expectStanding('Points 8, 2nd');

  await first.addInitScript(showToCamera, encodeQR('GARDENER', 'raw'));
  const reader = first.waitForResponse(/decode-/);
  await first.reload();
  await (await reader).finished();
  await press(first, 'Camera');
  // The code hangs where there is no line.
  await first.context().setOffline(true);
  await press(first, 'Scan a QR code');
  await first.getByRole('button', { name: 'Scan a QR code' }).waitFor();
  await first.context().setOffline(false);
  await press(first, 'Continue');
  await press(second, 'Back to the map');
  await expectStanding('Points 28, 1st');
  // A team that scans the code again learns that it was read.
  await press(first, 'Camera');
  await press(first, 'Scan a QR code');
  await first.getByText('Your team has finished this one.').waitFor();
  await press(first, 'Close');

  await press(second, /^Triggers/);
  await press(second, 'End the game');
  await press(second, 'Yes, start');
  await press(second, 'Continue');
  await press(first, 'Back to the map');
  await expectStanding('Points 28, 1st');
  const answers = await server.run(() => Answers.find({}, { sort: { createdAt: 1 } }));
  expect(answers.map(({ answer }) => answer)).toEqual(['A', 'C']);

  // Who has signed in to lead the game, and opens the page on which this phone played, finds a way on.
  const leader = await openTeamPhone(server, { userId: 'leader', groupId, teamId: 'none' });
  await press(leader, 'Continue');
  await leader.waitForURL('**/gameleader');
});

const alphaId = async () => (await server.run(() => Teams.findOne({ teamName: 'Alpha' })))?._id ?? '';
