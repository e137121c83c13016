import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { mailsOut } from '#allowances.ts';
import { runCall } from '#platform/server/calls.ts';
import { silenceLog } from '#platform/server/log.ts';
import { keptMails } from '#platform/server/mail.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import { randomId } from '#platform/shared/ids.ts';
import type { Operation } from '#platform/shared/operation.ts';
import { Users } from '#platform/shared/users.ts';
import '../all.server.ts';
import { TrovelRoot } from '../partitions.ts';
import { createBatchTeams, createTeam } from '../play/team-operations.ts';
import type { Team } from '../play/teams.ts';
import { BillingTags, Groups, Teams, Transactions } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { toggleUserRole } from './account-operations.ts';
import { changeCredits } from './balance.server.ts';
import { addRootCredits, checkCreditExceeded, removeTeamUsage } from './credit-operations.ts';
import { changeSettings } from './settings.server.ts';
import { addAdminSecondaryEmail } from './settings-operations.ts';
import { makeKnown, noteStranger } from './strangers.server.ts';
import { addUsageTransaction } from './usage.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer({ settings: { public: { invoicing: 'credits' }, private: {} } });
  await makeWorld(server);
  await server.run(() =>
    Users.update('adminA', user => {
      user.useCredits = true;
    }),
  );
});
afterAll(() => server.close());

const creditsOf = (userId: string) => server.run(async () => (await Users.findOne(userId))?.credits);
const count = (groupId: string, teamId: string) => server.run(() => addUsageTransaction(groupId, teamId));

test('each team of a group costs its owner once, and is given back once', async () => {
  await callAs(server, 'root', addRootCredits, 11, 'adminA');
  await Promise.all(['teamA', 'teamA2', 'teamA', 'strangeA'].map(teamId => count('groupA', teamId)));
  expect(await creditsOf('adminA')).toBe(9);
  const usage = await server.run(() => Transactions.findOne({ groupId: 'groupA' }));
  expect(usage).toMatchObject({
    _groupId: ['acme', 'TrovelRoot'],
    userId: 'adminA',
    transactionType: 'usage',
    amount: 2,
    teamCount: 2,
    groupName: 'groupA',
  });
  expect(usage?.teams?.map(({ teamId }) => teamId).sort()).toEqual(['teamA', 'teamA2']);

  await callAs(server, 'root', removeTeamUsage, usage?._id ?? '', 'teamA');
  await expect(callAs(server, 'root', removeTeamUsage, usage?._id ?? '', 'teamA')).rejects.toMatchObject({ code: 404 });
  expect(await creditsOf('adminA')).toBe(10);
});

test('a customer hears once that the credits run low', async () => {
  await expect
    .poll(async () => (await keptMails(server)).map(({ to, subject }) => ({ to, subject })))
    .toEqual([{ to: ['admin@acme.example'], subject: 'Your credits are running low' }]);

  // The staff take credits back from their own partition, which doesn't hold the customer's settings.
  await callAs(server, 'root', addAdminSecondaryEmail, 'adminA', 'office@acme.example');
  const change = (by: number) => server.run(() => changeCredits('adminA', by), { partition: TrovelRoot });
  await change(-1);
  await expect
    .poll(async () => (await keptMails(server))[1]?.to)
    .toEqual(['admin@acme.example', 'office@acme.example']);
  await change(1);
});

test('a customer who begins without credits hears when the first team can’t be paid any more', async () => {
  const before = (await keptMails(server)).length;
  for (const by of [-1, -1]) await server.run(() => changeCredits('adminB', by));
  const later = async () => (await keptMails(server)).slice(before);
  const subject = 'Your balance is below zero: -1 credits';
  const html = expect.stringContaining('more credits than you had');
  await expect.poll(later).toMatchObject([{ to: ['admin@bolt.example'], subject, html }]);
  await server.run(() => changeCredits('adminB', 2));
});

test('customers who registered by themselves have few strangers written to', async () => {
  const before = (await keptMails(server)).length;
  const named = Array.from({ length: mailsOut.toOfficesOfStrangers - 1 }, (_, n) => `${n}@bolt.example`);
  await server.transaction(async () => {
    await noteStranger('bolt', '1.1.1.1');
    await changeSettings('bolt', settings => void Object.assign(settings, { private: { MAIL_TO: named } }));
    for (const by of [-1, 1, -1, 1]) await changeCredits('adminB', by);
    await makeKnown('bolt');
  });
  // Both leave at once.
  const receivers = async () => (await keptMails(server)).map(({ to }) => to.length);
  const later = async () => (await receivers()).slice(before).sort((a, b) => a - b);
  await expect.poll(later).toEqual([1, 1 + named.length]);
});

