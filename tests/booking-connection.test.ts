import { expect, test } from 'vitest';
import '#model/all.server.ts';
import { startBookingPlatform } from '#model/booking/booking-stand-in.server.ts';
import { Integrations } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import { hashPassword, setPassword } from '#platform/server/accounts/passwords.ts';
import '#platform/server/client-files.ts';
import { testServer } from '#platform/server/testing.ts';
import { openBrowser } from './support/browser.ts';

const application = { DOMAIN: 'acme-tours', APP_API_KEY: 'key', APP_API_SECRET: 'secret', APP_SCOPE: 'a' };

test('a customer comes from the booking platform, signs in, agrees there and is connected', async ({
  onTestFinished,
}) => {
  const platform = await startBookingPlatform(application, () => server.url);
  onTestFinished(() => platform.close());
  const server = await testServer({
    settings: { private: { ...platform.settings, ALLOW_PRIVATE_ADDRESSES: true } },
  });
  onTestFinished(() => server.close());
  await makeWorld(server);
  await server.run(async () => setPassword('adminA', await hashPassword('Secret1')));

  const page = await openBrowser({ expectedErrors: /favicon/ });
  await page.goto(platform.url);
  await page.getByRole('link', { name: 'Connect' }).tap();
  await page.getByText('Oauth Login').waitFor();
  await page.getByRole('textbox', { name: 'User name or email address' }).fill('adminA');
  await page.getByLabel('Password').fill('wrong');
  await page.getByRole('button', { name: 'Sign in' }).tap();
  await page.getByRole('alert').waitFor();

  await page.getByLabel('Password').fill('Secret1');
  await page.getByRole('button', { name: 'Sign in' }).tap();
  await page.getByText('Your booking account is connected.').waitFor();
  expect(await server.run(() => Integrations.findOne({ userId: 'adminA' }))).toMatchObject({ isPending: false });

  // The platform's code counts once: a reload doesn't send it again.
  await page.reload();
  await page.getByText('This connection request isn’t valid any more.').waitFor();
});
