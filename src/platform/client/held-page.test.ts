/*
 * Plays one page's end and the start of the next in a single process, with a scripted server,
 * shared memory storage and stubbed browser globals. A second client on the same storage stands
 * for the next page, and the number of calls its connection hears shows whether the first page has
 * handed its waiting call over.
 */
import { expect, test, vi } from 'vitest';
import { holdPage } from './held-page.ts';
import { createPageClient, loadAnewInReach } from './page.ts';
import { ScriptedServer, settled } from './scripted-server.ts';
import { memoryStorage } from './storage.ts';

test('a held page leaves its waiting calls to the next one when it goes, and keeps them when its user stays', async () => {
  const [events, reload, server] = [new EventTarget(), vi.fn(), new ScriptedServer()];
  vi.stubGlobal('addEventListener', events.addEventListener.bind(events));
  vi.stubGlobal('location', { origin: 'http://server', href: 'http://server/play', reload });
  vi.stubGlobal('fetch', async () => new Response());
  const options = { storage: memoryStorage(), tab: memoryStorage(), WebSocket: server.WebSocket };
  const openNext = async () => {
    createPageClient(options);
    await settled();
    return server.line.heard('call').length;
  };
  const client = createPageClient(options);
  await settled();
  void client.callByName('test.slow');
  // This promise never settles, so the page stays held to the end of the test.
  void holdPage(new Promise(() => {}));
  await loadAnewInReach();
  expect(reload).toHaveBeenCalledTimes(1);
  expect(await openNext()).toBe(0);
  // Only the real departure hands the call over: the count goes from 0 to 1.
  events.dispatchEvent(new Event('pagehide'));
  expect(await openNext()).toBe(1);
});
