/*
 * Plays a team's phone against a real server, with photos and chat messages that meet broken
 * connections, reloads and pages that open by themselves. The hook puts a small game into one
 * group, and the tests fire its triggers with callAs, as if the player had set them off. What the
 * phone shows is then compared with the stored uploads, teams and messages. The first test uses
 * teamA and the second teamA2, and the first has to run before the second, because it expects a
 * single message to the host.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { eventually } from './support/eventually.ts';
import '#model/all.server.ts';
import { gameOfTeam } from '#model/places/copy-model.ts';
import { TestGame } from '#model/play/engine/test-game.ts';
import { createMessage } from '#model/play/message-operations.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { Groups, Messages, Teams, Uploads } from '#model/registry.ts';
import { people } from '#model/testing/people.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import { type AppScript, scriptApp } from '#platform/client/phone/scripted-app.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { openTeamPhone } from './support/team-phone.ts';

declare const appScript: AppScript;

const phone = { userId: 'playerA', groupId: 'groupA', teamId: 'teamA' };
const writer = { groupId: 'groupA', teamId: 'teamA2' };

/** Chooses the picture that the phone's camera gives next. */
const pointCamera = (page: Page) =>
  page.evaluate(async () => {
    // The picture is larger than what is to be stored, so the first test can see that it was made
    // smaller.
    const canvas = Object.assign(document.createElement('canvas'), { width: 3000, height: 2000 });
    const picture = await new Promise<Blob | null>(made => canvas.toBlob(made, 'image/png'));
    appScript.picture = new File([picture ?? ''], 'IMG_1.png', { type: 'image/png' });
  });

/** A picture of so many pixels on each side, in a few bytes. */
function pictureOf(side: number) {
  // The header of a GIF keeps its width and height as 16-bit little-endian numbers at offsets 6
  // and 8. Only these change, so the picture claims a size that its few bytes don't hold. A side
  // above 65535 would throw.
  const picture = Buffer.from('R0lGODlhAQABAIAAAP///wAAACwAAAAAAQABAAACAkQBADs=', 'base64');
  for (const at of [6, 8]) picture.writeUInt16LE(side, at);
  return picture;
}

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  const link = { linkText: { en: 'The old map', nl: 'De oude kaart' }, linkUrl: { en: 'https://example.com/map' } };
  const { group } = new TestGame({
    mill: { actions: [['askphoto', { manualCheck: true }]] },
    rain: { actions: [['sendmessage', { message: { en: 'It rains' }, readConfirm: true, openDirect: true }]] },
    lost: { actions: [['sendchatmessage', { message: { en: 'Are you lost?' }, ...link }]] },
  });
  group.game.genericProperties = { gameTypeMessageMode: 'two-way' };
  // The group and its teams get the new game in one transaction. gameOfTeam is called once for
  // each team, so no team's part is made for another.
  await server.transaction(async () => {
    await Groups.update('groupA', draft => void Object.assign(draft, { game: group.game }));
    await Teams.updateMany({ groupId: 'groupA' }, draft => void Object.assign(draft, gameOfTeam(group)));
  });
  // Opens the photo task for teamA before any phone looks at it, so the first test can go straight
  // to its address.
  await callAs(server, people.player, handleEventTriggered, 'groupA', 'teamA', 'mill');
  return () => server.close();
});

test('a photo outlives a lost connection and the end of its page, and answers once', async () => {
  const page = await openTeamPhone(server, phone, '', { expectedErrors: /ERR_FAILED|WebSocket/ });
  await page.addInitScript(scriptApp, 'Android' as const);
  await page.goto(`${server.url}/play/groupA/assignments/mill`);
  const take = page.getByRole('button', { name: 'Take a photo' });
  // No picture has been set yet, so the scripted camera gives none and the page has to say so.
  await take.tap();
  await page.getByRole('alert').filter({ hasText: 'No photo was taken' }).tap();

  await pointCamera(page);
  // Requests for files keep failing even when the connection is back, so the photo can't arrive
  // before the reload.
  await page.route('**/files/**', route => route.abort());
  await page.context().setOffline(true);
  await page.getByText('No connection right now').waitFor();
  await take.tap();
  await page.getByRole('progressbar').waitFor();
  // The wait starts before the phone goes online, or a quick request could pass unseen. It is
  // awaited only afterwards.
  const tried = page.waitForRequest('**/files/**');
  await page.context().setOffline(false);
  await tried;
  // The photo is still on its way, so a second one can't be taken for the same task.
  expect(await take.isDisabled()).toBe(true);

  // The page ends with the photo unsent. Nobody taps again, so the new page has to find the photo
  // and send it by itself.
  await page.reload();
  await page.unroute('**/files/**');
  await page.waitForURL('**/play/groupA');
  const [upload, ...others] = await server.run(() => Uploads.find({}));
  // The failed attempts may not leave uploads of their own: one photo, one upload, and one answer
  // that points to it.
  expect(others).toEqual([]);
  expect(await server.run(() => Teams.findOne('teamA'))).toMatchObject({
    eventSteps: [{ data: { photoId: upload?._id }, userAction: { status: 'pending' } }],
  });
  const size = await page.evaluate(async url => {
    const { width, height } = await createImageBitmap(await (await fetch(url)).blob());
    return [width, height];
  }, upload?.fileInfo.url ?? '');
  // Both sides shrink by the same factor: 3000 becomes 1440, and 2000 × 1440 / 3000 is 960.
  expect(size).toEqual([1440, 960]);

  // Another picture came from the camera while the phone had ended the app.
  await pointCamera(page);
  // The flag in the browser's storage tells the new page that a picture was awaited, and comeBack
  // delivers the camera's result as the phone does when it restarts an app. No task is open, so
  // the picture goes to the host as a message.
  await page.evaluate(() => {
    localStorage.setItem('uploadPending', 'true');
    appScript.comeBack({ pluginServiceName: 'Camera', pluginStatus: 'OK', result: 'file:///IMG_1.png' });
  });
  await page.getByText('Photo sent').waitFor();
  const sent = await server.run(() => Messages.find({ to: 'host' }));
  expect(sent).toMatchObject([{ message: '🖼', image: { path: expect.stringMatching(/groupA\/teamA-/) } }]);
  expect(await server.run(() => Uploads.count({}))).toBe(2);
});

