/*
 * Checks what a server does for its operator at the start: the first account in an empty database,
 * the settings for it, and the way back in after a lost password. The log is part of what is
 * tested, as it is where a random password is told. Those tests therefore switch the log on and
 * catch console.log, and put both back at the end. The start functions are called again on a
 * running server whose accounts were replaced, which stands for a new start.
 */
import { expect, test, vi } from 'vitest';
import { silenceLog } from '#platform/server/log.ts';
import { Server } from '#platform/server/server.ts';
import { callAs, memoryDatabase, readAs, testServer } from '#platform/server/testing.ts';
import { requestPasswordReset } from '#platform/shared/accounts.ts';
import { Users } from '#platform/shared/users.ts';
import './all.server.ts';
import { letOperatorIn, prepareEmptyDatabase } from './first-start.server.ts';

test('an empty database gets a fallback theme for everyone, and an account that stands only once its password was told', async () => {
  const server = await testServer();
  // The test server has had its own start already, so the accounts go in order to make the
  // database look new.
  await server.run(() => Users.remove({}));
  silenceLog(false);
  const told = vi.spyOn(console, 'log').mockImplementation(() => {});
  // The first line logged is the one with the password, written inside the transaction after the
  // account was made. An error there has to undo the account.
  told.mockImplementationOnce(() => {
    throw new Error('Killed');
  });
  await expect(server.run(prepareEmptyDatabase)).rejects.toThrow('Killed');
  expect(await server.run(() => Users.count())).toBe(0);
  // The second start makes the account; the third finds it and logs nothing, hence one match
  // below.
  for (const _start of ['second', 'third']) await server.run(prepareEmptyDatabase);
  const lines = told.mock.calls.join('\n');
  expect(lines.match(/The database was empty/g)).toHaveLength(1);
  // The broken start's line was recorded too, with another random name and password. Only the last
  // match belongs to the account that exists.
  const [, user, password] = [...lines.matchAll(/user name (\S+), password (\S+)$/gm)].at(-1) ?? [];
  told.mockRestore();
  silenceLog();

  const { userId } = await server.accounts.login('password', { user, password }, 'here');
  expect(await server.run(() => Users.find({}))).toMatchObject([
    { _id: userId, group: 'TrovelRoot', roles: [{ role: 'root' }] },
  ]);
  const { Themes } = await readAs(server, null, 'Themes', null, null);
  expect(Themes).toMatchObject([{ name: 'Default', uiVersion: 'new' }]);
  await server.close();
});

test('the first account is as the settings wish, with a password as all have it', async () => {
  const withPassword = (password: string) =>
    testServer({
      settings: { private: { FIRST_ACCOUNT: { username: 'boss', password, email: 'boss@games.example' } } },
    });
  // Four small letters break the rule for passwords, and the start fails before anything is hashed
  // or stored.
  await expect(withPassword('boss')).rejects.toThrow('FIRST_ACCOUNT');
  const server = await withPassword('Sunny day 5');
  await server.accounts.login('password', { user: 'boss', password: 'Sunny day 5' }, 'here');
  await callAs(server, null, requestPasswordReset, 'boss@games.example');
  await server.close();
});

test('a start that finds its port in use makes no account whose password nobody would read again', async () => {
  const other = await testServer();
  const driver = await memoryDatabase();
  const port = Number(new URL(other.url).port);
  await expect(new Server({ driver }).start({ port })).rejects.toThrow(`Port ${port} is in use`);
  // Not even a table exists, so the port was claimed before the database was touched.
  expect(await driver.query(`SELECT tablename FROM pg_tables WHERE schemaname = 'public'`)).toEqual([]);
  await Promise.all([other.close(), driver.close()]);
});

test('who lost the first password gets in by an address that the settings name later, and nobody else does', async () => {
  const email = 'me@firm.example';
  // The server's settings hold this very object, so changing it later works like editing the
  // settings between two starts.
  const wished: { username?: string; email?: string } = { email };
  const server = await testServer({ settings: { private: { FIRST_ACCOUNT: wished } } });
  await server.run(() => Users.remove({}));
  // The id equals the user name, so that a case can name the expected holder directly. Without
  // addresses the list is empty, which counts as having none.
  const account = (username: string, role: string, group: string, ...addresses: string[]) => ({
    _id: username,
    username,
    group,
    roles: [{ role }],
    emails: addresses.map(address => ({ address, verified: true })),
  });
  const own = account('root-bGWix', 'root', 'TrovelRoot');
  const colleague = account('ann', 'root', 'TrovelRoot', 'ann@firm.example');
  const customer = account('boss', 'admin', 'firm');
  silenceLog(false);
  const told = vi.spyOn(console, 'log').mockImplementation(() => {});
  /** Who has the address after a start with these accounts, and what the log says. */
  const start = async (accounts: (typeof own)[], username?: string, address = email) => {
    // An omitted user name is written as undefined, which clears the one from the case before.
    Object.assign(wished, { username, email: address });
    await server.run(async () => {
      await Users.remove({});
      for (const each of accounts) await Users.insert(each);
      await letOperatorIn();
    });
    const users = await server.run(() => Users.find({}));
    const holder = users.find(user => user.emails?.some(each => each.address === address));
    // Taking the calls out leaves an empty list for the next case. The first word of the line is
    // cut off, so that a pattern can begin with the message itself.
    return [holder?._id, told.mock.calls.splice(0).join().replace(/^\S+ /, '')];
  };
  const gets = /^The account "root-bGWix" has the address/;
  // Undefined means that nobody holds the address afterwards. "Root-bgwix " still finds its
  // account, as names are compared in their plain form. With two operators and no name the choice
  // is refused, even though only one of them lacks an address. Where an operator has the address
  // already, nothing is logged, whatever name the settings give.
  const cases: [who: string | undefined, says: RegExp, ...Parameters<typeof start>][] = [
    ['root-bGWix', gets, [own, customer]],
    ['root-bGWix', gets, [own, colleague], 'Root-bgwix '],
    [undefined, /"username" has to say whose it is: .*root-bGWix/, [own, colleague]],
    [undefined, /no account of yours is called "boss"/, [own, customer], 'boss'],
    [undefined, /"ann" has another one/, [own, colleague], 'ann'],
    ['boss', /belongs to another account/, [own, account('boss', 'admin', 'firm', email)]],
    ['ann', /^$/, [own, account('ann', 'root', 'TrovelRoot', email)], 'root-bGWix'],
    // Its user name may be the address.
    [email, /has the address/, [account(email, 'root', 'TrovelRoot'), own]],
    [undefined, /belongs to another account/, [account(email, 'root', 'TrovelRoot'), own], 'root-bGWix'],
    [undefined, /isn’t written like one/, [own], undefined, 'me at home'],
  ];
  for (const [who, says, ...started] of cases) {
    expect(await start(...started)).toEqual([who, expect.stringMatching(says)]);
  }
  told.mockRestore();
  silenceLog();
  await server.close();
});
