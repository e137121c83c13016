import { expect, test, vi } from 'vitest';
import { silenceLog } from '#platform/server/log.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import { requestPasswordReset } from '#platform/shared/accounts.ts';
import { Users } from '#platform/shared/users.ts';
import './all.server.ts';
import { prepareEmptyDatabase } from './first-start.server.ts';

test('an empty database gets a fallback theme for everyone, and an account that stands only once its password was told', async () => {
  const server = await testServer();
  await server.run(() => Users.remove({}));
  silenceLog(false);
  const told = vi.spyOn(console, 'log').mockImplementation(() => {});
  told.mockImplementationOnce(() => {
    throw new Error('Killed');
  });
  await expect(server.run(prepareEmptyDatabase)).rejects.toThrow('Killed');
  expect(await server.run(() => Users.count())).toBe(0);
  for (const _start of ['second', 'third']) await server.run(prepareEmptyDatabase);
  expect(told).toHaveBeenCalledTimes(2);
  const [, user, password] = /user name (\S+), password (\S+)$/.exec(told.mock.lastCall?.[0]) ?? [];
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
  await expect(withPassword('boss')).rejects.toThrow('FIRST_ACCOUNT');
  const server = await withPassword('Sunny day 5');
  await server.accounts.login('password', { user: 'boss', password: 'Sunny day 5' }, 'here');
  await callAs(server, null, requestPasswordReset, 'boss@games.example');
  await server.close();
});
