import type { Page } from 'playwright-core';

/** Answers a question by one of its buttons. A very quick answer has to be confirmed. */
export async function choose(page: Page, answer: string): Promise<void> {
  await page.getByRole('button', { name: answer }).tap();
  const sure = page.getByRole('button', { name: /^Yes, (send it|go ahead)$/ });
  if (await sure.isVisible()) await sure.tap();
}
