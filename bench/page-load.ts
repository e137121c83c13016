import { launchChromium } from '#tests/support/chromium.ts';

/** Opens a page in a fresh browser and gives the kilobytes of scripts and styles that it loads, as sent: compressed. */
export async function pageLoadKilobytes(url: string): Promise<number> {
  const browser = await launchChromium();
  try {
    const page = await browser.newPage();
    const sizes: Promise<number>[] = [];
    page.on('requestfinished', request => {
      if (['script', 'stylesheet'].includes(request.resourceType())) {
        sizes.push(request.sizes().then(size => size.responseBodySize));
      }
    });
    await page.goto(url, { waitUntil: 'networkidle' });
    const bytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
    return Math.round(bytes / 1000);
  } finally {
    await browser.close();
  }
}
