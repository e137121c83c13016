import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import decodeQR from 'qr/decode.js';
import { beforeAll, expect, test } from 'vitest';
import { readLoginCode } from '#core/login-code.ts';
import { eventually } from './support/eventually.ts';
import '#model/all.server.ts';
import type { Trigger } from '#model/content/triggers.ts';
import { today } from '#model/places/game-day.ts';
import type { Group } from '#model/places/groups.ts';
import { trackUser } from '#model/play/map-operations.ts';
import { createMessage } from '#model/play/message-operations.ts';
import { archiveGroup } from '#model/played/archiving.ts';
import { Devices, Groups, Icons, LiveLogItems, Messages, Teams, Uploads } from '#model/registry.ts';
import { people } from '#model/testing/people.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import '#platform/server/client-files.ts';
import { type AppScript, scriptApp } from '#platform/client/phone/scripted-app.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { type BrowserOptions, desk, openBrowser } from './support/browser.ts';
import { openOfficeDesk } from './support/office-desk.ts';

declare const appScript: AppScript;

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  return () => server.close();
});

const openConsole = (page: string, options?: BrowserOptions): Promise<Page> =>
  openOfficeDesk(server, people.host, `/gameleader/groupA${page}`, {
    viewport: { width: 360, height: 740 },
    isMobile: true,
    hasTouch: true,
    ...options,
  });

test('a game leader reads a team and answers it, then writes to all; what was read no longer counts', async () => {
  const foxes = { teamId: 'teamA', groupId: 'groupA' };
  // The message as other programs may have stored it: none of its fields is of the right type.
  const broken = { message: {}, image: { url: 'http://[' }, linkUrl: 'x', video: [7], createdAt: 'today' };
  const written = { from: foxes, to: 'host', type: 'TeamToHost', readStatus: 'read' };
  await server.run(() => Messages.insert({ ...written, ...broken } as never));
  const page = await openConsole('/messages', { expectedErrors: /WebSocket|localStorage/ });
  const inMenu = page.getByRole('navigation').getByRole('link', { name: 'Messages' });
  const chat = page
    .getByRole('listitem')
    .filter({ hasText: /^teamAChat/ })
    .getByRole('link', { name: 'Chat' });
  await chat.waitFor();
  for (const message of ['We are lost', 'Is this the <b>mill</b>?']) {
    await callAs(server, people.player, createMessage, { message }, foxes, 'host', 'TeamToHost');
  }
  await eventually(async () =>
    expect([await chat.textContent(), await inMenu.textContent()]).toEqual(['Chat2', '2Messages']),
  );

  await chat.tap();
  await page.getByText('Is this the <b>mill</b>?').waitFor();
  await eventually(async () => expect(await inMenu.textContent()).toBe('Messages'));
  const unread = () => server.run(() => Messages.count({ readStatus: 'unread', to: 'host' }));
  expect(await unread()).toBe(0);
  // Nobody reads in a tab behind others.
  const show = (state: 'hidden' | 'visible') =>
    page.evaluate(state => {
      Object.defineProperty(document, 'visibilityState', { configurable: true, value: state });
      document.dispatchEvent(new Event('visibilitychange'));
    }, state);
  await show('hidden');
  await callAs(server, people.player, createMessage, { message: 'Help!' }, foxes, 'host', 'TeamToHost');
  await page.getByText('Help!').waitFor();
  await eventually(async () => expect(await inMenu.textContent()).toBe('1Messages'));
  await show('visible');
  await eventually(async () => expect(await unread()).toBe(0));
  await page.getByRole('textbox', { name: 'Message for teamA' }).fill('Yes, *go in*');
  await page.getByRole('button', { name: 'Send' }).tap();
  await page.getByRole('listitem').filter({ hasText: 'Yes, go in' }).waitFor();

  // The connection is lost, and then the page is loaded anew.
  await page.context().setOffline(true);
  await page.getByRole('textbox').fill('Still there?');
  await page.getByRole('button', { name: 'Send' }).tap();
  await page.getByRole('textbox').fill('If not, I');
  await page.goto('about:blank');
  await page.context().setOffline(false);
  await page.goBack();
  await eventually(async () => expect(await server.run(() => Messages.count({ message: 'Still there?' }))).toBe(1));
  expect(await page.getByRole('textbox', { name: 'Message for teamA' }).inputValue()).toBe('If not, I');
  await page.getByRole('textbox').fill('');
  // The video is longer than the storage takes.
  const buffer = Buffer.concat([readFileSync('public/images/example-map.png'), Buffer.alloc(16_000_000)]);
  await page.getByLabel('Choose a photo').setInputFiles({ name: 'map.png', mimeType: 'image/png', buffer });
  await page.getByText('Photo sent').waitFor();
  const picture = page.getByRole('button', { name: 'Show the whole picture' });
  await picture.tap();
  const shown = page.getByRole('dialog');
  await shown.getByRole('button', { name: 'Back' }).tap();
  await shown.waitFor({ state: 'detached' });
  // The phone's way back closes the picture, too, and then leads on from the chat.
  await picture.tap();
  await shown.waitFor();
  await page.goBack();
  await shown.waitFor({ state: 'detached' });
  await picture.tap();
  await shown.getByRole('button', { name: 'Back' }).tap();
  await shown.waitFor({ state: 'detached' });
  await page.goBack();
  await page.getByLabel('Choose a photo').waitFor({ state: 'detached' });
  await eventually(async () => expect(await chat.textContent()).toBe('Chat'));
  await page.getByRole('button', { name: 'All teams' }).tap();
  const line = page.getByRole('textbox', { name: 'Message for all teams' });
  await page.context().setOffline(true);
  await line.fill('Ten minutes left');
  await page.getByRole('button', { name: 'Send' }).tap();
  await expect.poll(() => line.isEditable()).toBe(false);
  expect(await line.inputValue()).toBe('Ten minutes left');
  await page.goto('about:blank');
  await page.context().setOffline(false);
  await page.goBack();
  await page.getByText('Message sent to all teams').waitFor();
  const sent = await server.run(() => Messages.find({ from: 'host' }));
  expect(sent.map(({ to, message }) => `${typeof to === 'object' && to.teamId}: ${message}`).sort()).toEqual([
    'teamA2: Ten minutes left',
    'teamA: Still there?',
    'teamA: Ten minutes left',
    'teamA: Yes, *go in*',
    'teamA: 🖼',
  ]);
});

