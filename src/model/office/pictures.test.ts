import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { fileAddress, storage } from '#platform/server/storage/storage.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import '../all.server.ts';
import { updateGameType } from '../content/game-type-operations.ts';
import { updateGame } from '../places/location-operations.ts';
import { ARItems, Games, GameTypeEventActions, GameTypeEvents, GameTypes, Groups, Icons } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { checkIconAlreadyPresent, insertIcon } from './icon-operations.ts';
import { pin } from './icons.ts';
import { createARItem, getMindFileUrlForId, removeARItem, updateARItemMindFile } from './tracker-operations.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

const store = (key: string) =>
  server.run(async () => {
    await storage().put(key, 'picture');
    return fileAddress(key);
  });

test('an icon is found again by its file’s name, as long as the file is there', async () => {
  const url = await store('icons/typeA/flag.png');
  const _id = await callAs(server, 'adminA', insertIcon, { url, size: [40, 30], gameTypeIds: ['typeA', null] });
  expect(await server.run(() => Icons.findOne(_id))).toEqual({
    ...{ _id, url, size: [40, 30], gameTypeIds: ['typeA'] },
    customer: 'acme',
  });
  // A team's icon that an author chooses at a Location.
  await callAs(server, 'adminA', insertIcon, { url: 'icons/locationA/flag.png', gameTypeIds: ['locationA'] });
  const find = (gameTypeId: string | null, name: string) =>
    callAs(server, 'adminA', checkIconAlreadyPresent, gameTypeId, name);
  expect(await find('typeA', '.fl ag.png')).toMatchObject({ _id });
  for (const [gameTypeId, name] of [
    ['typeB', 'flag.png'],
    [null, 'flag.png'],
    ['typeA', '../flag.png'],
  ] as const) {
    expect(await find(gameTypeId, name)).toBe(false);
  }
  await server.run(() => storage().remove('icons/typeA/flag.png'));
  expect(await find('typeA', 'flag.png')).toBe(false);
});

test('players get the icons of their game, a customer’s people their own and those of its games, the staff all', async () => {
  await server.transaction(async () => {
    for (const _id of ['groups', 'triggers', 'other']) await Icons.insert({ _id, url: _id, gameTypeIds: ['typeA'] });
    await Groups.update('groupA', group => {
      group.groupIconId = 'groups';
      for (const trigger of group.game.events) trigger.genericProperties.eventIconId = 'triggers';
    });
  });
  const seen = async (who: string | null, shownId?: string) =>
    (await readAs(server, who, 'Icons', shownId)).Icons ?? [];
  expect(await seen('playerA')).toEqual([
    { _id: 'groups', url: 'groups' },
    { _id: 'triggers', url: 'triggers' },
  ]);
  expect(await seen('hostA')).toEqual(await seen('playerA'));
  for (const staff of ['root', 'adminA']) {
    expect(await seen(staff)).toContainEqual({ _id: 'other', url: 'other', gameTypeIds: ['typeA'] });
  }
  expect(await seen('leaderA')).toContainEqual({ _id: 'other', url: 'other' });
  for (const stranger of ['adminB', 'leaderB', null]) expect(await seen(stranger)).toEqual([]);

  // Icons that were stored before anybody noted whose they are, under games that came without them.
  await server.transaction(async () => {
    for (const _id of ['ofType', 'ofPlace', 'ofGroup', 'ofTrigger', 'ofCopy']) await Icons.insert({ _id, url: _id });
    await GameTypes.update('typeB', ({ genericProperties }) => {
      genericProperties.gameTypeIconId = 'ofType';
    });
    await GameTypeEvents.update('triggerB', ({ genericProperties }) => {
      genericProperties.eventIconId = 'ofTrigger';
    });
    await Games.update('locationB', location => {
      location.gameIconId = 'ofPlace';
      for (const trigger of location.events) trigger.genericProperties.eventIconId = 'ofCopy';
    });
    await Groups.update('groupB', group => {
      group.groupIconId = 'ofGroup';
    });
  });
  const names = async (...args: Parameters<typeof seen>) => (await seen(...args)).map(({ _id }) => _id).sort();
  expect(await names('adminB')).toEqual(['ofGroup', 'ofPlace', 'ofType']);
  expect(await names('adminB', 'typeB')).toEqual(['ofTrigger']);
  expect(await names('adminB', 'locationB')).toEqual(['ofCopy', 'ofPlace']);
  expect(await names('leaderB', 'groupB')).toEqual(['ofGroup']);
  for (const shownId of ['typeB', 'locationB', 'groupB']) expect(await names('adminA', shownId)).toEqual([]);
});

test('all places of a customer share one pin, and each customer has its own', async () => {
  const choosePin = (who: string, gameTypeId: string) =>
    callAs(server, who, insertIcon, { ...pin, size: [48, 48], gameTypeIds: [gameTypeId] });
  const chosen = [
    await choosePin('adminA', 'typeA'),
    await choosePin('adminB', 'typeB'),
    await choosePin('adminA', 'typeA'),
  ];
  expect(chosen[2]).toBe(chosen[0]);
  expect(chosen[1]).not.toBe(chosen[0]);
});

