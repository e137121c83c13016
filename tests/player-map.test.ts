/*
 * Plays the map in a browser with a made-up position and a map service that the test starts
 * itself. Teams of the example game walk, drag and place triggers, and the results are read both
 * from the page and from the server's records. Each of the player tests uses a team of its own, so
 * the steps of one don't disturb another. The server and the map service are shared, and so is the
 * record of what the service was asked for.
 */
import type { Locator } from 'playwright-core';
import { beforeAll, expect, test, vi } from 'vitest';
import '#model/all.server.ts';
import { centre, placeOf } from '#model/example/example-game.ts';
import { GameTypes, Groups, Teams, Tracks } from '#model/registry.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { startMapService } from '#ui/map/map-stand-in.server.ts';
import { exampleTeams } from './support/example-teams.ts';
import { openOfficeDesk } from './support/office-desk.ts';
import { openTeamPhone } from './support/team-phone.ts';

const teamId = 'alpha';
const tree = placeOf('exampleTree') ?? { lat: 0, lng: 0 };
/**
 * A degree of latitude is taken as 111,195 metres, so 200 metres north adds about 0.0018 degrees.
 * The longitude stays, which makes the way a straight line to the tree.
 */
const northOfTree = (metres: number) => ({ latitude: tree.lat + metres / 111_195, longitude: tree.lng, accuracy: 10 });

let server: Server;
let maps: Awaited<ReturnType<typeof startMapService>>;
beforeAll(async () => {
  // The map service starts first because the server is given its settings.
  maps = await startMapService(centre);
  server = await testServer({ settings: { public: maps.settings } });
  return () => Promise.all([server.close(), maps.close()]);
});

/**
 * A team that isn't found counts as one without steps.
 */
const entries = async () => (await server.run(() => Teams.findOne(teamId)))?.eventSteps ?? [];
const reached = async () => (await entries()).map(({ eventId }) => eventId);
const lastLatitude = async () => (await server.run(() => Tracks.findOne({ team: teamId })))?.coords.latitude;

test('a team walks into a trigger on the map, and reads of it before', async () => {
  const phone = { ...(await exampleTeams(server, 'Alpha')), teamId };
  const page = await openTeamPhone(server, phone, '', { geolocation: northOfTree(200) });
  const map = page.url();
  const marker = page.getByRole('button', { name: 'The old tree' });
  await marker.waitFor();
  // The map has streets with their names and signs, without a key for a service.
  await page.getByText('Data from OpenStreetMap').waitFor();
  // The requests arrive in no fixed order, so they are sorted before they are compared.
  await expect.poll(() => [...maps.asked].sort()).toEqual(['fonts', 'sprites', 'styles', 'tiles', 'town']);

  // The next trigger to place begins at the last one's marker: this must be there to be moved.
  await server.run(() =>
    Teams.update(teamId, team => {
      const pond = team.events.find(({ _id }) => _id === 'examplePond');
      if (!pond) return;
      pond.genericProperties.eventVisible = true;
      // Both entries are the same pond and differ by placementId, so the button to place one must
      // still be there after the first tap.
      team.placeableEvents = ['one', 'two'].map(placementId => ({ ...pond, placementId }));
    }),
  );
  const place = page.getByRole('button', { name: /^Place / });
  await place.tap();
  await expect.poll(() => page.locator('.marker').count()).toBe(3);
  // The picture of the second pond must be the topmost thing at its own middle; under the first
  // one's marker it couldn't be grabbed.
  const isOnTop = await page.locator('.placeableMarker img').evaluate(picture => {
    const { x, y, width, height } = picture.getBoundingClientRect();
    return document.elementFromPoint(x + width / 2, y + height / 2) === picture;
  });
  expect(isOnTop).toBe(true);
  await place.tap();
  // With both ponds placed nothing is left to place, and the button goes.
  await place.waitFor({ state: 'detached' });

  await marker.tap();
  await page.getByText('The gardener carved a question here.').waitFor();
  await page.getByRole('button', { name: 'Start', exact: true }).waitFor();

  // Phones tell their place again and again; the server hears of it once a second.
  const walk = (metres: number, until: () => Promise<void>) => {
    let accuracy = 5;
    const tellPlace = async () => {
      // The accuracy grows with each try, 6, 7, 8 and so on, so that no two positions told are the
      // same even when the place is.
      await page.context().setGeolocation({ ...northOfTree(metres), accuracy: ++accuracy });
      await until();
    };
    // A failed expectation in until makes waitFor try again after 300 milliseconds, for up to 20
    // seconds; that is how the position gets told repeatedly.
    return vi.waitFor(tellPlace, { timeout: 20_000, interval: 300 });
  };
  // Browsers take the graphics away from pages that rest.
  await page.evaluate(() => {
    const canvas = document.querySelector<HTMLCanvasElement>('.maplibregl-canvas');
    canvas?.getContext('webgl2')?.getExtension('WEBGL_lose_context')?.loseContext();
  });
  // The marker first has to vanish with the lost graphics. Waiting for it straight away could be
  // satisfied by the old one.
  await marker.waitFor({ state: 'detached' });
  await marker.waitFor();

  // Once the server's record holds the latitude for 24 metres, the empty list below means that the
  // team was heard there and set off nothing. At 20 metres the trigger goes off.
  await walk(24, async () => expect(await lastLatitude()).toBe(northOfTree(24).latitude));
  expect(await reached()).toEqual([]);
  await walk(20, async () => expect(await reached()).toEqual(['exampleTree']));
  // Until its question has opened, a page that begins anew opens that in place of the map.
  await page.getByText('Which of these never grew in a garden?').waitFor();

  // The page may end in a pocket: its phone is the same at the next visit, not one that comes later than the others.
  const visit = async () => (await entries())[0]?.visit;
  // The time and the phone's name are read before the page is left, to compare them with those of
  // the next visit.
  const { at = 0, phone: name } = (await visit()) ?? {};
  await page.goto(map);
  // A later time shows that the new page has reported its visit, and only then does the comparison
  // of the names mean anything.
  await walk(20, async () => expect((await visit())?.at).toBeGreaterThan(at));
  expect((await visit())?.phone).toBe(name);
});