test('the map follows a team as it walks; a trigger that is dragged moves for that team alone', async () => {
  const town = { lat: 52, lng: 5 };
  await server.transaction(async () => {
    await Icons.insert({ _id: 'bridge', url: '/images/target.png', size: [40, 40] });
    const mark = ([bridge]: Trigger[]) => {
      if (bridge) bridge.genericProperties.eventIconId = 'bridge';
    };
    await Groups.update('groupA', ({ game }) => {
      game.gameCenterLatLng = town;
      mark(game.events);
    });
    await Teams.updateMany({ groupId: 'groupA' }, ({ events }) => mark(events));
  });
  const walk = (latitude: number, team = 'teamA') =>
    callAs(server, people.player, trackUser, { coords: { latitude, longitude: town.lng } }, team);
  await walk(52.001);

  const page = await openConsole('', { ...desk, permissions: [] });
  const pin = page.getByRole('button', { name: 'teamA', exact: true });
  const heightOf = async () => (await pin.boundingBox())?.y ?? 0;
  await pin.waitFor();
  const before = await heightOf();
  await walk(52.002);
  await eventually(async () => expect(await heightOf()).toBeLessThan(before - 20));

  await pin.locator('path').last().click();
  await page.getByText('Triggers of teamA').waitFor();
  const bridge = page.getByRole('button', { name: 'Bridge' });
  // Both teams stand at the bridge, and their pins leave it to the game leader's finger.
  await walk(town.lat);
  await walk(town.lat, 'teamA2');
  await page.getByRole('button', { name: 'teamA2' }).waitFor();
  await bridge.click({ position: { x: 20, y: 12 } });
  await page.locator('.map-panel').getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Move triggers' }).click();
  // Waits until the map has come to the team.
  await bridge.hover();
  const { x = 0, y = 0 } = (await bridge.boundingBox()) ?? {};
  await page.mouse.down();
  await page.mouse.move(x + 120, y + 20, { steps: 5 });
  await page.mouse.up();
  const places = async () =>
    (await server.run(() => Teams.find({ groupId: 'groupA' }))).map(({ events }) => events[0]?.latlng?.lng.toFixed(3));
  await eventually(async () => expect(await places()).toEqual(['5.002', '5.000']));
  // The arrow keys take it back.
  for (let steps = 0; steps < 10; steps++) await bridge.press('ArrowLeft');
  await eventually(async () => expect(await places()).toEqual(['5.000', '5.000']));
});

