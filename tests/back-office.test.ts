/*
 * Works through the back office in a browser, first as a member of the staff and then as a
 * customer, and compares some of the results with what the server has stored. Both tests use one
 * server and the same example customer, renamed to amelie so that the pages can be searched for
 * that name. The first test therefore has to leave the customer in place and with the admin role,
 * or the second could not work with that account.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { eventually } from './support/eventually.ts';
import '#model/all.server.ts';
import { makeExample } from '#model/example/example-customer.server.ts';
import { TrovelRoot } from '#model/partitions.ts';
import { GameTypes, Settings } from '#model/registry.ts';
import { createAccount } from '#platform/server/accounts/records.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { hasRole, Users } from '#platform/shared/users.ts';
import { openOfficeDesk } from './support/office-desk.ts';

let server: Server;
let root: string;
let customer: string;
beforeAll(async () => {
  server = await testServer();
  await server.run(async () => {
    await makeExample();
    const admin = (await Users.find({})).find(user => hasRole(user, 'admin'));
    if (!admin) throw new Error('The example has no customer.');
    customer = admin._id;
    await Users.update(customer, user => {
      user.username = 'amelie';
    });
    root = await createAccount(
      { username: 'operator', group: TrovelRoot, roles: [{ role: 'root' }] },
      { password: 'Secret12' },
    );
  });
  return () => server.close();
});

test('the staff copy a game type for the customer that they look at, and import only what is one', async () => {
  const page = await openOfficeDesk(server, root, '/admin');
  await page.getByRole('combobox', { name: 'Customer' }).click();
  // The page shows that another customer's data are on their way.
  const { ask } = server.live;
  let arrive = () => {};
  const arrival = new Promise<void>(resolve => {
    arrive = resolve;
  });
  const slow = vi.spyOn(server.live, 'ask').mockImplementation(query => arrival.then(() => ask(query)));
  await page.getByRole('option', { name: 'amelie' }).click();
  await page.locator('#loading').waitFor();
  // Restoring comes first, so that later queries go straight through; those already held still
  // wait for arrive.
  slow.mockRestore();
  arrive();
  await page.locator('#loading').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Game types' }).click();
  await page.getByRole('button', { name: 'Make a copy' }).click();
  await page.getByRole('dialog', { name: 'Make a copy?' }).getByRole('button', { name: 'Make a copy' }).click();
  await page
    .getByRole('dialog', { name: /Include games/ })
    .getByRole('button', { name: 'Cancel' })
    .click();
  await page.getByRole('button', { name: 'Game types' }).click();
  await page.getByRole('link', { name: 'The Park Rid… (copy)' }).waitFor();
  const copy = await server.run(() => GameTypes.findOne({ user: root }));
  const { group } = (await server.run(() => Users.findOne(customer))) ?? {};
  // The copy is stored under the staff member's own user id, but it carries the customer's group
  // as well. That ties it to the customer whose data are on show.
  expect(copy?._groupId).toContain(group);

  // The same content is refused twice for different reasons: as text/plain for its type, and as
  // application/json because an empty object is no exported game.
  const file = { name: 'game.json', mimeType: 'text/plain', buffer: Buffer.from('{}') };
  const chooser = page.locator('input[type=file]');
  await chooser.setInputFiles(file);
  await page.getByRole('dialog', { name: 'Wrong file' }).getByRole('button', { name: 'Close' }).click();
  // A click beside the menu closes it.
  await chooser.waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Game types' }).click();
  await chooser.setInputFiles({ ...file, mimeType: 'application/json' });
  const refusal = page.getByRole('dialog', { name: 'Error importing' });
  await refusal.getByText('Invalid import file').waitFor();
  await refusal.getByRole('button', { name: 'Close' }).click();

  // A Location that the staff make is not the customer's, and shows all the same.
  await page.getByRole('link', { name: 'New location' }).click();
  await page.getByLabel('Name of the location').fill('Docks');
  await page.getByRole('button', { name: 'Create location' }).click();
  await page.getByRole('heading', { name: 'Docks' }).waitFor();

  await page.goto(`${server.url}/admin/settings`);
  await page.getByRole('button', { name: 'Delete: amelie' }).click();
  const question = page.getByRole('dialog', { name: 'Are you sure?' });
  await question.getByText('Nobody else belongs to this customer').waitFor();
  // Cancelling matters beyond this dialog, since the next test signs in as this customer.
  await question.getByRole('button', { name: 'Cancel' }).click();
  // An admin who loses the only role can get it back.
  const isAdmin = page
    .getByRole('listitem')
    .filter({ hasText: 'amelie' })
    .getByRole('button', { name: 'Works in the back office' });
  // The button starts out pressed: the first click takes the role away, the second gives it back.
  // Polling after a click keeps the next one from coming before the change has arrived.
  for (const pressed of [false, true]) {
    await isAdmin.click();
    await expect.poll(() => isAdmin.getAttribute('aria-pressed')).toBe(String(pressed));
  }
});

test('a customer keeps the settings, and makes and removes a game leader', async () => {
  await server.run(() => Users.update(customer, user => void Object.assign(user, { useCredits: true })));
  const page = await openOfficeDesk(server, customer, '/admin/settings');
  const threshold = page.getByLabel('Warn me when there are fewer than');
  // The stored value may reach the field after the page has opened, so the test waits for 10
  // before it writes over it.
  await expect.poll(() => threshold.inputValue()).toBe('10');
  await threshold.fill('25');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Saved', { exact: true }).waitFor();

  const recipient = page.getByPlaceholder('Email address');
  await recipient.fill('nowhere');
  await page.getByRole('button', { name: 'Add' }).click();
  const refusal = page.getByRole('dialog');
  await refusal.getByText('Enter a complete email address.').waitFor();
  await refusal.getByRole('button', { name: 'Close' }).click();
  await recipient.fill('office@tours.example');
  await page.getByRole('button', { name: 'Add' }).click();
  await page.getByText('office@tours.example').waitFor();
  // The whole list is compared, which also shows that the refused entry wasn't stored.
  expect((await server.run(() => Settings.findOne({})))?.private?.MAIL_TO).toEqual(['office@tours.example']);

  await page.getByRole('button', { name: 'New game leader' }).click();
  await page.getByLabel('User name').fill('lou');
  await page.getByLabel('Email address').last().fill('lou@tours.example');
  // Without exact, the label would fit Password again, too.
  await page.getByLabel('Password', { exact: true }).fill('Secret12');
  await page.getByLabel('Password again').fill('Secret12');
  await page.getByRole('button', { name: 'Create account' }).click();
  await page.getByText('Account aangemaakt').waitFor();
  await page.getByRole('button', { name: 'Delete: lou' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  // The account goes some time after the click, so the look is repeated until it is gone.
  await eventually(async () => expect(await server.run(() => Users.findOne({ username: 'lou' }))).toBeUndefined());

  await page.getByRole('button', { name: 'Deutsch' }).click();
  await page.getByRole('heading', { name: 'Einstellungen' }).waitFor();
  await page.reload();
  await page.getByRole('heading', { name: 'Einstellungen' }).waitFor();
  // Finding the field by its German label after the reload shows two things at once: the chosen
  // language was kept, and so was the 25 saved at the start.
  await expect.poll(() => page.getByLabel('Warnen bei weniger als').inputValue()).toBe('25');
});
