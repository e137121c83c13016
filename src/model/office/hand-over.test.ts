import { afterEach, beforeEach, expect, test } from 'vitest';
import { inPartition } from '#platform/server/partitions-and-locks.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import '../all.server.ts';
import { Games, GameTypes, Groups, Transactions } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { removeUserAccount, toggleUserCredits, toggleUserRole } from './account-operations.ts';
import { knowContracts } from './balance.server.ts';
import { addRootCredits } from './credit-operations.ts';
import { endFormerAdmins, endGoneOwners } from './hand-over.server.ts';

let server: Server;
beforeEach(async () => {
  server = await testServer({ settings: { public: { invoicing: 'credits' } } });
  await makeWorld(server);
});
afterEach(() => server.close());

const account = (id: string) => server.run(() => Users.findOne(id));
const ownerOf = async (groupId: string) => (await server.run(() => Groups.findOne(groupId)))?.user;
const isOnContract = (customer: string) => server.run(async () => (await knowContracts(customer))(customer));
const takeRole = (userId: string) => callAs(server, 'root', toggleUserRole, userId, 'admin');

test('who leaves the office hands over to a colleague and goes on leading the games; a program keeps its own', async () => {
  await callAs(server, 'root', toggleUserCredits, 'adminA');
  await callAs(server, 'root', addRootCredits, 8, 'adminA');
  await server.run(async () => {
    await Users.update('apiA', program => void Object.assign(program, { useCredits: true, credits: 3 }));
    await Users.update('apiA', program => void program.roles?.push({ role: 'admin' }));
    await Groups.update('otherA', group => void Object.assign(group, { user: 'apiA' }));
  });
  for (const who of ['adminA', 'apiA']) await takeRole(who);
  expect([await ownerOf('groupA'), await ownerOf('otherA')]).toEqual(['colleagueA', 'apiA']);
  expect(await account('colleagueA')).toMatchObject({ useCredits: true, credits: 8 });
  expect(await account('adminA')).toMatchObject({ useCredits: false, credits: 0, createdBy: 'colleagueA', roles: [] });
  expect(await account('apiA')).toMatchObject({ useCredits: true, credits: 3 });

  // The last admin has nobody to hand over to.
  await takeRole('colleagueA');
  expect(await ownerOf('groupA')).toBe('colleagueA');
  expect(await isOnContract('acme')).toBe(false);
});

test('what former admins have kept goes to the office; who is admin, or works for a customer without one, keeps theirs', async () => {
  await server.run(async () => {
    for (const id of ['colleagueA', 'adminB', 'colleagueB']) {
      await Users.update(id, user => void Object.assign(user, { roles: [], credits: 4, useCredits: true }));
    }
    await Groups.update('groupA', group => void Object.assign(group, { user: 'colleagueA' }));
    await endFormerAdmins();
  });
  await expect.poll(async () => (await account('adminA'))?.credits).toBe(4);
  expect(await ownerOf('groupA')).toBe('adminA');
  expect(await account('colleagueA')).toMatchObject({ credits: 0, createdBy: 'adminA' });
  expect(await account('adminB')).toMatchObject({ credits: 4 });
});

test('a customer by contract stays one when nobody there is admin any more', async () => {
  for (const who of ['adminB', 'colleagueB']) await takeRole(who);
  expect(await isOnContract('bolt')).toBe(true);
});

test('of two admins who remove each other one stays, with all that the customer has', async () => {
  const removals = await Promise.allSettled([
    callAs(server, 'adminA', removeUserAccount, 'colleagueA'),
    callAs(server, 'colleagueA', removeUserAccount, 'adminA'),
  ]);
  expect(removals.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  const [left, ...others] = await server.run(() => Users.find({ _id: { in: ['adminA', 'colleagueA'] } }));
  expect(others).toEqual([]);
  expect(await ownerOf('groupA')).toBe(left?._id);

  // Nor do both go round when the staff remove them at once.
  await Promise.all(['adminB', 'colleagueB'].map(who => callAs(server, 'root', removeUserAccount, who)));
  const keeper = await server.run(() => Users.findOne({ group: 'bolt', isKeeper: true }));
  expect(await ownerOf('groupB')).toBe(keeper?._id);
});

test('what removed accounts still own goes to the office of each customer, which pays as before', async () => {
  await server.run(async () => {
    for (const id of ['groupA', 'groupB'])
      await Groups.update(id, group => void Object.assign(group, { user: 'gone' }));
    await Games.update('locationA', location => void Object.assign(location, { user: 'gone' }));
    await GameTypes.update('typeB', gameType => void Object.assign(gameType, { user: 'gone' }));
    for (const id of ['leaderA', 'leaderB'])
      await Users.update(id, user => void Object.assign(user, { createdBy: 'gone' }));
    const paid = { userId: 'gone', created: 1, transactionType: 'deposit', status: 'COMPLETE', amount: 5 } as const;
    await inPartition('acme', () => Transactions.insert(paid));
    await endGoneOwners();
  });
  await expect.poll(async () => [await ownerOf('groupA'), await ownerOf('groupB')]).toEqual(['adminA', 'adminB']);
  const games = () => server.run(async () => [await Games.findOne('locationA'), await GameTypes.findOne('typeB')]);
  await expect.poll(async () => (await games()).map(game => game?.user)).toEqual(['adminA', 'adminB']);
  await expect.poll(async () => (await account('adminA'))?.credits).toBe(5);
  const makers = async () => [await account('leaderA'), await account('leaderB')].map(leader => leader?.createdBy);
  await expect.poll(makers).toEqual(['adminA', 'adminB']);
  expect(await isOnContract('acme')).toBe(true);
});
