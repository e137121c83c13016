/*
 * Runs the account operations against one test server and checks both the answers and what is left
 * in the database. Operations are called through `callAs` and publications read through `readAs`,
 * as a given account or as nobody (null), while `server.run` looks at the data directly. All tests
 * share one database and build on each other in the order written: ada, guide and newcomer are
 * made early and used again later, and adminA is gone after the test of removal. A test moved or
 * run alone may therefore miss its accounts or count too many documents.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sendVerification } from '#platform/server/accounts/mailed-links.ts';
import { keptMails } from '#platform/server/mail.ts';
import { addToPartition, inPartition } from '#platform/server/partitions-and-locks.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import { changePassword } from '#platform/shared/accounts.ts';
import { type User, Users } from '#platform/shared/users.ts';
import '../all.server.ts';
import { TrovelRoot } from '../partitions.ts';
import { today, writeGameDay } from '../places/game-day.ts';
import { addGroup } from '../places/group-operations.ts';
import { gameCount, updateGameApiSettings } from '../places/location-operations.ts';
import { Games, GameTypes, Groups, Integrations, Transactions } from '../registry.ts';
import { makeCustomer, makeWorld } from '../testing/world.server.ts';
import {
  checkAccountStatus,
  createUserAccount,
  passwordUpdated,
  registerUser,
  removeUserAccount,
  setHostCreatedBy,
  toggleUserCredits,
  toggleUserRole,
  verifyUserEmail,
} from './account-operations.ts';
import { addRootCredits } from './credit-operations.ts';
import { getCompanyInfo } from './settings-operations.ts';
import { findStrangers, Strangers } from './strangers.server.ts';

let server: Server;
beforeAll(async () => {
  // Passwords age here because of this setting: without a number of days `statusOf` would never
  // report one as expired.
  server = await testServer({ settings: { public: { PASSWORD_VALID_FOR_DAYS: 90 }, private: {} } });
  await makeWorld(server);
});
afterAll(() => server.close());

/**
 * A registration that passes every check. Later tests spread it and change single fields, so that
 * a refusal can come from the changed field alone.
 */
const ada = {
  email: 'ada@tours.example',
  password: 'Lovelace1',
  firstName: 'Ada',
  lastName: 'L.',
  username: 'ada',
  companyName: 'Ada’s Tours',
};
/**
 * The ids of registered accounts are not known beforehand, so the tests find them by user name.
 */
const accountOf = (username: string) => server.run(() => Users.findOne({ username }));

test('a new customer signs in as the admin of an empty data space that bears its name', async () => {
  await callAs(server, null, registerUser, ada);
  const { userId } = await server.accounts.login('password', { user: ada.email, password: ada.password }, 'test');
  // The id of the data space is made from the company name without apostrophe and blank: "Ada’s
  // Tours" becomes AdaSTours.
  expect(await server.run(() => Users.findOne(userId))).toMatchObject({
    group: 'AdaSTours',
    roles: [{ role: 'admin' }],
    profile: { firstName: 'Ada', lastName: 'L.' },
  });
  // The name as it was typed is kept in the settings of the customer, apart from the id derived
  // from it.
  expect(await callAs(server, userId, getCompanyInfo)).toEqual({ companyName: 'Ada’s Tours' });
  expect((await readAs(server, userId, 'GameTypes', null)).GameTypes).toEqual([]);
});

// Taken names come back as 404, since `asTaken` turns the 302 of the account's making into it; an
// incomplete or malformed form keeps its 302, being refused before that. The second case is
// refused although nobody has that name: an e-mail address may be a user name just for the one who
// registers with it. In the third, ada's address stays hers, as she registered with it herself.
test.each([
  [{ username: 'ADA', email: 'other@tours.example' }, 404, 'Username already exists'],
  [{ username: 'boss@firm.example', email: 'other@tours.example' }, 404, 'Username already exists'],
  [{ username: 'other' }, 404, 'Email already exists'],
  [{ username: 'other', email: 'a b@tours.example' }, 302, 'Some fields are missing or not valid'],
  [{ username: 'other', email: 'o@tours.example', password: 'lovelace1' }, 302, 'Some fields are missing or not valid'],
])('a registration with %j is refused and leaves nothing', async (changed, code, reason) => {
  // Counting before and after shows that no half-made account stays behind a refusal.
  const before = await server.run(() => Users.count());
  await expect(callAs(server, null, registerUser, { ...ada, ...changed })).rejects.toMatchObject({ code, reason });
  expect(await server.run(() => Users.count())).toBe(before);
});

