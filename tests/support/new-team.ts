import type { Page } from 'playwright-core';

/** Goes from the first page behind a game's code into the game, as a new team of four with the PIN 0042. */
export async function makeTeam(page: Page, name: string): Promise<void> {
  const press = (button: string) => page.getByRole('button', { name: button }).click();
  await press('Continue');
  await press('New team');
  await page.getByLabel('What’s your team called?').fill(name);
  await page.keyboard.press('Enter');
  await page.getByLabel('How many of you are playing?').fill('4');
  await page.keyboard.press('Enter');
  await page.getByLabel('PIN 1').waitFor();
  await page.keyboard.type('0042');
  await page.getByLabel('I agree to the').check();
  await press('Continue');
}
