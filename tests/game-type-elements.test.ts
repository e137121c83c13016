import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { eventually } from './support/eventually.ts';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import { action } from '#model/content/sample-game.ts';
import { makeExample } from '#model/example/example-customer.server.ts';
import { pin } from '#model/office/icons.ts';
import { GameTypeEventActions, GameTypeEvents, GameTypes } from '#model/registry.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { openOfficeDesk } from './support/office-desk.ts';

let server: Server;
let owner: string;
let gameTypeId: string;
beforeAll(async () => {
  server = await testServer();
  const gameType = await server.run(async () => {
    await makeExample();
    return GameTypes.findOne({});
  });
  if (!gameType) throw new Error('The example has no game type.');
  owner = gameType.user;
  gameTypeId = gameType._id;
  return () => server.close();
});

/** The English names of the first triggers, as they are stored. */
const firstNames = (count: number) =>
  server.run(async () => {
    const triggers = await GameTypeEvents.find({ gameTypeId }, { sort: { seq: 1 }, limit: count });
    return triggers.map(({ eventName }) => eventName.en);
  });

async function drag(page: Page, name: string, below: string, offset = 0): Promise<void> {
  const from = await page.getByRole('button', { name: `Move ${name}` }).boundingBox();
  const to = await page.getByRole('button', { name: `Move ${below}` }).boundingBox();
  if (!from || !to) throw new Error('There is nothing to take hold of.');
  await page.mouse.move(from.x + 8, from.y + 8);
  await page.mouse.down();
  await page.mouse.move(to.x + 8, to.y + offset + 4, { steps: 8 });
  await page.mouse.move(to.x + 8, to.y + offset + 12);
  // The list follows with the next frames. Where it is by then, the panel is dropped.
  await page.evaluate(() => new Promise(drawn => requestAnimationFrame(() => requestAnimationFrame(drawn))));
  await page.mouse.up();
}

/** The first triggers that can be moved: a list that takes over its new order drops a panel at the old place. */
const shownFirst = (page: Page, count: number) =>
  page
    .getByRole('button', { name: /^Move / })
    .evaluateAll((handles, last) => handles.slice(0, last).map(handle => handle.getAttribute('aria-label')), count);