test('test groups and customers with a contract cost no credits', async () => {
  await server.run(async () => {
    await Groups.update('otherA', group => {
      group.groupIsTest = true;
    });
    await addUsageTransaction('otherA', 'strangeA');
    await addUsageTransaction('groupB', 'teamB');
    expect(await Transactions.count({ groupId: { in: ['otherA', 'groupB'] } })).toBe(0);
  });
});

test('whoever becomes an admin pays as the customer’s others do', async () => {
  for (const leader of ['leaderA', 'leaderB']) await callAs(server, 'root', toggleUserRole, leader, 'admin');
  const accounts = await server.run(() => Users.find({ _id: { in: ['leaderA', 'leaderB'] } }, { sort: { _id: 1 } }));
  expect(accounts.map(({ useCredits = false }) => useCredits)).toEqual([true, false]);
  for (const leader of ['leaderA', 'leaderB']) await callAs(server, 'root', toggleUserRole, leader, 'admin');
});

test('a team that is not made in the end costs nothing', async () => {
  const before = await creditsOf('adminA');
  const failing = server.transaction(async () => {
    const team = await Teams.findOne('teamA');
    if (team) await Teams.insert({ ...team, _id: 'third' });
    await addUsageTransaction('groupA', 'third');
    throw new Error('The phone’s team could not be made');
  });
  await expect(failing).rejects.toThrow();
  expect(await creditsOf('adminA')).toBe(before);
});

test('planned groups that need more than the balance are told by what they need', async () => {
  expect(await callAs(server, 'adminA', checkCreditExceeded)).toBe(false);
  const plan = (groupTeamCount: number) =>
    server.run(() =>
      Groups.update('groupA', group => {
        Object.assign(group, { groupGameDate: Date.now() / 1000 + 86_400, groupTeamCount });
      }),
    );
  await plan(11);
  expect(await callAs(server, 'adminA', checkCreditExceeded)).toBe(false);
  await plan(12);
  // One of the teams is paid already.
  expect(await callAs(server, 'adminA', checkCreditExceeded)).toBe(11);
});

test('the back office reads the credit records and tags of its customer, nobody else any', async () => {
  await server.transaction(() => BillingTags.insert({ name: 'Spring' }), { partition: 'acme' });
  const seen = async (who: string | null, partition: string | null) => {
    const read = async (...wanted: [string, ...unknown[]]) =>
      Object.values(await readAs(server, who, ...wanted)).flat().length;
    return [await read('Transactions', partition, 'all'), await read('BillingTags', partition)];
  };
  expect(await seen('colleagueA', 'acme')).toEqual([2, 1]);
  expect(await seen('root', 'acme')).toEqual([2, 1]);
  expect(await seen('root', null)).toEqual([2, 1]);
  expect(await seen('root', 'bolt')).toEqual([0, 0]);
  expect(await seen('adminB', 'acme')).toEqual([0, 0]);
  expect(await seen('leaderA', 'acme')).toEqual([0, 0]);
  expect(await seen(null, 'acme')).toEqual([0, 0]);
});

test('credit records come when somebody asks for those of an account, and the counted teams with a single one', async () => {
  const read = async (...args: unknown[]) =>
    (await readAs(server, 'colleagueA', 'Transactions', 'acme', ...args)).Transactions ?? [];
  expect(await read()).toEqual([]);
  expect(await read('colleagueA')).toEqual([]);
  const usage = (await read('adminA')).find(record => 'groupId' in record);
  expect(usage).toMatchObject({ userId: 'adminA', teamCount: 1 });
  expect(usage).not.toHaveProperty('teams');
  expect(await read(null, usage?._id)).toMatchObject([{ teams: [{ teamId: 'teamA2' }] }]);
});

