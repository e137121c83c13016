import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import '../all.server.ts';
import { BillingTags, Games, GameTypes, Groups, Icons } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import {
  addEventLatLng,
  hideEvent,
  removeEventLatLng,
  setEventRadius,
  updateGameCenterLatLng,
  updateGameEventNameDescription,
} from './copied-triggers.ts';
import { addGame, gameCount, updateGame } from './location-operations.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  await server.run(() => Icons.insert({ _id: 'icon', url: 'icon.png' }));
});
afterAll(() => server.close());

const locationOf = async (gameId: string) => {
  const location = await server.run(() => Games.findOne(gameId));
  if (!location) throw new Error(`There is no Location ${gameId}.`);
  return location;
};

test('a Location starts as a copy of its game type, with a name that no other has and a tag typed by name', async () => {
  const attributes = {
    gameTypeId: 'typeA',
    gameName: { en: 'Pier' },
    gameCenterLatLng: { lat: 52, lng: 5, zoom: 3 },
    gameIconId: 'icon',
    gameBillingTag: 'Summer',
    lobbySupport: true,
  };
  const gameId = await callAs(server, 'colleagueA', addGame, attributes);
  const location = await locationOf(gameId);
  const tag = await server.run(() => BillingTags.findOne({ name: 'Summer' }));
  expect(location).toMatchObject({
    _groupId: ['acme', 'TrovelRoot'],
    user: 'colleagueA',
    gameTypeVersion: 1,
    gameLanguages: ['en'],
    gameCenterLatLng: { zoom: 3 },
    gameBillingTag: tag?._id,
    events: [{ _id: 'triggerA' }],
    actions: [{ _id: 'questionA' }],
    properties: [{ _id: 'scoreA' }],
  });
  expect(location).not.toHaveProperty('lobbySupport');
  expect(await server.run(() => Icons.findOne('icon'))).toMatchObject({ gameId });

  await expect(callAs(server, 'adminA', addGame, attributes)).rejects.toMatchObject({
    code: 302,
    reason: 'A Location with the same name already exists',
  });
  const named = (gameName: Record<string, string> | null) => ({ ...attributes, gameName });
  await expect(callAs(server, 'adminA', addGame, named(null))).rejects.toMatchObject({ code: 422 });
  const inDutch = { ...named({ en: 'Pier', nl: 'Kade' }), gameBillingTag: tag?._id };
  expect((await locationOf(await callAs(server, 'adminA', addGame, inDutch))).gameBillingTag).toBe(tag?._id);
  // The name of a Location that is out of use is free again.
  await server.run(() => Games.update(gameId, location => void Object.assign(location, { archived: true })));
  await callAs(server, 'adminA', addGame, { ...attributes, gameBillingTag: tag?._id });
  // A customer with whom the game is shared doesn't get its owner's tag, nor a new one that bears the letters of its id.
  await callAs(server, 'adminB', updateGame, 'locationB', { gameBillingTag: tag?._id });
  expect((await locationOf('locationB')).gameBillingTag).toBeUndefined();
  expect(await server.run(() => BillingTags.count())).toBe(1);
});

test('an edit changes what it carries; without an icon the game type’s shows; staff give the owner the tag', async () => {
  await callAs(server, 'adminA', updateGame, 'locationA', { gameIconId: 'icon', lobbySupport: true });
  await server.run(() => BillingTags.insert({ _id: 'staffTag', name: 'Staff', _groupId: 'TrovelRoot' }));
  const form = { gameName: { en: 'Old town' }, gameGPX: null, gameBillingTag: 'staffTag' };
  expect(await callAs(server, 'root', updateGame, 'locationA', form)).toBe('locationA');
  expect(await locationOf('locationA')).toMatchObject({
    gameName: { en: 'Old town' },
    lobbySupport: true,
    gameIconId: null,
    gameGPX: null,
    gameBillingTag: 'staffTag',
    user: 'adminA',
  });
  expect((await server.run(() => BillingTags.findOne('staffTag')))?._groupId).toEqual(['TrovelRoot', 'acme']);
});