test('who tries a game from home sees it at once, and walks there by dragging the team', async () => {
  const phone = { ...(await exampleTeams(server, 'Gamma')), teamId: 'gamma' };
  // Without the permission for its location the phone has no place to tell, so the team is moved
  // by hand.
  const page = await openTeamPhone(server, phone, '', { permissions: [] });
  const centreOf = async (marker: Locator) => {
    const { x = 0, y = 0, width = 0, height = 0 } = (await marker.boundingBox()) ?? {};
    return [x + width / 2, y + height / 2] as const;
  };
  // In this test tree is the marker on the page, not the place of that name at the top.
  const tree = page.getByRole('button', { name: 'The old tree' });
  await tree.waitFor();
  await page.mouse.move(...(await centreOf(page.locator('.positionMarker'))));
  await page.mouse.down();
  // The way is split into five moves, so the page sees a drag and not a single jump.
  await page.mouse.move(...(await centreOf(tree)), { steps: 5 });
  await page.mouse.up();
  await page.getByText('Which of these never grew in a garden?').waitFor();
});

test('a phone that can’t draw the map says so, and its team walks into triggers all the same', async () => {
  const { lat: latitude, lng: longitude } = tree;
  const phone = { ...(await exampleTeams(server, 'Beta')), teamId: 'beta' };
  // The phone stands right at the tree, so the trigger opens without a step being taken.
  const page = await openTeamPhone(server, phone, '', {
    geolocation: { latitude, longitude, accuracy: 10 },
    withoutGraphics: true,
  });
  await page.getByText('The old tree').waitFor();
  await page.getByRole('button', { name: 'Close' }).tap();
  await page.getByText('This device can’t draw the map.').waitFor();

  await server.run(() =>
    Teams.update('beta', team => {
      team.placeableEvents = team.events.slice(0, 1).map(trigger => ({ ...trigger, placementId: 'one' }));
    }),
  );
  await page.getByRole('button', { name: /^Place / }).tap();
  const placed = async () => (await server.run(() => Groups.findOne(phone.groupId)))?.events;
  // The trigger ends up among the group's events at the place where the phone stands, though there
  // is no map to show it on.
  await expect.poll(placed).toContainEqual(expect.objectContaining({ placementId: 'one', latlng: tree }));
});

test('authors see streets without a key, too', async () => {
  await exampleTeams(server);
  const author = (await server.run(() => GameTypes.findOne({})))?.user ?? '';
  // The tests before this one have already asked for tiles. Without clearing, the check at the end
  // would pass before the author's page had loaded a map.
  maps.asked.clear();
  const page = await openOfficeDesk(server, author, '/admin');
  await page.getByText('Data from OpenStreetMap').waitFor();
  await expect.poll(() => [...maps.asked]).toContain('tiles');
});
