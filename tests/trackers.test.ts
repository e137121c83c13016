import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright-core';
import decodeQR from 'qr/decode.js';
import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import { ARItems, GameTypeEventActions } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { openOfficeDesk } from './support/office-desk.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  return () => server.close();
});

const choose = async (page: Page, name: string) =>
  page.locator('input[name=arTracker]').setInputFiles({
    name: `${name}.png`,
    mimeType: 'image/png',
    buffer: await readFile(`public/images/${name}.png`),
  });

/** The text that a phone reads from a picture of a code. */
async function scanned(page: Page, name: string): Promise<unknown> {
  const { width, height, data } = await page.getByRole('img', { name }).evaluate((picture: HTMLImageElement) => {
    // Large pictures take hundreds of megabytes on their way here.
    const width = Math.min(picture.naturalWidth, 500);
    const height = Math.round((picture.naturalHeight / picture.naturalWidth) * width);
    const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d');
    context?.drawImage(picture, 0, 0, width, height);
    return { width, height, data: [...(context?.getImageData(0, 0, width, height).data ?? [])] };
  });
  return JSON.parse(decodeQR({ width, height, data: Uint8Array.from(data) }));
}

test('a picture becomes a tracker with stars, carries an overlay that a phone can try out, and stays while it does', async () => {
  const page = await openOfficeDesk(server, 'adminA', '/admin/ar-items', { reducedMotion: 'reduce' });
  await page.getByRole('button', { name: 'add' }).click();
  const form = page.getByRole('dialog');
  await form.getByRole('textbox', { name: 'Name' }).fill('Town map.');
  await form.getByRole('button', { name: 'Save' }).click();
  await form.getByText('Use letters, digits, spaces').waitFor();
  await form.getByText('Choose a picture.').waitFor();
  await form.getByRole('textbox', { name: 'Name' }).fill('Town map');
  await choose(page, 'example-map');
  await form.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('img', { name: /^[123] of 3 stars/ }).waitFor();
  const [tracker] = await server.run(() => ARItems.find({}));
  expect(tracker).toMatchObject({
    name: 'Townmap',
    trackerImageWidth: 412,
    trackerImageHeight: 732,
    status: 'COMPLETED',
  });

  await page.goto(`${server.url}/admin/gametype/typeA/edit`);
  await page.getByRole('tab', { name: 'Triggers' }).click();
  await page.getByRole('button', { name: 'Bridge' }).last().click();
  await page.getByText('What flows here?').click();
  await page.getByRole('button', { name: 'Add AR overlay' }).click();
  await page.getByRole('combobox', { name: 'Kind' }).click();
  await page.getByRole('option', { name: 'Image tracking AR' }).click();
  await choose(page, 'target');
  await form.getByRole('textbox', { name: 'Caption of the button' }).fill('Look at the map');
  await form.getByRole('button', { name: 'Save' }).click();
  await form.getByRole('button', { name: 'Test with a phone' }).click();
  const overlay = {
    augmentationType: 'image',
    augmentationUrl: expect.stringContaining('target'),
    arItemId: tracker?._id,
  };
  expect(await scanned(page, 'Test with a phone')).toMatchObject({
    ...overlay,
    arItemName: 'Townmap',
    mindFileUrl: tracker?.mindFileUrl,
    trackerImageWidth: 412,
  });
  const { genericProperties } = (await server.run(() => GameTypeEventActions.findOne('questionA'))) ?? {};
  expect(genericProperties).toMatchObject({ ar: overlay, arButton: { en: 'Look at the map' } });

  await form.getByRole('link', { name: 'among the trackers' }).click();
  await page.getByRole('button', { name: 'Delete: Townmap' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('still uses this tracker').waitFor();
  expect(await server.run(() => ARItems.count({}))).toBe(1);
});
