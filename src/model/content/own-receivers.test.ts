import { afterAll, beforeAll, expect, test } from 'vitest';
import { inPartition } from '#platform/server/partitions-and-locks.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import { findForeignReceivers } from '../places/foreign-receivers.server.ts';
import { addGame } from '../places/location-operations.ts';
import type { Location } from '../places/locations.ts';
import { checkPushUpdatesAvailable, pushGameElements } from '../push/push-operations.ts';
import { fieldNames } from '../push/pushable-fields.ts';
import { Games, GameTypes, Groups } from '../registry.ts';
import { makeCustomer, makeWorld } from '../testing/world.server.ts';
import { duplicateGameType } from './copying-operations.ts';

const addresses = { gameTypeSendScoresBcc: 'a@acme.example', gameTypeSendScoresToAddress: { en: 'b@acme.example' } };
const mail = { gameTypeSendEndEmail: true, gameTypeSendScoresTo: 'fixed' };

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  await server.transaction(() => makeCustomer('O', 'TrovelRoot'));
  const ofBoth = ([id, home]: [string, string]) =>
    GameTypes.update(id, type => {
      Object.assign(type.genericProperties, mail, addresses);
      Object.assign(type, { _groupId: [home, 'TrovelRoot', 'bolt'], version: 2 });
    });
  await server.run(() => Promise.all([ofBoth(['typeA', 'acme']), ofBoth(['typeO', 'TrovelRoot'])]));
});
afterAll(() => server.close());

const settingsOf = async (gameId: string) => (await server.run(() => Games.findOne(gameId)))?.genericProperties;
const place = (who: string, gameTypeId: string) =>
  callAs(server, who, addGame, { gameTypeId, gameName: { en: `${gameTypeId} of ${who}` } });

test('a game that another customer gets leaves the addresses of its author behind, unless the operator wrote it', async () => {
  const foreign = await place('adminB', 'typeA');
  expect(await settingsOf(foreign)).toMatchObject(mail);
  for (const name of Object.keys(addresses)) expect(await settingsOf(foreign)).not.toHaveProperty(name);
  expect(await settingsOf(await place('colleagueA', 'typeA'))).toMatchObject(addresses);
  expect(await settingsOf(await place('adminB', 'typeO'))).toMatchObject(addresses);

  await callAs(server, 'root', duplicateGameType, 'typeA', 'en', 'bolt');
  const copy = await server.run(() => GameTypes.findOne({ user: 'root' }));
  expect(copy?.genericProperties).toEqual({ gameTypeLanguages: ['en'], ...mail });

  // Nor does a push bring them, or offer to.
  const fields = [{ type: 'general' as const, attributes: fieldNames('general') }];
  await callAs(server, 'root', pushGameElements, fields, [foreign, 'locationA'], 'typeA', null, false);
  await eventually(async () => expect(await settingsOf('locationA')).toMatchObject(addresses));
  expect(await callAs(server, 'adminB', checkPushUpdatesAvailable, 'general', 'typeA', false)).toBe(false);
  expect(await settingsOf(foreign)).toEqual({ gameTypeLanguages: ['en'], ...mail });
});

test('addresses that earlier versions took along leave the Locations and open groups of other customers', async () => {
  await server.run(async () => {
    const { _groupId, ...own } = (await Games.findOne('locationA')) ?? {};
    const old = { ...own, _id: 'old', genericProperties: { ...mail, ...addresses } } as Location;
    await inPartition('bolt', () => Games.insert(old));
    await Groups.update('groupB', group => void Object.assign(group, { game: old }));
    await findForeignReceivers();
  });
  await eventually(async () => expect(await settingsOf('old')).not.toHaveProperty('gameTypeSendScoresBcc'));
  const game = async () => (await server.run(() => Groups.findOne('groupB')))?.game.genericProperties;
  await eventually(async () => expect(await game()).toEqual(mail));
});