test('whoever registers is a stranger; in a database that knew none, all who have played are known', async () => {
  await callAs(server, null, registerUser, { ...ada, username: 'eve', email: 'eve@x.example', companyName: 'Eve' });
  const strangers = () =>
    server.run(async () => (await Strangers.find({}, { sort: { customer: 1 } })).map(({ customer }) => customer));
  expect(await strangers()).toEqual(['AdaSTours', 'Eve']);
  // Starts again from an empty list of strangers. Eve's customer gets a copy of groupA that counts
  // as activated, so `findStrangers` passes it over and lists AdaSTours alone, which has played
  // nothing.
  await server.transaction(async () => {
    await Strangers.remove({});
    const group = await Groups.findOne('groupA');
    if (group) await Groups.insert({ ...group, _id: 'played', _groupId: 'Eve', activated: true });
    await findStrangers();
  });
  expect(await strangers()).toEqual(['AdaSTours']);
  // When the staff give a role to an account of a customer, that customer is no longer a stranger.
  // Ada is admin and game leader from here on.
  await callAs(server, 'root', toggleUserRole, (await accountOf('ada'))?._id ?? '', 'gameleader');
  expect(await strangers()).toEqual([]);
  // The copied group goes again, because the later tests read the same database.
  await server.run(() => Groups.remove('played'));
});

test('admins make game leaders of their customer, the staff new customers', async () => {
  const make = (who: string, username: string) =>
    callAs(server, who, createUserAccount, { username, email: `${username}@x.example`, password: 'Secret12' });
  await make('adminA', 'guide');
  expect(await accountOf('guide')).toMatchObject({
    group: 'acme',
    roles: [{ role: 'gameleader' }],
    createdBy: 'adminA',
  });
  // Without a company name the data space is named after the user: newcomer gets Newcomer.
  await make('root', 'newcomer');
  expect(await accountOf('newcomer')).toMatchObject({ group: 'Newcomer', roles: [{ role: 'admin' }] });

  // The staff turn a customer's admin into somebody else's game leader.
  const { _id = '' } = (await accountOf('newcomer')) ?? {};
  // Two toggles: the first takes the admin role, the second gives that of game leader. The admin
  // role has to go before the move, because an account that still has it stays in its old data
  // space, as the last test shows.
  await callAs(server, 'root', toggleUserRole, _id, 'admin');
  await callAs(server, 'root', toggleUserRole, _id, 'gameleader');
  await callAs(server, 'root', setHostCreatedBy, _id, 'adminB');
  expect(await accountOf('newcomer')).toMatchObject({
    group: 'bolt',
    roles: [{ role: 'gameleader' }],
    createdBy: 'adminB',
  });
});

test('an account of the operator reaches the operator’s own games alone, unless it has the role of the staff', async () => {
  await server.transaction(() => makeCustomer('O', TrovelRoot));
  // The operator's game type is shared with acme too, yet the list of game types below holds it
  // once and nothing else of acme's.
  await server.run(() => addToPartition(GameTypes, 'typeO', 'acme'));
  const { _id = '' } = (await accountOf('newcomer')) ?? {};
  await callAs(server, 'root', setHostCreatedBy, _id, 'root');
  // Gathers the ids from all collections that a publication sends, so that one list can be
  // compared.
  const seen = async (...args: [publication: string, ...unknown[]]) =>
    Object.values(await readAs(server, _id, ...args)).flatMap(documents => documents.map(one => one._id));
  expect(await seen('Groups', null, 'groupO')).toEqual(['groupO']);
  expect(await seen('Teams', 'groupO')).toEqual(['teamO', 'teamO2']);
  expect(await seen('Groups', null, 'groupA')).toEqual([]);
  expect(await seen('Teams', 'groupA', ['teamPIN'])).toEqual([]);

  // The account is a game leader at this point, so the loop takes that role and then gives the
  // other: it ends as admin alone.
  for (const role of ['gameleader', 'admin'] as const) await callAs(server, 'root', toggleUserRole, _id, role);
  expect([await seen('GameTypes'), await seen('Games')]).toEqual([['typeO'], ['locationO']]);
  // The same call counts one game for this admin and three for root: being in the operator's data
  // space doesn't give the reach of the staff's role.
  expect(await callAs(server, _id, gameCount, undefined)).toMatchObject({ gameCount: 1 });
  await expect(callAs(server, _id, updateGameApiSettings, 'locationA', {})).rejects.toMatchObject({ code: 404 });
  expect(await callAs(server, 'root', gameCount, undefined)).toMatchObject({ gameCount: 3 });
});

