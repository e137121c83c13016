import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import '../all.server.ts';
import { Games, GameTypes, Groups, Themes } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { createTheme, duplicateTheme, removeTheme, updateTheme } from './theme-operations.ts';
import type { Theme } from './themes.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

test('a theme belongs to its maker, whatever the record says, and its name to one theme of the customer', async () => {
  const forged = { name: 'Sea', _id: 'mine', user: 'root', _groupId: 'bolt', background: 'blue' };
  const themeId = await callAs(server, 'adminA', createTheme, forged);
  const theme = await server.run(() => Themes.findOne(themeId));
  expect(theme).toMatchObject({ name: 'Sea', user: 'adminA', _groupId: ['acme', 'TrovelRoot'], background: 'blue' });
  await expect(callAs(server, 'colleagueA', createTheme, { name: 'Sea' })).rejects.toMatchObject({ code: 302 });
  expect(await callAs(server, 'adminA', updateTheme, themeId, { name: 'Sea', text: 'white' })).toBe(1);
  await callAs(server, 'adminB', createTheme, { name: 'Sea' });
  expect(await callAs(server, 'root', updateTheme, themeId, { name: 'Sea' })).toBe(1);
  await expect(callAs(server, 'root', updateTheme, themeId, { name: 'Look A' })).rejects.toMatchObject({ code: 302 });
  await expect(callAs(server, 'adminA', createTheme, { name: 'x', isPublic: true })).rejects.toMatchObject({
    reason: 'Unauthorized update public state of theme',
  });
});

test('a theme stays as long as anything shows it, also at another customer', async () => {
  const themeId = await callAs(server, 'adminA', createTheme, { name: 'Used' });
  const shows = { 'genericProperties.gameTypeTheme': themeId };
  const show = (id: string | undefined) =>
    server.run(() =>
      Games.update('locationB', location => {
        location.genericProperties.gameTypeTheme = id;
      }),
    );
  await show(themeId);
  expect(await server.run(() => GameTypes.count(shows))).toBe(0);
  await expect(callAs(server, 'adminA', removeTheme, themeId)).rejects.toMatchObject({
    reason: 'The theme is still in use - cannot delete',
  });
  await show(undefined);
  expect(await callAs(server, 'adminA', removeTheme, themeId)).toBe(1);
});

test('a copy belongs to the copier and is public for the staff alone', async () => {
  const themeId = await callAs(server, 'root', createTheme, { name: 'Open', isPublic: true });
  await callAs(server, 'root', duplicateTheme, themeId, 'en');
  expect(await server.run(() => Themes.findOne({ name: 'Open (copy)' }))).toMatchObject({
    isPublic: true,
    user: 'root',
  });
});

test('a copy of the fallback theme takes its place for nobody', async () => {
  const fallback = { _id: 'zFallback', name: 'Default', createdAt: 0, lastUpdated: 0, _groupId: ['acme'] };
  await server.run(() => Themes.insert(fallback));
  await callAs(server, 'adminA', duplicateTheme, 'zFallback', 'en');
  const seen = (await readAs(server, null, 'Themes')).Themes ?? [];
  expect(seen.map(({ _id }) => _id)).toEqual(['zFallback']);
  await server.run(() => Themes.remove({ name: { contains: 'Default' } }));
});

test('a customer copies the theme that everybody sees, and none of another customer', async () => {
  await server.run(() => Themes.insert({ _id: 'operators', name: 'Default', createdAt: 0, lastUpdated: 0 }));
  await callAs(server, 'adminA', duplicateTheme, 'operators', 'en');
  const copy = await server.run(() => Themes.findOne({ name: 'Default (copy)' }));
  expect(copy).toMatchObject({ user: 'adminA', _groupId: ['acme', 'TrovelRoot'] });
  await expect(callAs(server, 'adminB', duplicateTheme, copy?._id ?? '', 'en')).rejects.toMatchObject({ code: 404 });
  await server.run(() => Themes.remove({ name: { contains: 'Default' } }));
});

test('everybody gets the fallback theme, players the look of their game, admins the themes of their customer', async () => {
  await server.run(() => Themes.insert({ _id: 'fallback', name: 'Default-1', createdAt: 0, lastUpdated: 0 }));
  const seen = async (userId: string | null, ...args: unknown[]) =>
    (await readAs(server, userId, 'Themes', ...args)).Themes as Theme[];
  expect((await seen(null, null, 'acme')).map(theme => theme._id)).toEqual(['fallback']);
  expect((await seen('playerA', 'themeA', 'acme')).map(theme => theme._id)).toEqual(['themeA', 'fallback']);
  expect(await seen('playerA', 'themeA', 'acme')).not.toContainEqual(expect.objectContaining({ user: 'adminA' }));
  expect((await seen('adminA', null, 'bolt')).map(theme => theme._id)).toEqual(['fallback']);
  expect((await seen('adminA', null, 'acme')).map(theme => theme.name)).toContain('Look A');
  expect((await seen('root', null, 'bolt')).map(theme => theme.name)).toContain('Look B');
  await server.run(() =>
    Groups.update('groupA', ({ game }) => {
      game.genericProperties.gameTypeTheme = 'themeA';
    }),
  );
  expect((await seen('playerA')).map(theme => theme._id)).toEqual(['themeA', 'fallback']);
});