test('players spend no more than the group needs in a day, from however many addresses; the office allows more', async () => {
  const plan = (groupTeamCount: number) =>
    server.run(() => Groups.update('groupA', group => void Object.assign(group, { groupTeamCount, locked: false })));
  await plan(5);
  const before = (await creditsOf('adminA')) ?? 0;
  let made = 0;
  const makeFrom = async (address: string) => {
    const caller = { userId: 'playerA', address };
    for (; ; made++) {
      const team = ['groupA', { teamName: `Ant${made}`, teamPIN: '0471' }, null, 'en', 0];
      const answer = runCall(server, caller, createTeam as Operation, team, randomId());
      const code = await answer.then(
        () => undefined,
        ({ code }) => code,
      );
      if (code) return code;
    }
  };
  expect([await makeFrom('1.1.1.1'), await makeFrom('2.2.2.2'), await makeFrom('3.3.3.3')]).toEqual([429, 304, 304]);
  expect([made, before - ((await creditsOf('adminA')) ?? 0)]).toEqual([40, 40]);
  await plan(6);
  await makeFrom('3.3.3.3');
  expect(made).toBe(42);
  // In a museum a game goes on for months, with as many teams as come there in other weeks.
  await server.run(async () => {
    const [known] = await Teams.find({ groupId: 'groupA', teamName: 'Ant0' });
    const created = Date.now() - 3 * 24 * 60 * 60 * 1000;
    for (let i = 0; i < 45; i++)
      await Teams.insert({ ...(known as Team), _id: `earlier${i}`, teamName: `Bee${i}`, created });
  });
  await makeFrom('3.3.3.3');
  expect(made).toBe(45);

  // Neither does whoever still has the game leader's code, and a press that would be too much makes none at all.
  await plan(5);
  await server.run(() => Groups.update('groupA', group => void Object.assign(group, { locked: true })));
  await server.run(() => Teams.remove({ _id: { in: Array.from({ length: 45 }, (_, i) => `earlier${i}`) } }));
  const press = async (prefix: string, amount: string) => {
    const credits = (await creditsOf('adminA')) ?? 0;
    const answer = callAs(server, 'hostA', createBatchTeams, 'groupA', prefix, amount, '2', '', true, false);
    const code = await answer.then(
      () => undefined,
      ({ code }) => code,
    );
    return [code, credits - ((await creditsOf('adminA')) ?? 0)];
  };
  expect([await press('Cat', '30'), await press('Dog', '11'), await press('Dog', '10')]).toEqual([
    [undefined, 30],
    [304, 0],
    [undefined, 10],
  ]);
});

test('no team of a customer by contract is refused; the log names the group once, whose bill may be wrong', async () => {
  const said = vi.spyOn(console, 'log').mockImplementation(() => {});
  silenceLog(false);
  await server.run(() => Groups.update('groupB', group => void Object.assign(group, { groupTeamCount: 1 })));
  for (let i = 0; i < 35; i++) {
    const team = ['groupB', { teamName: `Ant${i}`, teamPIN: '0471' }, null, 'en', 0];
    await runCall(server, { userId: 'playerB', address: `1.1.${i}.1` }, createTeam as Operation, team, randomId());
  }
  silenceLog();
  const lines = said.mock.calls.map(String).filter(line => line.includes('more teams than planned'));
  said.mockRestore();
  expect(lines).toEqual([expect.stringContaining('groupB')]);
});

test('the usage of a group goes on in a new record after some hundred teams, and no team is counted in two', async () => {
  const counted = Array.from({ length: 300 }, (_, i) => ({
    teamId: i ? `early${i}` : 'teamB',
    teamName: '',
    created: 1,
  }));
  const usage = { userId: 'adminB', transactionType: 'usage', groupId: 'groupB', groupName: 'groupB' } as const;
  await server.run(async () => {
    await Users.update('adminB', user => void Object.assign(user, { useCredits: true }));
    await Transactions.insert({ ...usage, created: 1, amount: 300, teamCount: 300, teams: counted });
    await Teams.updateMany({ groupId: 'groupB' }, team => void Object.assign(team, { created: 1000 }));
    for (const teamId of ['teamB', 'teamB2', 'teamB2', 'teamB']) await addUsageTransaction('groupB', teamId);
    const records = await Transactions.find({ groupId: 'groupB' }, { sort: { created: 1 } });
    expect(records.map(({ teamCount, amount }) => [teamCount, amount])).toEqual([
      [300, 300],
      [1, 1],
    ]);
  });
});
