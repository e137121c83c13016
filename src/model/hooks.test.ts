import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import './hooks.server.ts';
import { action } from './content/sample-game.ts';
import { asPlay } from './play/teams.ts';
import {
  AccessCodes,
  BillingTags,
  Devices,
  Games,
  GameTypeEventActions,
  GroupStats,
  Groups,
  Messages,
  Teams,
} from './registry.ts';
import { makeWorld } from './testing/world.server.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

test.each<[string | string[], string | string[]]>([
  ['acme', ['acme', 'TrovelRoot']],
  [
    ['acme', 'bolt'],
    ['acme', 'bolt', 'TrovelRoot'],
  ],
  [
    ['TrovelRoot', 'acme'],
    ['TrovelRoot', 'acme'],
  ],
  ['TrovelRoot', 'TrovelRoot'],
])('a record of %j belongs to %j', (given, partitions) =>
  server.transaction(async () => {
    const id = await BillingTags.insert({ name: 'Spring', _groupId: given });
    expect((await BillingTags.findOne(id))?._groupId).toEqual(partitions);
  }),
);

test('a snapshot belongs to the customer of its group, whoever takes it', () =>
  server.transaction(
    async () => {
      const group = await Groups.findOne('groupA');
      if (!group) throw new Error('The world lacks groupA.');
      const id = await GroupStats.insert({ group, teams: [], devices: [], gameTypeId: 'typeA' });
      expect((await GroupStats.findOne(id))?._groupId).toEqual(['acme', 'TrovelRoot']);
    },
    { partition: 'TrovelRoot' },
  ));

test('an action that joins a chain is the next of the one before it', () =>
  server.transaction(async () => {
    await GameTypeEventActions.insert(action('second', ['triggerA', 1, null], 'stopgame'));
    expect(await GameTypeEventActions.findOne('questionA')).toMatchObject({
      nextActions: { default: 'second' },
      version: 1,
    });
  }));

test('what a team’s own players do dates its last play, and no other change does', () =>
  server.transaction(async () => {
    const before = (await Teams.findOne('teamB'))?.lastUpdated;
    const archive = (team: { archived?: boolean }) => {
      team.archived = !team.archived;
    };
    await Teams.update('teamB', archive);
    expect(await Teams.findOne('teamB')).toMatchObject({ archived: true, lastUpdated: before });
    await Teams.update('teamB', archive, asPlay);
    const played = await Teams.findOne('teamB');
    expect(played?.lastUpdated).not.toBe(before);
    expect(played?.playsSince).toBe(played?.lastUpdated);
  }));

test('a phone that joins its team again has one record, the later one', () =>
  server.transaction(async () => {
    const phone = { deviceId: 'phone', teamId: 'teamB', groupId: 'groupB', created: 1 };
    await Devices.insert({ ...phone, playerName: 'Ada' });
    await Devices.insert({ ...phone, playerName: 'Ada L.' });
    expect(await Devices.find({ deviceId: 'phone' })).toMatchObject([{ playerName: 'Ada L.' }]);
  }));

test('a removed Location takes its groups along, with their accounts, codes and teams, and nobody else’s', () =>
  server.transaction(async () => {
    const count = async () => [
      await Groups.count(),
      await Teams.count(),
      await AccessCodes.count(),
      await Users.count({ groupId: { in: ['groupA', 'otherA', 'groupB', 'otherB'] } }),
    ];
    const before = await count();
    const said = (groupId: string) => ({
      type: 'TeamToHost',
      message: 'Hi',
      from: { groupId, teamId: 'x' },
      to: 'host',
    });
    for (const groupId of ['groupA', 'groupB']) await Messages.insert(said(groupId) as never);
    await Games.remove('locationA');
    expect(await Messages.find({}, { fields: ['from'] })).toMatchObject([{ from: { groupId: 'groupB' } }]);
    expect(await count()).toEqual(before.map(number => number / 2));
    expect(await Groups.findOne('groupB')).toBeDefined();
  }));
