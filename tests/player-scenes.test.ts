/*
 * Tests the camera and panorama views of assignments in a browser with a painted camera and
 * made-up turns of the phone. A small game with two triggers is written into the made world, its
 * pictures are served by routes of the page, and a trigger is fired on the server before its
 * assignment is opened. The tests then compare pixels and positions with values worked out from
 * the geometry. The numbers assume a screen of 360 by 740 pixels. If the variable OUT is set,
 * screenshots are kept in that folder.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import { compileTarget } from '#core/image-targets/compile.ts';
import { writeTargetFile } from '#core/image-targets/target-file.ts';
import { poster } from '#core/image-targets/testing.ts';
import { gameOfTeam } from '#model/places/copy-model.ts';
import { TestGame } from '#model/play/engine/test-game.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { ARItems, Groups, Teams } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { openTeamPhone } from './support/team-phone.ts';

const player = { userId: 'playerA', groupId: 'groupA', teamId: 'teamA' };
/**
 * One picture serves both sides: it is compiled into the target file that the page loads and
 * painted into the camera's view, so the one can be recognised in the other.
 */
const picture = poster(1, 300, 400);
const svg = (size: string, drawing: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="0 0 8 4">${drawing}</svg>`;
/**
 * The keys are patterns for the routes that open sets up, and the values are the answers to them.
 * The game below names the same addresses.
 */
const files: Record<string, { contentType: string; body: string | Buffer }> = {
  '**/test/poster.mind': { contentType: 'text/mind', body: Buffer.from(writeTargetFile([compileTarget(picture)])) },
  '**/test/ghost.svg': {
    contentType: 'image/svg+xml',
    body: svg('width="200" height="200"', '<circle cx="4" cy="2" r="2" fill="#ff0" stroke="#f00" stroke-width=".3"/>'),
  },
  // The left half of the picture is red, the right one blue; their border is straight ahead.
  '**/test/square.svg': {
    contentType: 'image/svg+xml',
    body: svg('width="800" height="400"', '<path fill="#f00" d="M0 0h4v4H0Z"/><path fill="#00f" d="M4 0h4v4H4Z"/>'),
  },
};

/**
 * The statue has both a picture to find with the camera and a panorama; the sky has a picture that
 * is bound to a direction and needs no target.
 */
const { group } = new TestGame({
  statue: {
    actions: [
      [
        'askopenquestion',
        {
          title: { en: 'Statue' },
          ar: { augmentationType: 'image', arItemId: 'tracker', augmentationUrl: '/test/ghost.svg' },
          arButton: { en: 'Meet the ghost' },
          vr: { vrType: 'equirectangular', vrUrl: '/test/square.svg' },
        },
      ],
    ],
  },
  sky: {
    actions: [
      [
        'askopenquestion',
        { title: { en: 'Sky' }, ar: { augmentationType: 'geo', augmentationUrl: '/test/ghost.svg' } },
      ],
    ],
  },
});

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  await server.transaction(async () => {
    // The void makes the callback return nothing, where Object.assign would hand back the draft.
    await Groups.update('groupA', draft => void Object.assign(draft, { game: group.game }));
    await Teams.update('teamA', draft => void Object.assign(draft, gameOfTeam(group)));
    const dated = { createdAt: new Date(), lastUpdated: new Date() };
    const tracker = { name: 'Poster', type: 'image-tracking', trackerImage: '/test/poster.png' };
    // The id is the arItemId that the statue names, and mindFileUrl leads to the compiled poster
    // among the files above.
    await ARItems.insert({
      _id: 'tracker',
      ...tracker,
      status: 'COMPLETED',
      mindFileUrl: '/test/poster.mind',
      _groupId: ['acme'],
      ...dated,
    });
  });
  return () => server.close();
});

const senses = ['camera', 'accelerometer', 'gyroscope', 'magnetometer'];

async function open(trigger: string, permissions = ['geolocation', ...senses]): Promise<Page> {
  // The trigger is fired as the player before the page opens, so that the assignment already
  // belongs to the team when the phone asks for it.
  await callAs(server, player.userId, handleEventTriggered, player.groupId, player.teamId, trigger);
  const page = await openTeamPhone(server, player, `/assignments/${trigger}`, { permissions });
  // The routes hold for this page alone and answer what it asks for from here on.
  for (const [address, file] of Object.entries(files)) await page.route(address, route => route.fulfill(file));
  return page;
}

/** Runs in the page: the camera at its back, 480 by 640, sees the picture turned by a quarter of a right angle. */
function hangUp({ width, height, grey }: { width: number; height: number; grey: number[] }): void {
  const sheet = Object.assign(document.createElement('canvas'), { width, height });
  // Each grey value becomes four bytes, three equal colours and a full alpha. From the greys 10
  // and 200 come 10, 10, 10, 255, 200, 200, 200, 255: byte 5 takes grey 5 >> 2 = 1, which is 200.
  const colours = Uint8ClampedArray.from({ length: grey.length * 4 }, (_, i) =>
    i % 4 === 3 ? 255 : (grey[i >> 2] ?? 0),
  );
  sheet.getContext('2d')?.putImageData(new ImageData(colours, width, height), 0, 0);
  const canvas = Object.assign(document.createElement('canvas'), { width: 480, height: 640 });
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;
  // A stream captured from a canvas gets a new frame when the canvas is painted, so painting goes
  // on every 50 milliseconds to keep the camera live.
  setInterval(() => {
    // Moves and turns of a canvas add up. Without the reset the picture would turn further with
    // every frame.
    context.resetTransform();
    context.fillStyle = '#87919b';
    context.fillRect(0, 0, 480, 640);
    // The origin goes to the middle of the frame before the turn, and the picture is drawn from
    // minus half its size, so it turns about its own centre.
    context.translate(240, 320);
    context.rotate(Math.PI / 8);
    context.drawImage(sheet, -120, -160, 240, 320);
  }, 50);
  const { mediaDevices } = navigator;
  // The front camera sees a plain black wall, as black is the colour a canvas fills with at first.
  const wall = Object.assign(document.createElement('canvas'), { width: 480, height: 640 });
  wall.getContext('2d')?.fillRect(0, 0, 480, 640);
  mediaDevices.getUserMedia = async request => {
    // Searching the request as text finds the word user however deep it is nested, as in
    // facingMode: 'user' or facingMode: { ideal: 'user' }.
    const isInFront = JSON.stringify(request).includes('"user"');
    return (isInFront ? wall : canvas).captureStream();
  };
  const camera = { kind: 'videoinput', label: '', groupId: '' } as MediaDeviceInfo;
  // Two cameras are listed, one for each direction, so that the page has something to switch
  // between.
  mediaDevices.enumerateDevices = async () => ['front', 'back'].map(deviceId => ({ ...camera, deviceId }));
}

test('a picture appears on the poster that the camera sees, and a picture of all directions turns', async () => {
  const page = await open('statue');
  // The grey values are spread into a plain array, which is what hangUp expects after the
  // arguments have been passed to the page.
  await page.evaluate(hangUp, { ...picture, grey: [...picture.data] });
  await page.getByRole('button', { name: 'Meet the ghost' }).tap();
  const view = page.getByRole('dialog');
  const hint = view.getByText('Point your camera at the picture');
  await view.locator('.overlayPicture').waitFor();
  // The hint must stay away once the poster is found, so the test looks half a second later and
  // not at the first moment.
  await page.waitForTimeout(500);
  expect(await hint.count()).toBe(0);
  // The frame covers the screen: 740 pixels for its 640. The ghost is as high as the poster.
  const ghost = await view.locator('.overlayPicture').boundingBox();
  // The poster is 320 high in the frame and 370 on the screen. A square of 370 turned by 22.5
  // degrees needs an upright box of 370 * (0.924 + 0.383), about 483 pixels. Around the middle of
  // the screen at 180, 370 that box starts near -62, 128.
  const side = 320 * (740 / 640) * (Math.cos(Math.PI / 8) + Math.sin(Math.PI / 8));
  const seen = { x: 180 - side / 2, y: 370 - side / 2, width: side, height: side };
  for (const measure of ['x', 'y', 'width', 'height'] as const) {
    expect(Math.abs((ghost?.[measure] ?? 0) - seen[measure])).toBeLessThan(5);
  }
  if (process.env.OUT) await page.screenshot({ path: `${process.env.OUT}/ar.png` });
  // The button changes to the camera that faces the player. There is no poster on the black wall,
  // so the hint returns.
  await view.getByRole('button', { name: 'Camera' }).tap();
  await hint.waitFor();
  await view.getByRole('button', { name: 'Close' }).tap();

  // The line fails at first; later the phone takes the graphics away for a while.
  await page.route('**/test/square.svg', route => route.fulfill({ body: 'cut off' }), { times: 1 });
  // The route added last is asked first, and it answers once with something that isn't a picture.
  // The next request falls through to the route from open, so the panorama can only appear if the
  // page tries again.
  await page.getByRole('button', { name: 'Look around in 360°' }).tap();
  await view.getByText('Loading AR').waitFor();
  await view.getByText('Drag with your finger to look around').waitFor();
  await view.locator('canvas').evaluate(async (canvas: HTMLCanvasElement) => {
    const graphics = canvas.getContext('webgl2')?.getExtension('WEBGL_lose_context');
    const happens = (name: string) => new Promise(resolve => canvas.addEventListener(name, resolve, { once: true }));
    // The listener is added before the context is lost, or the event could pass before anyone
    // waits for it.
    const lost = happens('webglcontextlost');
    graphics?.loseContext();
    await lost;
    const restored = happens('webglcontextrestored');
    // Restoring waits for a task of its own, so that the lost event has been fully dealt with.
    // WebGL restores a context only if a listener cancelled that event.
    setTimeout(() => graphics?.restoreContext());
    await restored;
  });
  if (process.env.OUT) await page.screenshot({ path: `${process.env.OUT}/vr.png` });
  const coloursAtSides = async () => {
    const shot = (
      await view.locator('canvas').screenshot({ path: process.env.OUT && `${process.env.OUT}/vr2.png` })
    ).toString('base64');
    // The screenshot is decoded in the page, because the browser can turn a PNG into pixels
    // without another library.
    return page.evaluate(async png => {
      const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${png}`)).blob());
      const { width, height } = image;
      const canvas = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d');
      canvas?.drawImage(image, 0, 0);
      // Two single pixels are read, at a tenth and nine tenths of the width and at 30 percent of
      // the height, each as red, green, blue and alpha.
      return [0.1, 0.9].map(x => [...(canvas?.getImageData(x * image.width, 0.3 * image.height, 1, 1).data ?? [])]);
    }, shot);
  };
  const [red, blue] = [
    [255, 0, 0, 255],
    [0, 0, 255, 255],
  ];
  expect(await coloursAtSides()).toEqual([red, blue]);
  // The first event gives the phone a direction to start from, the second turns it right by 90
  // degrees. Alpha counts anticlockwise, so a heading of 90 is sent as 270.
  for (const heading of [0, 90]) {
    await page.evaluate(alpha => {
      window.dispatchEvent(new DeviceOrientationEvent('deviceorientation', { alpha, beta: 90, gamma: 0 }));
    }, 360 - heading);
  }
  await view.getByText('Drag with your finger to look around').waitFor({ state: 'hidden' });
  // After the turn the middle of the blue half is straight ahead, and the red has left the view on
  // both sides.
  expect(await coloursAtSides()).toEqual([blue, blue]);
});

