import { readFile } from 'node:fs/promises';
import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import { GameTypes, Icons } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { openOfficeDesk } from './support/office-desk.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  return () => server.close();
});

const picture = async (name: string) => ({
  name: 'logo.png',
  mimeType: 'image/png',
  buffer: await readFile(`public/images/${name}.png`),
});

test('an author makes a game type in two languages, finds it again, changes it, keeps what a refused save held, and removes it', async () => {
  // A browser's language in which there is no office leads to English.
  const options = { locale: 'fr-FR', expectedErrors: /WebSocket|ERR_FAILED/ };
  const page = await openOfficeDesk(server, 'adminA', '/admin/gametype/create', options);
  const name = page.getByRole('textbox', { name: 'Name', exact: true });
  const description = page.getByLabel('Description');
  const flag = (language: string) => page.getByRole('button', { name: language });
  const save = page.getByRole('button', { name: 'Save' });
  const stored = async () => {
    const [, gameTypeId = ''] = /gametype\/(\w+)\/edit/.exec(page.url()) ?? [];
    const gameType = await server.run(() => GameTypes.findOne(gameTypeId));
    const icon = await server.run(() => Icons.findOne(gameType?.genericProperties.gameTypeIconId ?? ''));
    return { gameTypeId, gameType, icon: icon?.url };
  };

  await flag('Nederlands').click();
  await save.click();
  await page.getByText('Enter a name in this language.').waitFor();
  await name.fill('Harbour tour');
  await description.fill('Along the ships.');
  await flag('Nederlands').last().click();
  await name.fill('Haventocht');
  await description.fill('Langs de schepen.');
  await page.locator('#gameTypeIcon').setInputFiles(await picture('money-128'));
  await save.click();
  await page.getByRole('heading', { name: 'Harbour tour' }).waitFor();
  const first = await stored();
  expect(first.gameType).toMatchObject({
    gameTypeName: { en: 'Harbour tour', nl: 'Haventocht' },
    gameTypeDescription: { en: 'Along the ships.', nl: 'Langs de schepen.' },
    genericProperties: { gameTypeLanguages: ['en', 'nl'] },
  });

  await server.run(() =>
    GameTypes.update(first.gameTypeId, gameType => {
      gameType.gameTypePublic = true;
      gameType.genericProperties.gameTypeLanguages?.push('pl');
      gameType.gameTypeName.pl = 'Port';
    }),
  );
  await page.getByRole('link', { name: 'Locations' }).first().click();
  await page.getByRole('button', { name: 'Game types' }).click();
  await page.getByRole('link', { name: 'Harbour tour' }).click();
  await expect.poll(() => name.inputValue()).toBe('Harbour tour');
  await name.fill('Harbour walk');
  // Another picture has the name of the first.
  await page.locator('#gameTypeIcon').setInputFiles(await picture('target'));
  await save.click();
  await page.getByText('Saved', { exact: true }).waitFor();
  await page.getByRole('heading', { name: 'Harbour walk' }).waitFor();
  const second = await stored();
  expect(second.gameTypeId).toBe(first.gameTypeId);
  expect(second.icon).not.toBe(first.icon);
  // The new picture has its name in the same place, and the stored one can't be read just now.
  await page.route(`**${second.icon}`, route => route.abort());
  await page.locator('#gameTypeIcon').setInputFiles(await picture('money-128'));
  await save.click();
  await expect.poll(async () => (await stored()).icon).not.toBe(second.icon);
  // Settings that this author can't change stay: how the staff share the game, and a language that isn't offered here.
  expect(second.gameType).toMatchObject({
    gameTypePublic: true,
    gameTypeName: { en: 'Harbour walk', nl: 'Haventocht', pl: 'Port' },
    genericProperties: { gameTypeLanguages: ['en', 'nl', 'pl'] },
  });

  // Without a connection the page can't know that a colleague has taken the name meanwhile.
  await page.context().setOffline(true);
  await page.getByText('No connection right now').waitFor();
  await server.run(() =>
    GameTypes.insert({
      _groupId: ['acme', 'TrovelRoot'],
      gameTypeName: { en: 'Night tour', nl: 'Haventocht', pl: 'Port' },
      genericProperties: {},
      user: 'colleagueA',
      created: 0,
      lastUpdated: 0,
      version: 1,
    }),
  );
  await name.fill('Night tour');
  await description.fill('When the lamps are lit.');
  await save.click();
  await page.getByRole('heading', { name: 'Night tour' }).waitFor();
  await page.context().setOffline(false);
  const refusal = page.getByRole('dialog');
  await refusal.getByText('There is a game type with this name already').waitFor();
  await refusal.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('heading', { name: 'Harbour walk' }).waitFor();
  expect([await name.inputValue(), await description.inputValue()]).toEqual(['Night tour', 'When the lamps are lit.']);

  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog', { name: 'Deleted' }).waitFor();
  await page.getByRole('heading', { name: 'Locations' }).waitFor();
  expect(await server.run(() => GameTypes.findOne(first.gameTypeId))).toBeUndefined();
});

/** Whether the focused field lies behind a bar that stays in sight, or out of it. */
const isFocusHidden = () => {
  const field = document.activeElement;
  if (!field || field === document.body) return false;
  const { left, top, width, bottom } = field.getBoundingClientRect();
  return [top + 2, bottom - 2].some(y => {
    const above = document.elementFromPoint(left + width / 2, y);
    for (let one = above; one && !one.contains(field); one = one.parentElement) {
      if (getComputedStyle(one).position === 'sticky') return true;
    }
    return !above;
  });
};

test('by keyboard every field comes into sight, on a page and in a dialog', async () => {
  const page = await openOfficeDesk(server, 'adminA', '/admin/gametype/typeA/edit', {
    viewport: { width: 390, height: 640 },
    reducedMotion: 'reduce',
  });
  const passed = async (keys: string[]) => {
    const hidden: string[] = [];
    for (const key of keys) {
      await page.keyboard.press(key);
      if (await page.evaluate(isFocusHidden)) {
        hidden.push(await page.evaluate(() => document.activeElement?.outerHTML.slice(0, 200) ?? ''));
      }
    }
    return hidden;
  };
  const thereAndBack = (steps: number) => [...Array(steps).fill('Tab'), ...Array(steps).fill('Shift+Tab')];
  await page.getByRole('textbox', { name: 'Name', exact: true }).focus();
  expect(await passed(thereAndBack(40))).toEqual([]);
  await page.getByRole('tab', { name: 'Triggers' }).click();
  await page.getByRole('button', { name: 'New trigger' }).click();
  await page.getByRole('dialog').getByRole('textbox', { name: 'Name' }).focus();
  expect(await passed(thereAndBack(20))).toEqual([]);
});
