import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import type { Client } from '#platform/client/client.ts';
import { createNodeClient } from '#platform/client/client-node.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import { AccessCodes, Games, Groups, Icons } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { createEasyAccessToken, createGroupToken, createLobbyGroup, getLobbyLocationData } from './code-login.ts';
import { today, writeGameDay } from './game-day.ts';
import { addGroup } from './group-operations.ts';
import type { Location } from './locations.ts';
import { getGroupForHost, getGroupForUser, getUserRoles, updateRequired } from './own-group.ts';

let server: Server;
beforeAll(async () => {
  const lobbyData = { locations: [{ id: 'locationA' }, { id: 'locationB' }] };
  server = await testServer({ settings: { public: { lobbyData }, private: { OLDEST_BUILD: 7 } } });
  await makeWorld(server);
});
afterAll(() => server.close());

const add = async (groupName: string, customer: 'A' | 'B' = 'A') => {
  const groupId = await callAs(server, `admin${customer}`, addGroup, {
    gameId: `location${customer}`,
    groupName,
    groupGameDate: writeGameDay(today()),
    groupLanguages: ['en'],
    groupTeamCount: 2,
  });
  const group = await server.run(() => Groups.findOne(groupId));
  if (!group?.groupHostCode) throw new Error('The group has no code for its host.');
  return { ...group, groupHostCode: group.groupHostCode };
};

function connect(): Client {
  const client = createNodeClient({ url: server.url });
  onTestFinished(() => client.close());
  return client;
}

/** Types a code on a phone that is perhaps still signed in elsewhere. */
async function enter(accessCode: string, client = connect()) {
  const answer = await client.call(createEasyAccessToken, accessCode);
  await client.login('token', answer.stamped);
  return { client, answer };
}

test('a group’s code signs in its players, a team’s code names the team, also where somebody is signed in', async () => {
  const { _id: groupId, groupAccessCode } = await add('Canal');
  await server.run(() => AccessCodes.insert({ accessCode: 'TEAM22', groupId, groupName: 'Canal', teamId: 'team' }));

  const { client, answer } = await enter(groupAccessCode.toLowerCase());
  expect(answer).toEqual({ accessCode: groupAccessCode, stamped: { token: expect.any(String) } });
  expect(client.user).toMatchObject({ username: 'Canal', group: 'acme', roles: [{ role: 'group' }] });
  expect(await client.call(getUserRoles, true)).toEqual({ roles: ['group'], isScoped: false });
  expect(await client.call(getGroupForUser)).toMatchObject({ _id: groupId, groupName: 'Canal' });
  expect(await client.call(getGroupForUser)).not.toHaveProperty('groupHostCode');

  const others = await add('Harbour', 'B');
  await enter(others.groupAccessCode, client);
  expect(client.user).toMatchObject({ username: 'Harbour', group: 'bolt' });
  expect((await enter('TEAM22', client)).answer.team).toBe('team');
  expect(client.user?.username).toBe('Canal');
  await client.loginWithPassword('canal', ` ${groupAccessCode.toLowerCase()}`);
});

test('the host’s code signs in the game leader of this group alone, every time with the same account', async () => {
  const { _id: groupId, groupHostCode } = await add('Castle');
  await add('Host-Castle');
  const hosts = await Promise.all([enter(groupHostCode), enter(groupHostCode)]);
  const [{ client }] = hosts;
  expect(new Set(hosts.map(host => host.client.userId)).size).toBe(1);
  expect(client.user).toMatchObject({ group: 'acme', roles: [{ role: 'gameleader', scope: groupId }] });
  expect(client.user?.username).toContain('Castle');
  expect(await client.call(getUserRoles, true)).toEqual({ roles: ['gameleader'], isScoped: true });
  expect(await client.call(getGroupForHost)).toBe(groupId);
  expect(await client.call(getGroupForUser)).toBeNull();
});