test('what a removed admin owned or was given goes on under another admin of the customer', async () => {
  await server.run(() =>
    GameTypes.update('typeB', gameType => {
      // A game type of another customer that was opened to adminA: this permission has to pass on
      // as well.
      gameType.gameTypePublicUsers = ['adminA'];
    }),
  );
  await server.run(() =>
    Groups.update('otherA', group => {
      // Gives the group and its game different owners. On removal just the references to adminA
      // may change, so the group's owner becomes colleagueA while apiA stays in the game.
      group.game.user = 'apiA';
    }),
  );
  // Leaves a transaction of 8 besides the balance. The check below expects exactly one transaction
  // in the whole database, which holds because no earlier test makes any.
  await callAs(server, 'root', addRootCredits, 8, 'adminA');
  await callAs(server, 'root', toggleUserCredits, 'adminA');
  const connection = { userId: 'adminA', code: 'code', supplier: 'BOKUN', isPending: false } as const;
  await server.run(() => Integrations.insert({ ...connection, bokun: { domain: 'acme' } }));
  await callAs(server, 'root', removeUserAccount, 'adminA');
  expect(await server.run(() => GameTypes.findOne('typeA'))).toMatchObject({ user: 'colleagueA' });
  // Whoever owns a group pays for its teams.
  const [groupA, otherA] = await server.run(() => Groups.find({ _id: { in: ['groupA', 'otherA'] } }));
  expect(groupA).toMatchObject({ user: 'colleagueA', game: { user: 'colleagueA' } });
  // Results are mailed in the name of the Location's owner.
  expect(otherA).toMatchObject({ user: 'colleagueA', game: { user: 'apiA' } });
  expect(await server.run(() => Users.findOne('colleagueA'))).toMatchObject({ credits: 8, useCredits: true });
  expect(await server.run(() => Transactions.find({}))).toMatchObject([{ amount: 8, userId: 'colleagueA' }]);
  expect(await server.run(() => Integrations.find({}))).toMatchObject([{ userId: 'colleagueA' }]);
  expect(await server.run(() => GameTypes.findOne('typeB'))).toMatchObject({ gameTypePublicUsers: ['colleagueA'] });
  // An admin of another customer gets 404 rather than 403, as though the account didn't exist.
  await expect(callAs(server, 'adminB', removeUserAccount, 'colleagueA')).rejects.toMatchObject({ code: 404 });
});

test('people see the accounts of their customer, the staff those of all, and none of them the logins of groups', async () => {
  const seen = async (who: string | null) => ((await readAs(server, who, 'Users')).users ?? []) as User[];
  // Asks for these accounts at least, since earlier tests may have added others; the next check
  // makes sure that none comes from elsewhere.
  expect((await seen('adminB')).map(({ _id }) => _id)).toEqual(
    expect.arrayContaining(['adminB', 'colleagueB', 'leaderB', 'apiB']),
  );
  expect((await seen('adminB')).every(({ group }) => group === 'bolt')).toBe(true);
  const all = (await seen('root')).map(({ _id }) => _id);
  expect(all).toEqual(expect.arrayContaining(['root', 'colleagueA', 'adminB']));
  // The ids of group logins start with these words. The publication leaves them out by asking for
  // accounts without a `groupId`, even for root.
  expect(all.filter(_id => /^(player|neighbour|host)/.test(_id))).toEqual([]);
  for (const who of ['leaderA', 'playerA', null]) expect(await seen(who)).toEqual([]);
});

test('an account needs attention until its address is proved and its password fresh', async () => {
  const { _id = '' } = (await accountOf('ada')) ?? {};
  const status = () => callAs(server, _id, checkAccountStatus);
  expect(await status()).toEqual({ isEmailUnverified: true, isPasswordExpired: false });
  await server.run(() =>
    Users.update(_id, user => {
      // Puts the last change at the epoch, far beyond the 90 days.
      user.passwordLastUpdated = 0;
    }),
  );
  // Must not renew the old password: the status below still says expired, until `changePassword`
  // notes a new time.
  await callAs(server, _id, passwordUpdated);
  await expect(callAs(server, _id, changePassword, ada.password, `${ada.password} `)).rejects.toMatchObject({
    code: 422,
  });
  expect(await status()).toEqual({ isEmailUnverified: true, isPasswordExpired: true });
  await callAs(server, _id, changePassword, ada.password, 'Byron1815');
  expect(await status()).toEqual({ isEmailUnverified: true, isPasswordExpired: false });

  await callAs(server, _id, verifyUserEmail, null);
  const mails = () => keptMails(server);
  // Polls, so that the test doesn't depend on the mail being there as soon as the call returns.
  await expect.poll(async () => (await mails()).map(({ to }) => to)).toEqual([ada.email]);
  const [, token] = /#verify-email=(\w+)/.exec((await mails())[0]?.text ?? '') ?? [];
  // Signing in with the token from the mail is what proves the address.
  await server.accounts.login('verifyEmail', { token }, 'test');
  expect(await status()).toEqual({ isEmailUnverified: false, isPasswordExpired: false });
  // A thief of the password gets no way back in by an address of their own.
  await expect(callAs(server, _id, verifyUserEmail, 'thief@nowhere.example')).rejects.toMatchObject({ code: 403 });
});