test('a longer list of games takes the place of the one that is read, however long it is on its way', async () => {
  await server.run(async () => {
    const group = (await Groups.findOne('groupA')) as Group;
    const names = Array.from({ length: 60 }, (_, i) => `Hunt ${i}`);
    for (const groupName of names) {
      await Groups.insert({ ...group, _id: groupName, groupName, groupGameDate: today() });
    }
  });
  const page = await openOfficeDesk(server, people.leader, '/gameleader', { expectedErrors: /WebSocket/ });
  const games = page.getByRole('list', { name: 'Group list' }).getByRole('listitem');
  await page.getByRole('button', { name: 'Show more' }).waitFor();
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Show more' }).click();
  await page.locator('#loading').waitFor();
  expect([await games.count(), await page.getByText('No games in this period').count()]).toEqual([50, 0]);
  await page.context().setOffline(false);
  await eventually(async () => expect(await games.count()).toBe(60));
  await server.run(() => Groups.remove({ groupName: { contains: 'Hunt' } }));
});

test('the log shows what players typed; a team without a main device gets one', async () => {
  const step = { groupId: 'groupA', teamId: 'teamA', eventId: 'triggerA', chainIndex: 0, createdAt: new Date() };
  const message = '“<b>red</b>” isn’t the *right* answer';
  await server.run(async () => {
    await LiveLogItems.insert({ ...step, validateStepResult: { message }, _groupId: 'acme' });
    await Devices.insert({ deviceId: 'phone', playerName: 'Bob', teamId: 'teamA', groupId: 'groupA', created: 1 });
    await Teams.update('teamA', team => void Object.assign(team, { mainMode: true, currentMain: {} }));
  });
  const page = await openConsole('/log');
  await page.getByText('“<b>red</b>” isn’t the right answer').waitFor();

  // A game leader who reads further down goes on reading there while teams play.
  const log = async (...messages: string[]) => {
    for (const message of messages) {
      const line = { ...step, createdAt: new Date(), validateStepResult: { message }, _groupId: 'acme' };
      await server.run(() => LiveLogItems.insert(line));
    }
  };
  const numbered = (name: string, count: number) => Array.from({ length: count }, (_, i) => `${name} ${i}.`);
  await log(...numbered('Early', 60));
  await page.getByText('Early 59.').waitFor();
  await page.getByRole('log').evaluate(list => list.scrollBy(0, 1000));
  const read = page.getByText('Early 30.');
  const place = async () => Math.round((await read.boundingBox())?.y ?? 0);
  const before = await place();
  await log(...numbered('Late', 30));
  await eventually(async () =>
    expect(await page.getByRole('log').evaluate(list => list.scrollTop)).toBeGreaterThan(2000),
  );
  expect(await place()).toBe(before);
  await page.getByRole('log').evaluate(list => list.scrollTo(0, 0));
  await page.getByText('Late 29.').waitFor();
  await log('The latest');
  await page.getByText('The latest').waitFor();

  await page.goto(`${server.url}/gameleader/groupA/scores`);
  await page.getByRole('combobox').selectOption('teamA');
  await page.getByRole('button', { name: 'Change the main device' }).tap();
  expect(await page.getByRole('button', { name: 'Go on without a main device' }).count()).toBe(0);
  await page.getByRole('button', { name: 'Bob' }).tap();
  await page.getByText('The phone of Bob becomes the main device.').waitFor();
});

test('numbered teams are made once players can make none; a name that is taken is told', async () => {
  const page = await openConsole('/settings');
  const create = page.getByRole('button', { name: 'Create teams' });
  expect(await create.isDisabled()).toBe(true);
  await page.getByRole('button', { name: 'Close to new teams' }).tap();
  await page.getByLabel('Team name').fill('Bear ');
  await page.getByLabel('Number of teams').fill('2');
  await create.tap();
  await page.getByText('Players in each team is needed').waitFor();
  await page.getByLabel('Players in each team').fill('4');
  await page.getByRole('textbox', { name: 'PIN' }).fill('2468');
  await create.tap();
  const outcome = page.getByRole('dialog', { name: 'The teams are ready' });
  await outcome.getByRole('button', { name: 'Close' }).tap();
  const bears = await server.run(() => Teams.find({ teamPIN: '2468' }, { sort: { teamName: 1 } }));
  expect(bears.map(({ teamName }) => teamName)).toEqual(['Bear 1', 'Bear 2']);

  await create.tap();
  await page.getByRole('dialog').getByText('One of the names is taken.').waitFor();
});

