/*
 * Checks in a browser that the play screen stays usable when a map is crowded. One test fills the
 * team alpha with scores, a timer, a picture over the map and a trigger to place, then measures
 * the page by functions that run inside it. The same round of checks goes over an upright and a
 * sideways screen, first in the interface that the example game starts with and then in the one
 * chosen by a theme with uiVersion old. Data changes on the server while the page stays open, so
 * the page has to follow without a reload.
 */
import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import { globals } from '#core/globals.ts';
import { placeOf } from '#model/example/example-game.ts';
import type { StepEntry } from '#model/play/progress.ts';
import { Groups, Teams, Themes } from '#model/registry.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { exampleTeams } from './support/example-teams.ts';
import { openTeamPhone } from './support/team-phone.ts';

const { lat: latitude, lng: longitude } = placeOf('exampleTree') ?? { lat: 0, lng: 0 };
const sizes = [
  { width: 360, height: 640 },
  { width: 740, height: 360 },
];

let server: Server;
beforeAll(async () => {
  server = await testServer();
  return () => server.close();
});

/** Runs in the page: the buttons whose middle takes no tap. */
const coveredButtons = () =>
  [...document.querySelectorAll<HTMLElement>('.playScreen button')]
    .filter(button => {
      const { x, y, width, height } = button.getBoundingClientRect();
      // The middle is in viewport coordinates, and a tap on a child such as an icon counts as the
      // button's own. Outside the viewport elementFromPoint gives null, which no button contains,
      // so a button pushed off the screen is reported as well.
      return !button.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    })
    .map(button => button.ariaLabel || button.textContent);

/** Runs in the page: whether the button that places a trigger lies beside the marker that shows where. */
const seesWhatIsPlaced = () => {
  const marker = document.querySelector('.placeableMarker')?.getBoundingClientRect();
  const button = document.querySelector(':is(.mapMessages, .olderMessages) button')?.getBoundingClientRect();
  // Beside means below the button or to the right of it. A marker that begins at 300 pixels under
  // a button that ends at 120 passes; one that reaches under the button from above doesn't. If
  // either is missing the result is false, so the check can't pass on an empty page.
  return !!marker && !!button && (marker.top > button.bottom || marker.left > button.right);
};

/** Runs in the page: the animations that don't end. */
const movingThings = () =>
  document
    .getAnimations()
    .filter(({ playState }) => playState === 'running')
    .map(({ effect }) => (effect as KeyframeEffect).target?.className);

test('on a map full of things every button takes its taps, upright and sideways, in both interfaces', async () => {
  const { userId, groupId } = await exampleTeams(server, 'Alpha');
  const setRanking = (visible: boolean) =>
    server.run(() =>
      Teams.update('alpha', team => {
        team.showHighscores = { visible };
      }),
    );
  await setRanking(false);
  const phone = { userId, groupId, teamId: 'alpha' };
  // The phone stands 0.002 degrees north of the tree, about 220 metres, which leaves some distance
  // between the two on the map.
  const page = await openTeamPhone(server, phone, '', {
    geolocation: { latitude: latitude + 0.002, longitude, accuracy: 10 },
  });
  const settings = await page.getByRole('button', { name: 'Settings' }).boundingBox();
  const bubble = await page.locator('#upper').boundingBox();
  // While the ranking is hidden, the right edge of the settings button must stay within the right
  // edge of the bubble.
  expect((settings?.x ?? 0) + (settings?.width ?? 0)).toBeLessThan((bubble?.x ?? 0) + (bubble?.width ?? 0));

  await setRanking(true);
  await server.run(() =>
    Teams.update('alpha', team => {
      const [score] = team.properties;
      // Twelve copies of the first score crowd the screen; each gets an id of its own, score0 to
      // score11.
      if (score) for (let i = 0; i < 12; i++) team.properties.push({ ...score, _id: `score${i}` });
      for (const { latlng, genericProperties } of team.events) genericProperties.compassActive = !!latlng;
      const now = Date.now();
      // The timer has 900,000 milliseconds to go, a quarter of an hour, so it is still running
      // while the checks are made.
      const timer = { status: 'RUNNING', visible: true, started: now, endDateTime: now + 900_000, cronJobId: '' };
      team.eventSteps = [{ eventId: 'exampleTree', step: 0, timer } as StepEntry];
      const image = { url: '/images/example-map.png' };
      team.placeableEvents = team.events.filter(({ _id }) => _id === 'examplePond');
      team.mapOverlay = { visible: true, image, closeInfo: { closeable: true } } as typeof team.mapOverlay;
    }),
  );
  // What the picture on the map hides is covered, too, though it lets taps through.
  await page.addStyleTag({ content: '.mapOverlay { pointer-events: auto !important }' });
  const expectFreeButtons = async () => {
    // Both buttons must be there first: a page that hasn't shown them yet would have no covered
    // buttons and pass for nothing.
    await page.getByRole('button', { name: 'Open compass' }).waitFor();
    await page.getByRole('button', { name: 'Place The pond here' }).waitFor();
    for (const size of sizes) {
      await page.setViewportSize(size);
      // The layout may need a moment after the change of size, so the page is measured again until
      // it fits.
      await expect.poll(() => page.evaluate(coveredButtons)).toEqual([]);
      await expect.poll(() => page.evaluate(seesWhatIsPlaced)).toBe(true);
      // Who follows the compass still finds what there is to place.
      await page.getByRole('button', { name: 'Open compass' }).tap();
      await expect.poll(() => page.evaluate(coveredButtons)).not.toContain('Place The pond here');
      // The compass has to be closed again, because the next size and the next round start by
      // waiting for the button that opens it.
      await page.getByRole('button', { name: 'Close compass' }).tap();
    }
  };
  await expectFreeButtons();
  // A map that nobody touches comes to rest, or the battery is empty by noon.
  await expect.poll(() => page.evaluate(movingThings)).toEqual([]);
  await server.run(async () => {
    // The copy leaves out _id, so that it doesn't carry the default theme's id, and newTheme; the
    // id that insert returns is then set as the theme of the group's game.
    const { _id, newTheme, ...older } = globals.DEFAULT_THEME;
    const themeId = await Themes.insert({ ...older, name: 'Harbour', uiVersion: 'old' });
    await Groups.update(groupId, ({ game }) => {
      game.genericProperties.gameTypeTheme = themeId;
    });
  });
  await page.getByRole('banner').waitFor();
  await expectFreeButtons();
});