test('a name is free again when its group is archived, and the old group takes nothing of the new one along', async () => {
  const old = await add('Tour');
  await enter(old.groupHostCode);
  // The group as archiving leaves it.
  await server.run(async () => {
    await Users.remove({ groupId: old._id });
    await AccessCodes.remove({ groupId: old._id });
    await Groups.update(old._id, group => {
      group.archived = true;
    });
  });
  await expect(enter(old.groupAccessCode)).rejects.toMatchObject({ code: 404 });

  const fresh = await add('Tour', 'B');
  await enter(fresh.groupHostCode);
  await server.run(() => Groups.remove(old._id));
  expect((await enter(fresh.groupAccessCode)).client.user).toMatchObject({ username: 'Tour', group: 'bolt' });
  expect((await enter(fresh.groupHostCode)).client.user).toMatchObject({ username: 'Host-Tour', group: 'bolt' });
});

test('visitors open games where the deployment and the customer offer it, and others join by the name', async () => {
  const offer = (gameId: string, change: Partial<Location>) =>
    server.run(() => Games.update(gameId, location => Object.assign(location, change)));
  await server.run(() => Icons.insert({ _id: 'icon', url: 'icon.png' }));
  const genericProperties = { gameTypeSendEndEmail: true };
  await offer('locationA', { lobbySupport: true, gameIconId: 'icon', genericProperties });
  await offer('locationB', { lobbySupport: true, archived: true });
  const client = connect();
  expect(await client.call(getLobbyLocationData)).toEqual([
    { _id: 'locationA', gameName: { en: 'Town A' }, icon: { url: 'icon.png' } },
  ]);
  await expect(client.call(createLobbyGroup, 'locationB')).rejects.toMatchObject({ code: 403 });

  await client.login('token', await client.call(createLobbyGroup, 'locationA'));
  const group = await client.call(getGroupForUser);
  // Where the game sends its results by mail, its teams are asked for an address.
  expect(group).toMatchObject({
    lobbyGroup: true,
    groupMakeTeamsMode: 'teams',
    groupLanguages: ['en'],
    groupFields: ['email'],
    game: { _id: 'locationA' },
  });
  expect(group?.groupName).toMatch(/^[A-Z0-9]{5}$/);
  const friend = connect();
  await friend.login('token', await friend.call(createGroupToken, `${group?.groupName}`));
  expect(friend.userId).toBe(client.userId);
  expect(await friend.call(updateRequired, 6)).toBe(true);
  expect(await friend.call(updateRequired, 7)).toBe(false);
});

test('after two hundred wrong codes from an address the next one waits: a newcomer first, and nobody of a group that is there', async () => {
  const { groupAccessCode, groupHostCode } = await add('Guessed');
  const arriving = await add('Arriving');
  const [guesser, client, leader] = [connect(), connect(), connect()];
  await client.call(createEasyAccessToken, arriving.groupAccessCode);
  const answered: string[] = [];
  const guesses = Array.from({ length: 222 }, async (_, i) => {
    const refusal = guesser.call(createEasyAccessToken, `WRG${String(i).padStart(3, '0')}`);
    await expect(refusal).rejects.toMatchObject({ code: 404 });
    answered.push('wrong');
  });
  await eventually(() => expect(answered.length).toBeGreaterThan(200));
  const leads = leader.call(createEasyAccessToken, groupHostCode).then(() => answered.push('right'));
  // The others of a group that has begun to come in here still can, by its name and code too.
  await client.call(createEasyAccessToken, arriving.groupAccessCode);
  for (let i = 0; i < 30; i++) await client.loginWithPassword('Arriving', `wrong${i}`).catch(() => {});
  await client.loginWithPassword('Arriving', arriving.groupAccessCode);
  const elsewhere = await callAs(server, null, createEasyAccessToken, groupAccessCode);
  expect(elsewhere.accessCode).toBe(groupAccessCode);
  await leads;
  expect(answered.length).toBeLessThan(215);
  const now = performance.now.bind(performance);
  const start = now();
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => start + (now() - start) * 100);
  onTestFinished(() => void clock.mockRestore());
  await Promise.all(guesses);
});