test('an author adds triggers, puts them in order, and loses nothing typed when a save is refused', async () => {
  const page = await openOfficeDesk(server, owner, `/admin/gametype/${gameTypeId}/edit`, {
    expectedErrors: /WebSocket/,
  });
  await page.getByRole('tab', { name: 'Triggers' }).click();
  const dialog = page.getByRole('dialog');
  const choose = async (label: string, option: string | RegExp) => {
    await dialog.getByRole('combobox', { name: label }).click();
    await page.getByRole('option', { name: option }).click();
  };
  const write = async (name: string, description: string) => {
    await dialog.getByRole('textbox', { name: 'Name' }).fill(name);
    await dialog.getByRole('textbox', { name: 'Description' }).fill(description);
  };

  // The blank trigger that fires when players have planted the flag comes with it.
  const planted = 'Flag (placed)';
  await page.getByRole('button', { name: 'New trigger' }).click();
  await write('Flag', 'Where will you plant it?');
  await choose('Placement', /By the players/);
  await dialog.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Trigger created').waitFor();
  await expect.poll(() => firstNames(2)).toEqual(['Flag', planted]);
  await page.locator(`img[src="${pin.url}"]`).first().waitFor();

  await page.getByRole('button', { name: 'New trigger' }).click();
  await write('Bomb', 'It ticks.');
  await choose('Fired by', 'Timer');
  await dialog.getByLabel('Duration').fill('15');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect.poll(() => firstNames(2)).toEqual(['Bomb', 'Flag']);

  // No trigger comes between the flag and its blank one.
  await drag(page, 'Bomb', 'Flag');
  await expect.poll(() => firstNames(3)).toEqual(['Flag', planted, 'Bomb']);
  await expect.poll(() => shownFirst(page, 2)).toEqual(['Move Flag', 'Move Bomb']);
  // While it settles after a drag, the list hears no key.
  const grip = page.getByRole('button', { name: 'Move Bomb' });
  await eventually(async () => {
    if (!(await grip.getAttribute('aria-pressed'))) await grip.press('Space');
    await grip.and(page.locator('[aria-pressed=true]')).waitFor({ timeout: 1000 });
  });
  await page.getByText('Bomb: place 3').waitFor({ state: 'attached' });
  await page.keyboard.press('ArrowDown');
  await page.getByText('Bomb: place 4').waitFor({ state: 'attached' });
  await page.keyboard.press('Space');
  await expect.poll(() => firstNames(4)).toEqual(['Flag', planted, 'Welcome', 'Bomb']);

  // An open panel lands where its head is dropped, however long its form is.
  await page.getByRole('button', { name: /^Bomb/ }).click();
  await drag(page, 'Bomb', 'Flag');
  await expect.poll(() => firstNames(4)).toEqual(['Bomb', 'Flag', planted, 'Welcome']);
  await expect.poll(() => shownFirst(page, 2)).toEqual(['Move Bomb', 'Move Flag']);
  await page.getByRole('button', { name: /^Bomb/ }).click();
  await drag(page, 'Bomb', 'Start of a team');
  await expect.poll(() => firstNames(4)).toEqual(['Flag', planted, 'Welcome', 'Bomb']);

  // A closed panel also lands between the end of an open one and the next.
  const size = page.viewportSize();
  await page.setViewportSize({ width: 1280, height: 2400 });
  await page.getByRole('button', { name: /^Bomb/ }).click();
  await page.getByRole('region', { name: /bomb/i }).getByRole('button', { name: 'Save' }).waitFor();
  await drag(page, 'Start of a team', 'The old tree', -50);
  await expect.poll(() => firstNames(4)).toEqual(['Flag', planted, 'Bomb', 'Welcome']);
  await expect.poll(() => shownFirst(page, 3)).toEqual(['Move Flag', 'Move Bomb', 'Move Start of a team']);
  await drag(page, 'Start of a team', 'Bomb');
  await expect.poll(() => firstNames(4)).toEqual(['Flag', planted, 'Welcome', 'Bomb']);
  if (size) await page.setViewportSize(size);

  // The touched panel stays in sight, also when something long closes above it.
  await page.getByRole('button', { name: 'Flag', exact: true }).click();
  await page.getByRole('button', { name: /^Bomb/ }).click();
  expect((await page.getByRole('button', { name: /^Bomb/ }).boundingBox())?.y).toBeGreaterThan(0);
  const panel = page.getByRole('region', { name: /bomb/i });
  const name = panel.getByRole('textbox', { name: 'Name' });
  const quiz = panel.getByRole('switch', { name: 'Quiz' });
  // Without a connection the page can't know of the action that a colleague adds meanwhile.
  await page.context().setOffline(true);
  await page.getByText('No connection right now').waitFor();
  await server.run(async () => {
    const [bomb] = await GameTypeEvents.find({ gameTypeId, 'eventName.en': 'Bomb' });
    if (!bomb) throw new Error('The timer was not stored.');
    const check = action('check', [bomb._id, 0, null], 'checkproperty');
    await GameTypeEventActions.insert({ ...check, gameTypeId, _groupId: bomb._groupId });
  });
  await name.fill('Big bomb');
  await quiz.check();
  await panel.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: /^Big bomb/ }).waitFor();
  await page.context().setOffline(false);
  await dialog.getByText('Quiz mode doesn’t go together with a property check.').waitFor();
  await dialog.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: /^Bomb/ }).waitFor();
  expect([await name.inputValue(), await quiz.isChecked()]).toEqual(['Big bomb', true]);

  // Texts that a colleague writes in a new language of the game stay, too.
  await server.run(async () => {
    await GameTypes.update(gameTypeId, ({ genericProperties }) => void genericProperties.gameTypeLanguages?.push('de'));
    const [bomb] = await GameTypeEvents.find({ gameTypeId, 'eventName.en': 'Bomb' });
    await GameTypeEvents.update(bomb?._id ?? '', ({ eventName }) => void Object.assign(eventName, { de: 'Bombe' }));
  });
  await panel.getByRole('button', { name: 'Deutsch' }).waitFor();
  // A look at the settings closes nothing.
  await page.getByRole('tab', { name: 'Settings' }).click();
  await page.getByRole('tab', { name: 'Triggers' }).click();
  await quiz.uncheck();
  await panel.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Saved', { exact: true }).waitFor();
  const saved = await server.run(() => GameTypeEvents.find({ gameTypeId, 'eventName.en': 'Big bomb' }));
  expect(saved).toMatchObject([{ eventName: { de: 'Bombe' } }]);
});

test('a trigger that no form knows takes nothing else from the page', async () => {
  const store = (eventType: string) =>
    server.run(() => GameTypeEvents.update('exampleHint', trigger => void Object.assign(trigger, { eventType })));
  await store('oracle');
  const page = await openOfficeDesk(server, owner, `/admin/gametype/${gameTypeId}/edit`, {
    expectedErrors: /reading 'map'/,
  });
  await page.getByRole('tab', { name: 'Triggers' }).click();
  await page.getByRole('button', { name: 'Ask for a hint' }).last().click();
  await page.getByText('This part can’t be shown right now.').waitFor();
  await page.getByRole('button', { name: 'The pond' }).last().click();
  await expect.poll(() => page.getByRole('textbox', { name: 'Name' }).inputValue()).toBe('The pond');
  await store('user');
});