test('a customer chooses icons and themes of its own, and saves again whatever is stored', async () => {
  await server.run(() => Icons.insert({ _id: 'foreign', url: 'x.png', gameTypeIds: ['typeB'] }));
  const place = (gameIconId: string) => callAs(server, 'adminA', updateGame, 'locationA', { gameIconId });
  const dress = (gameTypeTheme: string) =>
    callAs(server, 'adminA', updateGameType, 'typeA', { genericProperties: { gameTypeTheme } });
  // An icon that no game shows yet is somebody's too.
  const fresh = await callAs(server, 'adminB', insertIcon, { url: 'y.png' });
  for (const choice of [() => place('foreign'), () => place(fresh), () => dress('themeB')]) {
    await expect(choice()).rejects.toMatchObject({ code: 403 });
  }
  expect(await server.run(() => Icons.findOne('foreign'))).not.toHaveProperty('gameId');
  await dress('themeA');
  await server.run(async () => {
    await Games.update('locationA', location => void Object.assign(location, { gameIconId: 'foreign' }));
    await GameTypes.update('typeA', ({ genericProperties }) => {
      genericProperties.gameTypeTheme = 'themeB';
    });
  });
  await place('foreign');
  await dress('themeB');
});

test('a tracker needs a name of its own and a picture in the system’s own storage', async () => {
  const picture = await store('content/ar/trackers/flag.png');
  const create = (name: string, address = picture, who = 'adminA') =>
    callAs(server, who, createARItem, name, 'image-tracking', 'thumb', address, 800, 600);
  const refused: [name: string, address: string, code: number, reason: string][] = [
    ['', picture, 422, 'Name of your application cannot be empty'],
    ['Flag', '', 422, 'URL of Tracker image cannot be empty'],
    ['A name of 15 ch', picture, 302, 'Name cannot be longer than 14 characters'],
    ['Flag', 'http://127.0.0.1/flag.png', 404, 'Tracker Image not found'],
    ['Flag', `${picture}x`, 404, 'Tracker Image not found'],
  ];
  for (const [name, address, code, reason] of refused) {
    await expect(create(name, address)).rejects.toMatchObject({ code, reason });
  }
  const trackerId = await create('The 14 letters');
  expect(await server.run(() => ARItems.findOne(trackerId))).toMatchObject({
    name: 'The14letters',
    status: 'NEW',
    _groupId: ['acme', 'TrovelRoot'],
  });
  await expect(create('The14letters')).rejects.toMatchObject({ code: 302 });
  await create('The14letters', picture, 'root');

  expect(await callAs(server, 'adminA', updateARItemMindFile, trackerId, 'target', 2)).toBe(1);
  const target = { mindFileUrl: 'target', trackerImageWidth: 800, trackerImageHeight: 600 };
  for (const who of ['playerA', 'hostA'])
    expect(await callAs(server, who, getMindFileUrlForId, trackerId)).toEqual(target);
  await expect(callAs(server, 'playerB', getMindFileUrlForId, trackerId)).rejects.toMatchObject({ code: 404 });
  expect((await readAs(server, 'adminA', 'ARItems', 'acme')).ARItems).toHaveLength(1);
  for (const who of ['adminB', 'playerA', null]) expect(await readAs(server, who, 'ARItems', 'acme')).toEqual({});
});

test('a tracker stays as long as an action shows it, in any language, on any page, and wherever the game is played', async () => {
  const _id = 'shown';
  const now = new Date();
  const tracker = { _id, name: _id, type: 'image-tracking', trackerImage: 'x', status: 'NEW' as const };
  await server.transaction(() => ARItems.insert({ ...tracker, createdAt: now, lastUpdated: now }), {
    partition: 'acme',
  });
  const overlay = { augmentationType: 'image' as const, augmentationUrl: 'x', arItemId: _id };
  const show = (settings: object) =>
    server.run(() =>
      GameTypeEventActions.update('questionA', action => {
        action.genericProperties = settings;
      }),
    );
  for (const settings of [{ ar: overlay }, { ar: { nl: overlay } }, { pages: [{}, { ar: { en: overlay } }] }]) {
    await show(settings);
    await expect(callAs(server, 'adminA', removeARItem, _id)).rejects.toMatchObject({
      code: 403,
      reason:
        "Tracker is still in use and can therefore not be removed. For example on the Application 'Tour A', on trigger 'Bridge' on the action with type askopenquestion.",
    });
  }
  await show({});
  const showIn = ([action]: { genericProperties: object }[], ar: object) => {
    if (action) action.genericProperties = ar;
  };
  const places: [name: string, show: (settings: object) => Promise<unknown>][] = [
    ['Town A', settings => Games.update('locationA', ({ actions }) => showIn(actions, settings))],
    ['otherA', settings => Groups.update('otherA', ({ game }) => showIn(game.actions, settings))],
  ];
  for (const [name, showThere] of places) {
    await server.run(() => showThere({ ar: { en: overlay } }));
    const refusal = { code: 403, reason: expect.stringContaining(name) };
    await expect(callAs(server, 'adminA', removeARItem, _id)).rejects.toMatchObject(refusal);
    await server.run(() => showThere({}));
  }
  expect(await callAs(server, 'adminB', removeARItem, _id)).toBe(0);
  expect(await callAs(server, 'adminA', removeARItem, _id)).toBe(1);
});

test('whoever plays the shared game of another customer gets its trackers', async () => {
  const now = new Date();
  await server.transaction(
    () =>
      ARItems.insert({
        _id: 'lent',
        name: 'lent',
        type: 'image-tracking',
        trackerImage: 'x',
        mindFileUrl: 'target',
        status: 'COMPLETED',
        createdAt: now,
        lastUpdated: now,
      }),
    { partition: 'acme' },
  );
  const ask = () => callAs(server, 'playerB', getMindFileUrlForId, 'lent');
  await expect(ask()).rejects.toMatchObject({ code: 404 });
  await server.run(() =>
    Groups.update('groupB', ({ game: { actions } }) => {
      for (const action of actions) {
        action.genericProperties.ar = { augmentationType: 'image', augmentationUrl: 'x', arItemId: 'lent' };
      }
    }),
  );
  expect(await ask()).toMatchObject({ mindFileUrl: 'target' });
});