test('nobody is mailed links without end, and whose address others flood still confirms it', async () => {
  const accounts = Array.from({ length: 20 }, (_, i) => ({ _id: `trial${i}`, username: `trial${i}`, group: 'trial' }));
  await server.transaction(async () => {
    await Users.insertMany(accounts);
    await Strangers.insert({ customer: 'trial', network: 'one' });
    await Users.insert({ _id: 'course', username: 'course', group: 'course' });
    await Strangers.insert({ customer: 'course', network: 'one' });
  });
  // Turns a refusal into its code, so that a row of requests can be compared as a list. The
  // callers wait for each answer before the next request, which keeps the counts exact.
  const ask = (who: string, address?: string) =>
    server
      .run(() => sendVerification(who, address))
      .then(
        () => 'sent',
        ({ code }) => code as number,
      );
  const toJane = [];
  for (const { _id } of accounts.slice(0, 7)) toJane.push(await ask(_id, 'jane@victim.example'));
  // The limit belongs to the receiving address, not to the sender: seven accounts ask once each,
  // five links go out and the last two are refused.
  expect(toJane).toEqual([...Array(5).fill('sent'), 429, 429]);
  // Jane's customer isn't among the strangers, and her account bears the flooded address itself,
  // written with a capital. She asks without naming an address and still gets her link.
  await server.run(() =>
    Users.insert({ _id: 'jane', emails: [{ address: 'Jane@victim.example', verified: false }], group: 'known' }),
  );
  expect(await ask('jane')).toBe('sent');

  const toStrangers = [];
  for (const { _id } of accounts) {
    for (const i of [1, 2, 3, 4]) toStrangers.push(await ask(_id, `${_id}-${i}@victim.example`));
  }
  // Twenty accounts ask four times each, 80 requests to 80 addresses. Strangers have 60 links
  // together, of which the five to Jane are spent, so 55 go out; her two refused ones used up
  // nothing.
  expect(toStrangers.filter(answer => answer === 'sent')).toHaveLength(60 - 5);
  // Course is another customer that has sent nothing yet, but it registered from the same network
  // as trial and shares its limit. Jane's customer is known and isn't held by it.
  expect([await ask('course', 'c@victim.example'), await ask('jane')]).toEqual([429, 'sent']);
});

test('whoever tries a game by the demo button can’t take its account, whose password never ages', async () => {
  const { _id = '' } = (await accountOf('guide')) ?? {};
  const change = () => callAs(server, _id, changePassword, 'Secret12', 'Mine1234');
  // Names guide by e-mail address and with a capital, and the account is still recognised as the
  // demo login.
  server.settings.public.magicLogin = { games: { username: 'Guide@x.example', password: 'Secret12' } };
  await expect(change()).rejects.toMatchObject({ code: 403 });
  await expect(callAs(server, _id, verifyUserEmail, 'visitor@x.example')).rejects.toMatchObject({ code: 403 });
  // Guide's address was never proved, yet nothing is reported: nobody owns a demo login who could
  // see to it.
  expect(await callAs(server, _id, checkAccountStatus)).toEqual({ isEmailUnverified: false, isPasswordExpired: false });
  delete server.settings.public.magicLogin;
  // With the setting gone the same change succeeds, so the refusal above came from the demo button
  // and not from the passwords.
  await change();
});

