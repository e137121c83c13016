import type { Browser, BrowserContextOptions, Page } from 'playwright-core';
import { afterAll, onTestFinished } from 'vitest';
import { launchChromium } from './chromium.ts';

const phone: BrowserContextOptions = {
  viewport: { width: 360, height: 740 },
  deviceScaleFactor: 2,
  isMobile: true,
  hasTouch: true,
  locale: 'en-GB',
  geolocation: { latitude: 52.52, longitude: 13.405, accuracy: 10 },
  permissions: ['geolocation', 'camera', 'microphone'],
};

export const desk: BrowserContextOptions = { viewport: { width: 1280, height: 800 }, isMobile: false, hasTouch: false };

export interface BrowserOptions extends BrowserContextOptions {
  /** Errors that this journey provokes; any other one fails the test. */
  expectedErrors?: RegExp;
  /** A phone that can't draw maps. */
  withoutGraphics?: boolean;
}

/** Takes away the methods that the oldest supported browsers lack, but for those that the journeys' queries need. */
function becomeOld(): void {
  const newer: [object, string][] = [
    [Array.prototype, 'toSorted toReversed toSpliced with'],
    [Array, 'fromAsync'],
    [String.prototype, 'isWellFormed toWellFormed'],
    [URL, 'canParse parse'],
    [Object, 'groupBy'],
    [Map, 'groupBy'],
    [Promise, 'withResolvers try'],
    [Intl, 'Segmenter'],
    [Set.prototype, 'union intersection difference symmetricDifference isSubsetOf isSupersetOf isDisjointFrom'],
    [AbortSignal, 'timeout any'],
    [window, 'requestIdleCallback scheduler OffscreenCanvas Iterator'],
  ];
  for (const [owner, names] of newer) for (const name of names.split(' ')) Reflect.deleteProperty(owner, name);
}

let browser: Promise<Browser> | undefined;
afterAll(async () => (await browser)?.close());

/**
 * Opens a page as on a phone of its own, with its own storage; pass `desk` for a large screen. Call it within a test:
 * errors in the page fail that test, and a failed test leaves a picture in .cache/failures.
 *
 * `page.context()` switches the network (`setOffline`) and moves the phone (`setGeolocation`).
 */
export async function openBrowser({ expectedErrors, withoutGraphics, ...options }: BrowserOptions = {}): Promise<Page> {
  // A browser that crashes fails the test that has it open, and no later one.
  browser ??= launchChromium().then(launched =>
    launched.on('disconnected', () => {
      browser = undefined;
    }),
  );
  const context = await (await browser).newContext({ ...phone, ...options });
  // Several journeys share a machine that may be slow.
  context.setDefaultTimeout(60_000);
  await context.addInitScript(becomeOld);
  if (withoutGraphics) await context.addInitScript('HTMLCanvasElement.prototype.getContext = () => null');
  const page = await context.newPage();

  const errors: string[] = [];
  const note = (error: string) => {
    // The journey itself has switched the network off, or has left the page while something was loading.
    if (/ERR_INTERNET_DISCONNECTED|ERR_ABORTED/.test(error) || expectedErrors?.test(error)) return;
    // Fonts come from outside, and no journey needs them.
    if (error.includes('https://fonts.googleapis.com')) return;
    errors.push(error);
  };
  context.on('weberror', error => note(String(error.error().stack)));
  context.on('console', message => {
    if (message.type() === 'error') note(`${message.text()} (${message.location().url})`);
  });
  context.on('requestfailed', request => note(`${request.failure()?.errorText} ${request.url()}`));

  onTestFinished(async ({ task }) => {
    if (task.result?.state === 'fail' || errors.length > 0) {
      const name = task.name.replace(/[^\p{L}\p{N}]+/gu, '-');
      await page.screenshot({ path: `.cache/failures/${name}-${Date.now()}.png` });
    }
    // Files that still load when the page closes fail, and nobody minds.
    const seen = errors.join('\n');
    await context.close();
    if (seen) throw new Error(`Errors in the page:\n${seen}`);
  });
  return page;
}
