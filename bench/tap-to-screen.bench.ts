import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { WebSocketServer } from 'ws';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { createNodeClient } from '#platform/client/client-node.ts';
import { memoryStorage } from '#platform/client/storage.ts';
import { write } from '#platform/shared/wire.ts';
import { launchChromium } from '#tests/support/chromium.ts';
import { startServer } from '#tests/support/server.ts';
import { prepareDay, startPhones, tell } from './busy-day.ts';

// With the two phones on whose screens the time is taken there are 200.
const groupCount = 5;
const teamsPerGroup = 20;
const phonesPerTeam = 2;

const answersToWarmUp = 15;
const answersToMeasure = 60;

interface OpenedPhone {
  login: string;
  groupId: string;
  teamId: string;
}

async function openPhone(browser: Browser, url: string, { login, groupId, teamId }: OpenedPhone): Promise<Page> {
  const context = await browser.newContext({
    viewport: { width: 360, height: 740 },
    geolocation: { latitude: 52, longitude: 5, accuracy: 10 },
    permissions: ['geolocation'],
  });
  const page = await context.newPage();
  const stored = { login, 'login-state': write({ activeTeam: { value: teamId, userId: groupId } }) };
  await page.addInitScript(kept => Object.assign(localStorage, kept), stored);
  await page.goto(`${url}/play/${groupId}`);
  await page.getByRole('button', { name: /^points/ }).waitFor();
  return page;
}

/** Opens a page of the application as its own links do. */
const follow = (page: Page, href: string) =>
  page.evaluate(address => {
    const link = Object.assign(document.createElement('a'), { href: address });
    document.body.append(link);
    link.click();
    link.remove();
  }, href);

/** Runs in the page: the time when it shows that many points, by a clock that all pages of a computer share. */
const pointsShown = async (points: number) => {
  const changes = { subtree: true, attributes: true, childList: true };
  while (!document.querySelector(`[aria-label="points ${points}"]`)) {
    await new Promise(resolve =>
      new MutationObserver((_changes, observer) => {
        observer.disconnect();
        resolve(undefined);
      }).observe(document.body, changes),
    );
  }
  return performance.timeOrigin + performance.now();
};

/** Runs in a page: the time of one message to a server that sends it back. */
const roundTrip = async (address: string) => {
  const page = globalThis as { bare?: WebSocket };
  if (!page.bare) {
    page.bare = new WebSocket(address);
    await new Promise(resolve => page.bare?.addEventListener('open', resolve));
  }
  const { bare } = page;
  const start = performance.now();
  const back = new Promise(resolve => bare.addEventListener('message', resolve, { once: true }));
  bare.send('here');
  await back;
  return performance.now() - start;
};

const middle = (list: readonly number[]) => list.toSorted((a, b) => a - b)[list.length >> 1] ?? 0;

/** From one phone's answer to the new score on the other phone's screen, ÷ a bare round trip between a page and a server. */
export default async function tapToScreen(): Promise<string[]> {
  const data = mkdtempSync(join(tmpdir(), 'bench-'));
  const groups = await prepareDay({ data, groupCount, teamsPerGroup });
  const server = await startServer({ data });
  const [{ _id: groupId = '', login = '', teams = [] } = {}] = groups;
  const teamId = teams.pop() ?? '';
  const crowd = startPhones(1);
  await tell(crowd, () => ({ do: 'connect', phones: { url: server.url, groups, phonesPerTeam } }));
  await tell(crowd, () => ({ do: 'stroll' }));

  const echo = new WebSocketServer({ port: 0, perMessageDeflate: false });
  echo.on('connection', socket => socket.on('message', (message, binary) => socket.send(message, { binary })));
  const { port } = echo.address() as { port: number };
  const storage = memoryStorage();
  storage.setItem('login', login);
  const starter = createNodeClient({ url: server.url, storage });
  const browser = await launchChromium();
  const [first, second] = await Promise.all(
    [1, 2].map(() => openPhone(browser, server.url, { login, groupId, teamId })),
  );
  if (!first || !second) throw new Error('The phones did not open.');

  const [taps, bare]: number[][] = [[], []];
  for (let points = 1; points <= answersToWarmUp + answersToMeasure; points++) {
    await starter.call(handleEventTriggered, groupId, teamId, 'riddle');
    await follow(first, `/play/${groupId}/assignments/riddle`);
    await first.getByRole('textbox').fill('a boat');
    const shown = second.evaluate(pointsShown, points);
    const tapped = await first.getByRole('button', { name: 'Send answer' }).evaluate(button => {
      const now = performance.timeOrigin + performance.now();
      (button as HTMLElement).click();
      return now;
    });
    const time = (await shown) - tapped;
    await first.waitForURL(`**/play/${groupId}`);
    const trip = await second.evaluate(roundTrip, `ws://127.0.0.1:${port}`);
    if (points <= answersToWarmUp) continue;
    taps?.push(time);
    bare?.push(trip);
  }

  await browser.close();
  for (const phone of crowd) phone.disconnect();
  echo.close();
  await server.stop();
  rmSync(data, { recursive: true });
  return [
    `tap-to-screen: ${(middle(taps ?? []) / middle(bare ?? [])).toFixed(1)}`,
    `tap-to-screen-ms: ${middle(taps ?? []).toFixed(1)}`,
  ];
}
