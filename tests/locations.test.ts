/*
 * Drives the office pages for locations through a browser and compares them with what the server
 * has stored: a new location with its triggers on a map, the file with its route, and edits by two
 * authors at once. Each test acts on the page and then reads the collections, through eventually
 * where a save may still be under way. The tests share one server and one example customer with no
 * reset in between. The last three open the same exampleLocation, so what one test saves is there
 * for the next.
 */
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
// Vitest calls the function that this hook returns after the last test, and so the server closes.
// The customer's id is read from a game type, so makeExample has to finish first.
beforeAll(async () => {
  server = await testServer();
  customer = await server.run(async () => {
    await makeExample();
    return (await GameTypes.findOne({}))?.user ?? '';
  });
  return () => server.close();
});

/**
 * Reads the collection anew at each call, so a check sees what is stored by then. The result is
 * undefined until a location has the English name Docks, and trigger passes that undefined on.
 */
const newLocation = () =>
  server.run(async () => (await Games.find({})).find(({ gameName }) => gameName.en === 'Docks'));
const trigger = async (id: string) => (await newLocation())?.events.find(({ _id }) => _id === id);

test('a game type gets a place, and its triggers theirs, by mouse and by keyboard', async () => {
  const page = await openOfficeDesk(server, customer, '/admin/game/rollout/create');
  await page.getByRole('combobox', { name: 'Find a place' }).fill('52.4, 4.9');
  // At once: the key judges the text that stands there.
  await page.keyboard.press('Enter');
  // The form suggests a name of its own. Waiting for that suggestion first means that Docks
  // replaces it, and not the other way round.
  const name = page.getByLabel('Name of the location');
  await eventually(async () => expect(await name.inputValue()).toBe('The Park Riddle 2'));
  await name.fill('Docks');
  await page.getByRole('button', { name: 'Create location' }).click();
  await page.getByRole('heading', { name: 'Docks' }).waitFor();
  expect(await newLocation()).toMatchObject({ gameCenterLatLng: { lat: 52.4, lng: 4.9 }, gameName: { en: 'Docks' } });
  // The index counts from zero, so this waits until at least three triggers are listed without a
  // place.
  await page.getByText('Not on the map yet').nth(2).waitFor();

  const map = page.getByRole('region', { name: /^Map/ });
  // The click chooses the target and the button then puts the trigger there. The point lies left
  // of the map's centre at longitude 4.9, which is why the stored longitude is expected to be
  // smaller.
  await map.click({ position: { x: 200, y: 300 } });
  await page.getByRole('button', { name: 'Put at the target: The old tree' }).click();
  const treeOnMap = page.locator('.office-map').getByRole('button', { name: 'The old tree' });
  // The map glides to its target; a key in between would end that.
  const mapRests = () =>
    eventually(async () => {
      // Two measurements 200 ms apart have to be equal. While the map still moves they differ, the
      // expectation throws and eventually tries again with a new pair.
      const before = await treeOnMap.boundingBox();
      await page.waitForTimeout(200);
      expect(await treeOnMap.boundingBox()).toEqual(before);
    });
  await mapRests();
  const tree = (await trigger('exampleTree'))?.latlng;
  expect(tree?.lng).toBeLessThan(4.9);

  await map.focus();
  // The position before the key is kept so that the next check can see the map leave it. Without
  // that check mapRests could succeed before the glide has even begun.
  const centred = await treeOnMap.boundingBox();
  await page.keyboard.press('ArrowRight');
  await eventually(async () => expect(await treeOnMap.boundingBox()).not.toEqual(centred));
  await mapRests();
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Put at the target: The pond' }).press('Enter');
  await page.locator('.office-map').getByRole('button', { name: 'The pond' }).waitFor();
  const pond = (await trigger('examplePond'))?.latlng;
  // An arrow to the right changes only the longitude. Three digits allow a difference of less than
  // 0.0005 degrees in latitude, while the pond has to lie east of the tree.
  expect(pond?.lat).toBeCloseTo(tree?.lat ?? 0, 3);
  expect(pond?.lng).toBeGreaterThan(tree?.lng ?? 0);

  // A place that was found once isn't lost to one click.
  await page.getByRole('button', { name: 'Put at the target: The old tree' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  // The button asks before it moves a trigger that already has a place. After Cancel the stored
  // coordinates have to equal the ones read before.
  expect((await trigger('exampleTree'))?.latlng).toEqual(tree);

  await treeOnMap.press('Enter');
  const popup = page.getByRole('dialog', { name: 'The old tree' });
  // A point might separate thousands or decimals, so 1.500 is answered with a hint instead of
  // being taken as either. The value 40 then replaces it in the same field.
  await popup.getByLabel('Radius in metres').fill('1.500');
  await popup.getByText('without points or commas between thousands').waitFor();
  await popup.getByLabel('Radius in metres').fill('40');
  await popup.getByRole('button', { name: 'Save' }).click();
  await popup.waitFor({ state: 'detached' });
  await eventually(async () => expect((await trigger('exampleTree'))?.eventRadius).toBe(40));

  await page.getByRole('link', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Open: Docks' }).click();
  await page.locator('.office-map').getByRole('button', { name: 'The old tree' }).click();
  // The popup locator was made before the page was left. It still works because a locator looks
  // for its element again at each use, and here it finds the popup of the reopened location.
  expect(await popup.getByLabel('Radius in metres').inputValue()).toBe('40');
});

test('only a file with a route becomes the route of a Location', async () => {
  const page = await openOfficeDesk(server, customer, '/admin/game/rollout/exampleLocation/edit');
  // Hands the page a file made in memory, with the content wrapped in a gpx root element. Each
  // call replaces the choice made before.
  const choose = (name: string, content: string) =>
    page.locator('#gameGPX').setInputFiles({
      name,
      mimeType: 'application/gpx+xml',
      buffer: Buffer.from(`<gpx xmlns="http://www.topografix.com/GPX/1/1">${content}</gpx>`),
    });
  // A single waypoint is valid content but no route, so the page has to refuse it. The next file
  // has a route of two points.
  await choose('places.gpx', '<wpt lat="52" lon="4"/>');
  await page.getByText('This file holds no route.').waitFor();
  await choose('walk.gpx', '<rte><rtept lat="52" lon="4"/><rtept lat="52.1" lon="4"/></rte>');
  await page.getByRole('link', { name: 'walk.gpx' }).waitFor();
  // Both counts have to be zero: the message of the refused file is gone, and that file never
  // became a link. Since count() doesn't wait, this has to follow the wait for walk.gpx.
  expect(
    (await page.getByText('This file holds no route.').count()) +
      (await page.getByRole('link', { name: 'places.gpx' }).count()),
  ).toBe(0);
});

test('two authors write a Location in their own languages, and nothing typed during a save is lost', async () => {
  const path = '/admin/game/rollout/exampleLocation/edit';
  // Opens the editor for one author. The locators are bound to the form that holds the name field,
  // so a button such as Save in another form can't match.
  const open = async () => {
    const page = await openOfficeDesk(server, customer, path);
    const form = page.locator('form').filter({ has: page.getByLabel('Name of the location') });
    return {
      page,
      name: form.getByLabel('Name of the location'),
      description: form.getByLabel('Description'),
      flag: (language: string) => form.getByRole('button', { name: language }),
      save: () => form.getByRole('button', { name: 'Save' }).click(),
      add: () => form.getByRole('button', { name: 'Add a link' }).click(),
      address: form.getByRole('textbox', { name: /^Web address/ }),
      label: form.getByRole('textbox', { name: /^Text of the button/ }),
      unsaved: form.getByText('Not saved'),
    };
  };
  const stored = () => server.run(() => Games.findOne('exampleLocation'));
  const [anna, ben] = [await open(), await open()];
  // Kept from before the edits, because the list expected later is this one with the two new
  // languages behind it.
  const languages = (await stored())?.gameLanguages ?? [];

  await anna.page.getByLabel('Visitors may start a game here').check();
  await anna.page.getByText('setting “lobbyData”, by its id exampleLocation').waitFor();
  await anna.page.getByLabel('Visitors may start a game here').uncheck();

  await anna.flag('français').click();
  await ben.flag('中文').click();
  // A click throws when its locator matches several elements. The first click on this flag
  // therefore needs a single match, and from here on last() chooses among those that may be there.
  await ben.flag('中文').last().click();
  await ben.name.fill('公园之谜');
  await ben.add();
  await ben.address.last().fill('https://example.com/cn');
  await ben.label.last().fill('网站');
  await ben.save();
  await ben.unsaved.waitFor({ state: 'detached' });
  // Anna adds no link herself. The last one in her form is the one that Ben saved, so her English
  // texts join his in a single entry.
  await anna.address.last().fill('https://example.com/en');
  await anna.label.last().fill('Site');
  await anna.save();
  // French comes before Chinese although Ben saved first: the order is that of the clicks on the
  // flags.
  await eventually(async () => expect((await stored())?.gameLanguages).toEqual([...languages, 'fr', 'cn']));
  expect(await stored()).toMatchObject({
    gameName: { cn: '公园之谜' },
    gameLinks: expect.arrayContaining([
      { url: { cn: 'https://example.com/cn', en: 'https://example.com/en' }, key: { cn: '网站', en: 'Site' } },
    ]),
  });

  // The mark of the former save has to be gone, or the later wait for it to appear would succeed
  // too early.
  await anna.unsaved.waitFor({ state: 'detached' });

  // A link that a second tab has saved for the same author doesn't come back as another one.
  await anna.add();
  await anna.address.last().fill('https://example.com/tickets');
  await anna.label.last().fill('Tickets');
  await anna.unsaved.waitFor();
  // A page of the same context shares its browser storage with the first tab, so the link that
  // Anna typed but didn't save turns up here too.
  const second = await anna.page.context().newPage();
  await second.goto(server.url + path);
  await expect
    .poll(() =>
      second
        .getByRole('textbox', { name: /^Web address/ })
        .last()
        .inputValue(),
    )
    .toMatch('tickets');
  // This count already includes the unsaved link. After the second tab has saved, the store and
  // Anna's form both have to show just as many, not one more.
  const links = await anna.address.count();
  await second.getByRole('button', { name: 'Save' }).first().click();
  await eventually(async () => expect((await stored())?.gameLinks).toHaveLength(links));
  await second.close();
  await anna.unsaved.waitFor({ state: 'detached' });
  expect(await anna.address.count()).toBe(links);

  await anna.page.context().setOffline(true);
  await anna.page.getByText('No connection right now').waitFor();
  await anna.description.fill('Along the pond.');
  await anna.save();
  // Typed after the save was asked for, so it isn't part of that save. The store is expected to
  // get only the first sentence, and the longer text has to wait as a draft.
  await anna.description.fill('Along the pond. Bring bread.');
  await anna.page.getByRole('link', { name: 'Back' }).click();
  // While her save waits for its line, Ben saves his.
  await ben.description.fill('池塘边。');
  await ben.address.last().fill('https://example.com/cn');
  await ben.label.last().fill('门票');
  await ben.save();
  await ben.unsaved.waitFor({ state: 'detached' });
  await anna.page.context().setOffline(false);
  await eventually(async () => expect((await stored())?.gameDescription?.en).toBe('Along the pond.'));
  // Anna's save arrives after Ben's but carries English text, so his Chinese description has to
  // survive it.
  expect((await stored())?.gameDescription?.cn).toBe('池塘边。');
  await anna.page.getByRole('button', { name: 'Open: The Park Riddle' }).first().click();
  await anna.flag('English').last().click();
  // The longer text comes back when the location is opened again, and it still counts as not
  // saved.
  await expect.poll(() => anna.description.inputValue()).toBe('Along the pond. Bring bread.');
  await anna.unsaved.waitFor();
});

test('on a phone a tap that takes the focus from a field counts, though the map comes back by it', async () => {
  const page = await openOfficeDesk(server, customer, '/admin/game/rollout/exampleLocation/edit');
  await page.setViewportSize({ width: 375, height: 667 });
  const name = page.getByLabel('Name of the location');
  await name.click();
  // Scrolls until the field stands 300 pixels below the top of the window. With the field at 900,
  // for example, the page moves by 600.
  await name.evaluate(field => scrollBy(0, field.getBoundingClientRect().top - 300));
  const french = page.locator('form').filter({ has: name }).getByRole('button', { name: 'français' }).first();
  // The state is compared with the one before the tap, since an earlier test may have changed the
  // languages of this location.
  const before = await french.getAttribute('aria-pressed');
  await french.click();
  await expect.poll(() => french.getAttribute('aria-pressed')).not.toBe(before);
});