test('a team and its game leader write to each other, also from where there is no connection', async () => {
  const page = await openTeamPhone(server, { ...phone, ...writer }, '/chat/', {
    expectedErrors: /WebSocket|ERR_INCOMPLETE/,
  });
  await page.getByText('No messages yet').waitFor();
  await callAs(server, people.player, handleEventTriggered, 'groupA', 'teamA2', 'lost');
  await page.getByRole('button', { name: 'The old map' }).waitFor();
  // The stars around a word make emphasis and disappear, while those between digits have to stay.
  const asked = { message: 'Where *are* you? Code 7*21*3' };
  await callAs(server, people.leader, createMessage, asked, 'host', writer, 'HostToTeam');
  // Screen readers tell what is added there.
  await page.getByRole('log').getByText('Where are you? Code 7*21*3').waitFor();
  // A page that opens by itself takes no half-written message away.
  await page.getByLabel('Write a message').fill('At the');
  // This message has openDirect set, so its page covers the chat while a text stands in the field.
  await callAs(server, people.player, handleEventTriggered, 'groupA', 'teamA2', 'rain');
  await page.getByText('It rains').waitFor();
  await page.goBack();
  expect(await page.getByLabel('Write a message').inputValue()).toBe('At the');
  // Finds the messages in both directions, oldest first, so the last element is the newest.
  const written = () =>
    server.run(() =>
      Messages.find({ or: [{ 'to.teamId': 'teamA2' }, { 'from.teamId': 'teamA2' }] }, { sort: { createdAt: 1 } }),
    );
  // toMatchObject also compares the length of an array, so a message too many fails here as well.
  await eventually(async () => expect(await written()).toMatchObject([{ readStatus: 'read' }, { readStatus: 'read' }]));

  await page.context().setOffline(true);
  await page.getByText('No connection right now').waitFor();
  await page.getByLabel('Write a message').fill('At the <b>mill</b>');
  await page.getByRole('button', { name: 'Send' }).tap();
  // The filter looks for the tags as visible text. Were they taken as markup, the item wouldn't be
  // found.
  const own = page.getByRole('listitem').filter({ hasText: 'At the <b>mill</b>' });
  await own.getByRole('img', { name: 'Loading' }).waitFor();
  await page.context().setOffline(false);
  // The page goes away right after the connection is back, so the message has to outlive it. A
  // time then stands where the loading sign was.
  await page.reload();
  await own.getByText(/^\d\d:\d\d$/).waitFor();
  expect(await written()).toMatchObject([
    { from: 'host' },
    { from: 'host' },
    { from: writer, to: 'host', message: 'At the <b>mill</b>' },
  ]);
  // The provisional message and the stored one have to be shown as one.
  expect(await own.count()).toBe(1);

  // Drawing the second one would stop the phone. The third shows as it comes, though the line never brings its end.
  const slow = createServer((_asked, answer) => answer.writeHead(200).write(pictureOf(10).subarray(0, -1)));
  // Without a port the system chooses a free one, which address() can tell only once the server
  // listens.
  await once(slow.listen(), 'listening');
  const small = [10, 10_000].map(side => `data:image/gif;base64,${pictureOf(side).toString('base64')}`);
  for (const url of [...small, `http://localhost:${(slow.address() as AddressInfo).port}`]) {
    const message = { message: '🖼', image: { url } };
    await callAs(server, people.leader, createMessage, message, 'host', writer, 'HostToTeam');
  }
  // An empty string means an image that isn't hidden, and undefined a slide without any image.
  // Only the one of 10,000 pixels a side is left out.
  const drawn = () =>
    page.locator('.slide').evaluateAll(slides => slides.map(slide => slide.querySelector('img')?.style.visibility));
  await eventually(async () => expect(await drawn()).toEqual(['', undefined, '']));
  // The answer was never ended, so its connection is still open and close() alone would wait for
  // it.
  slow.closeAllConnections();
  slow.close();

  const view = { name: 'view.gif', mimeType: 'image/gif', buffer: Buffer.from('GIF89a') };
  // The listener has to stand before the tap that opens the chooser.
  const choosing = page.waitForEvent('filechooser');
  await page.getByLabel('Choose a photo').tap();
  const choice = await choosing;
  // While people look for a picture, another page may open by itself.
  await page.getByRole('button', { name: 'Back' }).tap();
  await page.getByLabel('Choose a photo').waitFor({ state: 'detached' });
  // The field that opened the chooser has left the page by now, yet the chosen file still has to
  // be sent.
  await choice.setFiles(view);
  await page.getByText('Photo sent').waitFor();
  expect((await written()).at(-1)).toMatchObject({ from: writer, to: 'host', message: '🖼' });
});
