/*
 * Bundles a bare page, serves it from a test server and checks in a browser what the platform does
 * with camera, position, uploads, plugins and live documents. The page puts its functions on the
 * global object, and the tests call them through evaluate and compare the results with the
 * server's collections and storage. The hook has to build the bundle and add the routes before a
 * page can open. Each test opens its own page, while the counter and the storage are shared.
 */
import { build } from 'esbuild';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Phone } from '#platform/client/phone/phone.ts';
import { type AppScript, scriptApp } from '#platform/client/phone/scripted-app.ts';
import '#platform/server/client-files.ts';
import { route } from '#platform/server/http.ts';
import type { Server } from '#platform/server/server.ts';
import { storage } from '#platform/server/storage/storage.ts';
import { temporaryFolder, testServer } from '#platform/server/testing.ts';
import '#platform/server/upload-tickets.ts';
import { publication } from '#platform/server/publications.ts';
import { openBrowser } from '../support/browser.ts';
import { Counters, counter, Rises } from '../support/counting.ts';
import { testVideos } from './test-videos.ts';

// The platform's promises that only a real browser can show, on a page that has nothing else.

declare const phone: Phone;
/**
 * This object exists in the page only after open(true), which adds the scripted app. phone, scan
 * and upload are there on each page.
 */
declare const appScript: AppScript;
declare const scan: (text: string) => Promise<unknown>;
declare const upload: (megabytes: number, abortAt?: number) => Promise<{ address: string; seen: number[] }>;

// The returned folder is the start of each stored key, as the upload test sees in the address.
testVideos.authorise(() => 'videos/');
publication(counter, {}, () => [Counters.query({}, { fields: 'all' })]);

let server: Server;
beforeAll(async () => {
  // The bundle stays in memory, and the route below serves it from there. NODE_ENV is written in
  // as a constant because a browser has no process object.
  const built = await build({
    entryPoints: ['tests/platform/page.tsx'],
    bundle: true,
    write: false,
    format: 'esm',
    define: { 'process.env.NODE_ENV': '"production"' },
  });
  route('GET', '/test/page', () => ({
    type: 'text/html',
    body: '<link rel="icon" href="data:,"><body><script type="module" src="/test/page.js"></script>',
  }));
  route('GET', '/test/page.js', () => ({ type: 'text/javascript', body: built.outputFiles[0]?.text ?? '' }));
  // A folder of its own keeps files from elsewhere out of the list that the upload test compares
  // exactly.
  server = await testServer({ data: temporaryFolder() });
  await server.run(() => Counters.insert({ _id: 'one', count: 5 }));
});
afterAll(() => server.close());

async function open(isApp = false) {
  const page = await openBrowser();
  if (isApp) await page.addInitScript(scriptApp, 'Android' as const);
  await page.goto(`${server.url}/test/page`);
  return page;
}

test('a browser reads a code from its camera and puts the camera away afterwards', async () => {
  const page = await open();
  // The zero is the number of video elements left in the page after the scanner has closed.
  expect(await page.evaluate(() => scan('{"eventId":"fox"}'))).toEqual(['{"eventId":"fox"}', 0]);
  const position = await page.evaluate(
    () =>
      new Promise(found =>
        phone.watchPosition(
          ({ coords }) => found(coords.latitude),
          () => found('failed'),
          5000,
        ),
      ),
  );
  expect(position).toBe(52.52);
});

test('a position comes after all when it is allowed after a refusal', async () => {
  const page = await open();
  const context = page.context();
  // This takes away all permissions, so the camera is granted again and only the position remains
  // refused.
  await context.clearPermissions();
  await context.grantPermissions(['camera']);
  // The handle refers to the array in the page itself, so each jsonValue() reads what the one
  // watch has added by then.
  const heard = await page.evaluateHandle(() => {
    const told: unknown[] = [];
    phone.watchPosition(
      ({ coords }) => told.push(coords.latitude),
      () => told.push('refused'),
      5000,
    );
    return told;
  });
  await expect.poll(() => heard.jsonValue()).toEqual(['refused']);
  await context.grantPermissions(['geolocation']);
  await expect.poll(() => heard.jsonValue()).toEqual(['refused', 52.52]);
});

test('a file goes to the storage with its progress, and a cancelled one leaves nothing', async () => {
  const page = await open();
  const { address, seen } = await page.evaluate(() => upload(30));
  expect(address).toMatch(/^\/files\/videos\/film-\w+\.mov$/);
  // Equal to its own sorted copy, so the progress never goes back. It starts at 0 and ends at 1.
  expect(seen).toEqual(seen.toSorted((a, b) => a - b));
  expect([seen[0], seen.at(-1)]).toEqual([0, 1]);
  // The first report of 0 lies below the limit of 0.0001, so the upload is under way when it is
  // aborted. That fraction of 50 MB is 5,000 bytes.
  expect((await page.evaluate(() => upload(50, 0.0001))).address).toBe('Aborted');
  // The list has to hold just the first film, 30 × 1,000,000 bytes long, and no part of the
  // aborted one.
  expect(await server.run(() => storage().list('videos/'))).toEqual([
    { key: address.replace('/files/', ''), length: 30_000_000 },
  ]);
});

test('the app is known by its plugins', async () => {
  const page = await open(true);
  const told = await page.evaluate(async () => {
    await phone.ready;
    phone.vibrate(200);
    phone.openOutside('https://example.org');
    return [phone.isApp, phone.device?.id, appScript.done];
  });
  expect(told).toEqual([true, 'scripted-device', ['vibrate 200', 'open https://example.org _system']]);
});

test('a page shows a live document, keeps a tap that was made without a network, and is right when it is back', async () => {
  const page = await open();
  const button = page.getByRole('button');
  await button.getByText('5 connected').waitFor();
  const raise = () =>
    server.run(() =>
      Counters.update('one', counter => {
        counter.count += 10;
      }),
    );
  await raise();
  await button.getByText('15 connected').waitFor();

  await page.context().setOffline(true);
  await button.tap();
  // The tap shows at once; a change from elsewhere can't.
  await button.getByText('16').waitFor();
  // The store now stands at 25 while the page shows 15 + 1 = 16. Once the tap arrives, both have
  // to reach 26, which shows that the tap is applied to the newer count and doesn't overwrite it.
  await raise();
  expect(await server.run(() => Rises.count())).toBe(0);

  await page.context().setOffline(false);
  await button.getByText('26 connected').waitFor();
  // The page shows its provisional result until the answer comes.
  await expect.poll(() => server.run(() => Counters.findOne('one'))).toMatchObject({ count: 26 });
  // The tap was kept and sent again, but it may count only once.
  expect(await server.run(() => Rises.count())).toBe(1);
});
