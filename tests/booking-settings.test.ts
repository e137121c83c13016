import { expect, test } from 'vitest';
import '#model/all.server.ts';
import { opaqueId, startBookingPlatform } from '#model/booking/booking-stand-in.server.ts';
import { startMailService } from '#model/mails/mail-stand-in.server.ts';
import { GameSettings, Integrations } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import '#platform/server/client-files.ts';
import { testServer } from '#platform/server/testing.ts';
import { openOfficeDesk } from './support/office-desk.ts';

const application = { DOMAIN: 'acme-tours', APP_API_KEY: 'key', APP_API_SECRET: 'secret', APP_SCOPE: 'a' };

test('a connected customer says what bookings become; a copy has to differ before it can be saved', async ({
  onTestFinished,
}) => {
  const platform = await startBookingPlatform(application, () => server.url);
  const mails = await startMailService();
  const outside = { ...platform.settings, ...mails.settings, ALLOW_PRIVATE_ADDRESSES: true };
  const server = await testServer({ settings: { private: outside } });
  onTestFinished(async () => {
    await server.close();
    await Promise.all([platform.close(), mails.close()]);
  });
  await makeWorld(server);

  const appStore = `${platform.url}/acme-tours/appstore/oauth`;
  const agreed = await fetch(`${appStore}/authorize?redirect_uri=${server.url}&state=x`, { redirect: 'manual' });
  const code = new URL(agreed.headers.get('location') ?? '').searchParams.get('code');
  const answer = await fetch(`${appStore}/access_token`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ client_id: 'key', client_secret: 'secret', code }),
  });
  const bokun = { domain: 'acme-tours', ...(await answer.json()) };
  // Another account of the customer doesn't answer, which leaves this one's products.
  const silent = { domain: 'acme-museums', access_token: 'old' };
  await server.run(async () => {
    for (const account of [silent, bokun]) {
      await Integrations.insert({ userId: 'adminA', code: 'x', supplier: 'BOKUN', isPending: false, bokun: account });
    }
  });

  const page = await openOfficeDesk(server, 'adminA', '/admin/gametype/api');
  await page.getByRole('button', { name: 'New settings' }).click();
  const form = page.getByRole('dialog', { name: 'New settings' });
  await form.getByLabel('Name of the game').fill('By the river');
  await form.getByLabel('Description of the game').fill('Along the water.');
  await form.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Choose an experience and a rate').waitFor();
  await page.getByRole('button', { name: 'Close' }).last().click();

  await form.getByLabel('Experience').selectOption('City tour');
  await form.getByLabel('Rate').selectOption('Team');
  await form.getByLabel('Game type').selectOption('Tour A');
  await form.getByLabel('Location').selectOption('Town A');
  await form.getByLabel('Who plays').selectOption('Teams with a main device');
  await form.getByRole('button', { name: 'Email to the guest' }).click();
  await form.getByLabel('Template').selectOption('Welcome');
  await form.getByRole('button', { name: 'Save' }).click();
  const rows = page.getByRole('row').filter({ hasText: 'City tour' });
  await rows.waitFor();
  expect(await server.run(() => GameSettings.findOne({}))).toMatchObject({
    gameId: 'locationA',
    experienceRateName: 'Team',
    gameSettings: {
      groupMainMode: true,
      groupGameName: { en: 'By the river' },
      groupMailTemplate: { templateId: { en: '7' } },
    },
  });

  await rows.getByRole('button', { name: 'Make a copy' }).click();
  const copy = rows.filter({ has: page.getByLabel('Yes') });
  await copy.getByRole('button', { name: 'Open' }).click();
  const opened = page.getByRole('dialog', { name: 'Booking platform' });
  await expect.poll(() => opened.getByLabel('Experience').inputValue()).toBe(opaqueId('Experience', 11));
  await opened.getByRole('button', { name: 'Save' }).click();
  await page.getByText('There are settings for this location and rate already').waitFor();
  await page.getByRole('button', { name: 'Close' }).last().click();
  await opened.getByRole('button', { name: 'Close' }).click();
  await copy.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await copy.waitFor({ state: 'detached' });
  await expect.poll(() => server.run(() => GameSettings.count())).toBe(1);
});