test('who registers gets an address that a new customer has merely named for an account', async () => {
  const register = (email: string, username: string) =>
    callAs(server, null, registerUser, { ...ada, email, username, companyName: username });
  await register('trial@tours.example', 'beginner');
  const beginner = (await accountOf('beginner'))?._id ?? '';
  const name = (who: string, username: string) =>
    callAs(server, who, createUserAccount, { username, email: `${username}@victim.example`, password: ada.password });
  // Pathfinder's address is merely named: made by somebody else, never proved, and its customer is
  // a stranger. These together let the next registration take it, while pathfinder keeps its user
  // name.
  await name(beginner, 'pathfinder');
  await register('pathfinder@victim.example', 'victim');
  expect([(await accountOf('pathfinder'))?.emails, (await accountOf('victim'))?.emails]).toEqual([
    [],
    [{ address: 'pathfinder@victim.example', verified: false }],
  ]);
  // Customers whom the operator knows keep the addresses of their people.
  await name('adminB', 'warden');
  await expect(register('warden@victim.example', 'other')).rejects.toMatchObject({ reason: 'Email already exists' });
});

test('what a customer has waits while nobody there is admin, and goes to whoever becomes it next', async () => {
  await server.transaction(() => makeCustomer('C', 'cask'));
  await callAs(server, 'root', toggleUserCredits, 'adminC');
  await callAs(server, 'root', addRootCredits, 8, 'adminC');
  const connection = { userId: 'adminC', code: 'code', supplier: 'BOKUN', isPending: false } as const;
  await server.run(() => Integrations.insert({ ...connection, bokun: { domain: 'cask' } }));
  const plan = (groupName: string) => {
    const game = { gameId: 'locationC', groupTeamCount: 2, groupLanguages: ['en'] };
    return callAs(server, 'apiC', addGroup, { ...game, groupName, groupGameDate: writeGameDay(today()) });
  };
  // An earlier version left the game type of a removed account without an owner.
  await server.run(() => GameTypes.update('typeC', gameType => void Object.assign(gameType, { user: 'left earlier' })));
  await server.run(() =>
    inPartition('cask', async () => {
      // Counts as 5 - 3 = 2 credits, for the cancelled 50 adds nothing. With the 8 of adminC the
      // next admin has 10.
      const own = { userId: 'left earlier', created: 1 };
      await Transactions.insert({ ...own, transactionType: 'deposit', status: 'COMPLETE', amount: 5 });
      await Transactions.insert({ ...own, transactionType: 'deposit', status: 'CANCELED', amount: 50 });
      await Transactions.insert({ ...own, transactionType: 'usage', groupId: 'once', amount: 3 });
    }),
  );
  for (const account of ['colleagueC', 'adminC']) await callAs(server, 'root', removeUserAccount, account);
  // With both admins gone nobody can pay for a group, so planning one is refused until there is an
  // admin again.
  await expect(plan('Winter')).rejects.toMatchObject({ code: 422 });
  const people = async () =>
    (((await readAs(server, 'root', 'Users')).users ?? []) as User[]).filter(({ group }) => group === 'cask');
  expect(await people()).toHaveLength(2);

  const has = () =>
    server.run(async () => ({
      account: await Users.findOne('leaderC'),
      owners: [await GameTypes.findOne('typeC'), await Games.findOne('locationC'), await Groups.findOne('groupC')].map(
        owned => owned?.user,
      ),
      payers: [...(await Transactions.find({ userId: 'leaderC' })), ...(await Integrations.find({ userId: 'leaderC' }))]
        .length,
    }));
  // The first to become admin takes over everything that waits in the data space.
  await callAs(server, 'root', toggleUserRole, 'leaderC', 'admin');
  // The five payers are the deposit of 8, the three transactions inserted above and the one
  // integration.
  const all = { account: { credits: 10, useCredits: true }, owners: ['leaderC', 'leaderC', 'leaderC'], payers: 5 };
  expect(await has()).toMatchObject(all);
  await plan('Spring');

  // As the leader of another customer's games an admin leaves them all behind.
  await callAs(server, 'root', setHostCreatedBy, 'leaderC', 'adminB');
  // Naming another admin moves nothing yet while leaderC is still admin of cask: possessions and
  // data space stay.
  expect(await has()).toMatchObject({ ...all, account: { group: 'cask' } });
  await callAs(server, 'root', toggleUserRole, 'leaderC', 'admin');
  // Losing the admin role completes the move to bolt. Credits, transactions and integration stay
  // behind with cask, which is again without an admin, so the plan below fails.
  expect(await has()).toMatchObject({ account: { group: 'bolt', credits: 0, useCredits: false }, payers: 0 });
  expect((await readAs(server, 'leaderC', 'Groups', null, 'groupB')).Groups).toHaveLength(1);
  await expect(plan('Autumn')).rejects.toMatchObject({ code: 422 });
});