test.each([
  ['knows its place', undefined],
  ['keeps its place to itself', senses],
])('a picture stands in the east, where a phone that %s finds it when it turns there', async (_phone, permissions) => {
  // In the first case permissions is undefined, so the default of open applies, which includes the
  // location. The second case passes the senses alone.
  const page = await open('sky', permissions);
  await page.getByRole('button', { name: 'Start AR' }).tap();
  const view = page.getByRole('dialog');
  await view.getByText('Find AR Content').waitFor();
  const placeOfFirst = async (heading: number) => {
    await page.evaluate(async alpha => {
      for (let i = 0; i < 60; i++) {
        const turned = { alpha, beta: 90, gamma: 0, absolute: true };
        window.dispatchEvent(new DeviceOrientationEvent('deviceorientationabsolute', turned));
      }
    }, 360 - heading);
    // The headings are sent as alpha the other way round: 90 becomes 270 and 70 becomes 290. The
    // name of the screenshot keeps the heading.
    if (process.env.OUT) await page.screenshot({ path: `${process.env.OUT}/geo-${heading}.png` });
    return view.locator('.geoWorld img').first().boundingBox();
  };
  const { x = 0, y = 0, width = 0, height = 0 } = (await placeOfFirst(90)) ?? {};
  // Facing east, the middle of the picture must be the middle of the screen, 180 by 370, to within
  // 3 pixels.
  expect(Math.abs(x + width / 2 - 180)).toBeLessThan(3);
  expect(Math.abs(y + height / 2 - 370)).toBeLessThan(3);
  expect(width).toBeGreaterThan(150);
  const aside = await placeOfFirst(70);
  // Turning back by 20 degrees to the left moves the picture to the right, by more than 100
  // pixels.
  expect(aside?.x).toBeGreaterThan(x + 100);
});
