import type { Page } from 'playwright-core';
import { launchChromium } from '#tests/support/chromium.ts';

/**
 * Opens a page in a fresh browser and gives the kilobytes of scripts and styles that it loads, as sent: compressed. A
 * visit may lead on from there.
 */
export async function pageLoadKilobytes(url: string, visit?: (page: Page) => Promise<void>): Promise<number> {
  const browser = await launchChromium();
  try {
    const page = await browser.newPage();
    let bytes = 0;
    page.on('response', response => {
      if (!/\.(js|css)$/.test(new URL(response.url()).pathname)) return;
      // The size is that of the header: a browser's own figures leave out workers.
      bytes += Number(response.headers()['content-length']);
    });
    await page.goto(url, { waitUntil: 'networkidle' });
    await visit?.(page);
    return Math.round(bytes / 1000);
  } finally {
    await browser.close();
  }
}