async function scan(page: Page, name: string): Promise<string> {
  const picture = await page.getByRole('img', { name }).evaluate((code: HTMLImageElement) => {
    const [width, height] = [code.naturalWidth, code.naturalHeight];
    const canvas = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d');
    canvas?.drawImage(code, 0, 0);
    return { width, height, data: [...(canvas?.getImageData(0, 0, width, height).data ?? [])] };
  });
  return decodeQR({ ...picture, data: Uint8Array.from(picture.data) });
}

test('the sheet of a group brings its players in; after the game it and the console tell how that ended', async () => {
  const page = await openOfficeDesk(server, people.admin, '/admin/game/locationA/group/groupA/print');
  await page.getByText('CODEgroupA').first().waitFor();
  expect(await scan(page, 'CODEgroupA')).toBe('{"accessCode":"CODEgroupA"}');
  const address = `${server.url}/login?qac=CODEgroupA`;
  expect(await scan(page, 'With the phone’s camera')).toBe(address);
  await page.getByText(address).waitFor();
  // A player who points the app at the other picture comes in, too.
  expect(readLoginCode(address)).toEqual({ accessCode: 'CODEgroupA' });

  // A game that a visitor started has nothing but its name.
  const started = { lobbyGroup: true, groupName: 'FR13D' };
  await server.run(() => Groups.update('otherA', group => void Object.assign(group, started)));
  const lobby = await openOfficeDesk(server, people.admin, '/admin/game/locationA/group/otherA/print');
  await lobby.getByText('FR13D').waitFor();
  expect(await lobby.getByText(/CODE/).count()).toBe(0);
  const invitation = await scan(lobby, 'FR13D');
  expect(invitation).toBe(`${server.url}/login?lobby=FR13D&lang=en`);
  expect(readLoginCode(invitation)).toEqual({ lobbyCode: 'FR13D' });

  const console = await openConsole('/scores');
  await console.getByRole('heading', { name: 'Scores' }).waitFor();
  await callAs(server, people.admin, archiveGroup, 'groupA');
  await console.getByRole('heading', { name: 'The game is over' }).waitFor();
  await page.getByText('deleted before 01-11-2097').waitFor();
  expect(await page.getByRole('row').filter({ hasText: 'teamA' }).count()).toBe(2);
  expect(await page.getByText('CODEgroupA').count()).toBe(0);
});

test('the app, whose own page can keep no file, leaves the download of photos to the phone’s browser', async () => {
  const path = 'user-generated/photos/otherA/a.jpg';
  const sent = { fileInfo: { path, url: `/files/${path}` }, groupId: 'otherA', teamId: 'strangeA' };
  await server.run(() => Uploads.insert({ ...sent, created: 1, lastUpdated: 1 }));
  const page = await openOfficeDesk(server, people.leader, '/gameleader/otherA/info');
  await page.addInitScript(scriptApp, 'Android' as const);
  await page.reload();
  await page.getByRole('button', { name: 'Download photos and videos' }).click();
  const opened = () => page.evaluate(() => appScript.done.find(what => what.startsWith('open ')));
  await expect.poll(opened).toBe(`open ${server.url}/admin/zip/otherA?token=logotherA _system`);
});

test('the public link shows how a game ended, without a login and without a lasting connection', async () => {
  const sent = { groupId: 'groupA', teamId: 'teamA', created: 1, lastUpdated: 1 };
  await server.run(() => Uploads.insert({ fileInfo: { url: '/images/example-map.png' }, ...sent }));
  const page = await openBrowser();
  await page.goto(`${server.url}/results?token=publicgroupA&teamId=teamA`);
  await page.getByText(/^teamA \/ \d\d \w+ \d{4}$/).waitFor();
  await page.getByText('You can come back here before 01-11-2097.').waitFor();
  const photo = page.getByRole('button', { name: 'Show the whole picture' });
  expect(await photo.count()).toBe(1);
  await page.getByRole('combobox', { name: 'Team' }).selectOption('teamA2');
  await page.getByText('No photos or videos here.').waitFor();
  expect(await photo.count()).toBe(0);
  expect(await page.getByRole('alert').count()).toBe(0);

  await page.goto(`${server.url}/results?token=publicgroupA&teamId=removed`);
  await photo.waitFor();

  await page.goto(`${server.url}/results?token=wrong`);
  await page.getByText('There are no results behind this link').waitFor();
});
