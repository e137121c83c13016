import type { Locator } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { eventually } from './support/eventually.ts';
import '#model/all.server.ts';
import { Groups, Messages, Themes } from '#model/registry.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { hasRole, Users } from '#platform/shared/users.ts';
import { exampleTeams } from './support/example-teams.ts';
import { openOfficeDesk } from './support/office-desk.ts';
import { openTeamPhone } from './support/team-phone.ts';

const styleOf = (element: Locator) =>
  element.evaluate(shown => {
    const { backgroundColor, fontFamily } = getComputedStyle(shown);
    return { backgroundColor, fontFamily };
  });

let server: Server;
let phone: Awaited<ReturnType<typeof exampleTeams>>;
let admin: string;
beforeAll(async () => {
  server = await testServer();
  phone = await exampleTeams(server, 'Alpha');
  await server.run(async () => {
    const customer = (await Users.find({})).find(user => hasRole(user, 'admin'));
    if (!customer) throw new Error('The example has no customer.');
    admin = customer._id;
    const theme = { name: 'Harbour', uiVersion: 'new', newTheme: {}, createdAt: 1, lastUpdated: 1 } as const;
    await Themes.insert({ ...theme, user: admin, _groupId: customer.group });
  });
  return () => server.close();
});

test('a copied theme is seen while its colours and fonts change, and players wear it once it is saved', async () => {
  const page = await openOfficeDesk(server, admin, '/admin');
  await page.getByRole('button', { name: 'Themes' }).click();
  await page.getByRole('listitem').filter({ hasText: 'Harbour' }).getByRole('button', { name: 'Make a copy' }).click();
  await page.getByRole('dialog', { name: 'Make a copy?' }).getByRole('button', { name: 'Make a copy' }).click();
  await page.getByRole('button', { name: 'Themes' }).click();
  await page.getByRole('link', { name: 'Harbour (copy)' }).click();
  await server.transaction(async () => {
    const copy = await Themes.findOne({ name: 'Harbour (copy)' });
    await Groups.update(phone.groupId, ({ game }) => {
      game.genericProperties.gameTypeTheme = copy?._id;
    });
  });
  const players = await openTeamPhone(server, { ...phone, teamId: 'alpha' }, '/settings');
  const playersButton = players.getByRole('button', { name: 'Change team' });
  await playersButton.waitFor();
  const preview = page.frameLocator('iframe[title="Preview"]');

  await page.getByRole('button', { name: 'Buttons', exact: true }).click();
  const mainButton = preview.getByRole('button', { name: 'Main button' });
  await mainButton.waitFor();
  await page.getByRole('button', { name: 'Main button', exact: true }).click();
  const shades = page.getByRole('slider', { name: 'Saturation and brightness' });
  const { x = 0, y = 0, width = 0, height = 0 } = (await shades.boundingBox()) ?? {};
  await page.mouse.move(x + 2, y + 2);
  await page.mouse.down();
  const passed = new Set<string>();
  for (const part of [0.2, 0.5, 0.9]) {
    await page.mouse.move(x + width * part, y + height * part);
    const last = [...passed].at(-1);
    await eventually(async () => expect((await styleOf(mainButton)).backgroundColor).not.toBe(last));
    passed.add((await styleOf(mainButton)).backgroundColor);
  }
  await page.mouse.up();
  expect(passed.size).toBe(3);
  await page.getByRole('textbox', { name: 'Colour as text' }).fill('#7a1fa2');
  await page.keyboard.press('Escape');
  await page.getByRole('combobox', { name: 'Font of texts' }).click();
  await page.getByRole('option', { name: 'Lobster' }).click();
  const changed = { backgroundColor: 'rgb(122, 31, 162)', fontFamily: 'Lobster' };
  await eventually(async () => expect(await styleOf(mainButton)).toEqual(changed));
  expect(await styleOf(playersButton)).not.toEqual(changed);

  await page.getByRole('textbox', { name: 'Name of the theme' }).fill('Harbour');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('dialog').getByText('There is a theme with this name already').waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  expect(await styleOf(mainButton)).toEqual(changed);
  await page.getByRole('textbox', { name: 'Name of the theme' }).fill('Night harbour');
  await page.getByRole('button', { name: 'Save' }).click();
  await eventually(async () => expect(await styleOf(playersButton)).toEqual(changed));

  await page.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByText('A game still uses this theme').waitFor();
  expect(new URL(page.url()).pathname).toMatch(/^\/admin\/theme\/\w+\/edit$/);
});

test('whoever taps around in the preview goes from example to example and sends nothing', async () => {
  // The window is large enough for a phone in its own size: Playwright misses elements in a scaled frame.
  const page = await openOfficeDesk(server, admin, '/admin/theme/create', { viewport: { width: 1440, height: 1000 } });
  const preview = page.frameLocator('iframe[title="Preview"]');
  const tap = (name: string) => preview.getByRole('button', { name, exact: true }).click();
  await tap('Chat (7)');
  await preview.getByRole('textbox').fill('Anybody there?');
  await tap('Send');
  await expect.poll(() => preview.getByRole('textbox').inputValue()).toBe('Anybody there?');
  await tap('Assignments 3');
  await preview.getByText('In what year were the Delta Works completed?').waitFor();
  await tap('Send answer');
  await preview.getByText('Write your answer first.').waitFor();
  await tap('Close');
  await tap('Ranking');
  await tap('Settings');
  await tap('Log out');
  await tap('Back');
  await tap('Open compass 1');
  await preview.getByRole('heading', { name: 'To the bridge' }).waitFor();

  await page.getByRole('button', { name: 'Notices', exact: true }).click();
  await page.getByRole('switch', { name: 'Show notices in the preview' }).check();
  await preview.getByRole('alert').filter({ hasText: 'Something went wrong' }).click();
  await preview.getByRole('alert').waitFor();
  expect(await server.run(() => Messages.count())).toBe(0);
});

test('an older theme is saved once it has moved to the newer interface, and shows what colleagues change then', async () => {
  await server.run(async () => {
    const { group = '' } = (await Users.findOne(admin)) ?? {};
    const theme = { name: 'Bay', uiVersion: 'old', topBar: 'grey darken-4', createdAt: 1, lastUpdated: 1 } as const;
    await Themes.insert({ ...theme, _id: 'bay', user: admin, _groupId: group });
  });
  const page = await openOfficeDesk(server, admin, '/admin/theme/bay/edit');
  const unsaved = page.getByText('Not saved');
  await page.getByLabel('Player interface').selectOption('new');
  await unsaved.waitFor();
  await page.getByRole('button', { name: 'Save' }).click();
  await unsaved.waitFor({ state: 'detached' });
  await server.run(() =>
    Themes.update('bay', theme => {
      theme.newTheme = { ...theme.newTheme, textFont: 'Lobster' };
    }),
  );
  await page.reload();
  await expect.poll(() => page.getByRole('combobox', { name: 'Font of texts' }).inputValue()).toBe('Lobster');
  expect(await unsaved.count()).toBe(0);
});
