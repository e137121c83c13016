import { beforeAll, expect, test } from 'vitest';
import { eventually } from './support/eventually.ts';
import '#model/all.server.ts';
import { makeExample } from '#model/example/example-customer.server.ts';
import { Games, GameTypes } from '#model/registry.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { openOfficeDesk } from './support/office-desk.ts';

let server: Server;
let customer: string;
beforeAll(async () => {
  server = await testServer();
  customer = await server.run(async () => {
    await makeExample();
    return (await GameTypes.findOne({}))?.user ?? '';
  });
  return () => server.close();
});

const newLocation = () =>
  server.run(async () => (await Games.find({})).find(({ gameName }) => gameName.en === 'Docks'));
const trigger = async (id: string) => (await newLocation())?.events.find(({ _id }) => _id === id);

test('a game type gets a place, and its triggers theirs, by mouse and by keyboard', async () => {
  const page = await openOfficeDesk(server, customer, '/admin/game/rollout/create');
  await page.getByRole('combobox', { name: 'Find a place' }).fill('52.4, 4.9');
  await page.getByRole('option', { name: 'Go to 52.4, 4.9' }).waitFor();
  await page.keyboard.press('Enter');
  const name = page.getByLabel('Name of the location');
  await eventually(async () => expect(await name.inputValue()).toBe('The Park Riddle 2'));
  await name.fill('Docks');
  await page.getByRole('button', { name: 'Create location' }).click();
  await page.getByRole('heading', { name: 'Docks' }).waitFor();
  expect(await newLocation()).toMatchObject({ gameCenterLatLng: { lat: 52.4, lng: 4.9 }, gameName: { en: 'Docks' } });
  await page.getByText('Not on the map yet').nth(2).waitFor();

  const map = page.getByRole('region', { name: /^Map/ });
  await map.click({ position: { x: 200, y: 300 } });
  await page.getByRole('button', { name: 'Put at the target: The old tree' }).click();
  const treeOnMap = page.locator('.office-map').getByRole('button', { name: 'The old tree' });
  // The map glides to its target; a key in between would end that.
  const mapRests = () =>
    eventually(async () => {
      const before = await treeOnMap.boundingBox();
      await page.waitForTimeout(200);
      expect(await treeOnMap.boundingBox()).toEqual(before);
    });
  await mapRests();
  const tree = (await trigger('exampleTree'))?.latlng;
  expect(tree?.lng).toBeLessThan(4.9);

  await map.focus();
  const centred = await treeOnMap.boundingBox();
  await page.keyboard.press('ArrowRight');
  await eventually(async () => expect(await treeOnMap.boundingBox()).not.toEqual(centred));
  await mapRests();
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Put at the target: The pond' }).press('Enter');
  await page.locator('.office-map').getByRole('button', { name: 'The pond' }).waitFor();
  const pond = (await trigger('examplePond'))?.latlng;
  expect(pond?.lat).toBeCloseTo(tree?.lat ?? 0, 3);
  expect(pond?.lng).toBeGreaterThan(tree?.lng ?? 0);

  await treeOnMap.press('Enter');
  const popup = page.getByRole('dialog', { name: 'The old tree' });
  await popup.getByLabel('Radius in metres').fill('40');
  await popup.getByRole('button', { name: 'Save' }).click();
  await popup.waitFor({ state: 'detached' });
  await eventually(async () => expect((await trigger('exampleTree'))?.eventRadius).toBe(40));

  await page.getByRole('link', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Open: Docks' }).click();
  await page.locator('.office-map').getByRole('button', { name: 'The old tree' }).click();
  expect(await popup.getByLabel('Radius in metres').inputValue()).toBe('40');
});