test('triggers are placed, hidden, sized and named in the Location or in one group’s copy, never in both', async () => {
  const texts = { en: 'Gate' };
  const edit = async (targetId: string, ofGroup?: boolean) => {
    expect(await callAs(server, 'adminA', addEventLatLng, targetId, 'triggerA', { lat: 1, lng: 2 }, ofGroup)).toBe(1);
    await callAs(server, 'adminA', hideEvent, targetId, 'triggerA', true, ofGroup);
    await callAs(server, 'adminA', setEventRadius, targetId, 'triggerA', 30, ofGroup);
    await callAs(server, 'adminA', updateGameEventNameDescription, targetId, 'triggerA', texts, texts, ofGroup);
    await callAs(server, 'adminA', updateGameCenterLatLng, targetId, { lat: 3, lng: 4 }, ofGroup);
  };
  const gameOf = async () => (await server.run(() => Groups.findOne('groupA')))?.game;
  const edited = {
    gameCenterLatLng: { lat: 3, lng: 4 },
    events: [{ latlng: { lat: 1, lng: 2 }, hidden: true, eventRadius: 30, eventName: texts, eventDescription: texts }],
  };

  const before = await locationOf('locationA');
  await edit('groupA', true);
  expect(await gameOf()).toMatchObject(edited);
  expect(await locationOf('locationA')).toEqual(before);
  await callAs(server, 'adminA', removeEventLatLng, 'groupA', 'triggerA', true);
  const group = await gameOf();
  expect(group?.events[0]).not.toHaveProperty('latlng');
  await edit('locationA');
  expect(await locationOf('locationA')).toMatchObject(edited);
  expect(await gameOf()).toEqual(group);
});

test('a trigger that isn’t there is reported, but for its texts', async () => {
  await expect(callAs(server, 'adminA', hideEvent, 'locationA', 'other', true)).rejects.toMatchObject({
    code: 404,
    reason: 'No events found for given ID',
  });
  const name = { en: 'Gate' };
  await callAs(server, 'adminA', updateGameEventNameDescription, 'locationA', 'other', name, name);
  await expect(
    callAs(server, 'adminA', updateGameEventNameDescription, 'locationA', 'triggerA', {}, name),
  ).rejects.toMatchObject({ code: 302, reason: 'You must fill the name.' });
});

test('who counts Locations hears whether any has no game type that its customer sees', async () => {
  const count = async (who: string) => (await callAs(server, who, gameCount)).hasUntyped;
  expect([await count('adminB'), await count('root')]).toEqual([false, false]);
  await server.run(() =>
    GameTypes.update('typeB', type => void Object.assign(type, { _groupId: ['acme', 'TrovelRoot'] })),
  );
  expect([await count('adminB'), await count('root'), await count('adminA')]).toEqual([true, true, false]);
  await server.run(() =>
    GameTypes.update('typeB', type => void Object.assign(type, { _groupId: ['bolt', 'TrovelRoot'] })),
  );
});

test('admins read their customer’s Locations, and all of the one that they edit', async () => {
  const list = async (...args: unknown[]) => (await readAs(server, 'adminA', 'Games', ...args)).Games ?? [];
  const all = await list(null, 'all', 'acme');
  expect(all).toHaveLength((await callAs(server, 'adminA', gameCount)).gameCount);
  expect(all.some(location => 'actions' in location || 'gameDescription' in location)).toBe(false);
  expect(await list('locationA', null, 'acme')).toMatchObject([{ _id: 'locationA', actions: [{ _id: 'questionA' }] }]);
  expect(await list(null, 'typeB', 'acme')).toEqual([]);
  expect(await list(null, null, 'bolt')).toEqual([]);
  expect((await readAs(server, 'root', 'Games', null, null, 'bolt')).Games).toMatchObject([{ _id: 'locationB' }]);
  expect(await readAs(server, 'leaderA', 'Games', 'locationA', null, 'acme')).toEqual({});
});
