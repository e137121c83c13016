import { expect, test } from 'vitest';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import { requestPasswordReset } from '#platform/shared/accounts.ts';
import { Users } from '#platform/shared/users.ts';
import './all.server.ts';
import { prepareEmptyDatabase, takeFirstAccount } from './first-start.server.ts';

test('an empty database gets a fallback theme for everyone, and an account whose password shows once', async () => {
  const server = await testServer();
  const line = takeFirstAccount() ?? '';
  expect(takeFirstAccount()).toBeUndefined();

  const [, user, password] = /user name (\S+), password (\S+)$/.exec(line) ?? [];
  const { userId } = await server.accounts.login('password', { user, password }, 'here');
  expect(await server.run(() => Users.findOne(userId))).toMatchObject({
    group: 'TrovelRoot',
    roles: [{ role: 'root' }],
  });
  const { Themes } = await readAs(server, null, 'Themes', null, null);
  expect(Themes).toMatchObject([{ name: 'Default', uiVersion: 'new' }]);

  expect(await server.run(prepareEmptyDatabase)).toBeUndefined();
  expect(await server.run(() => Users.count())).toBe(1);
  await server.close();
});

test('the first account is as the settings wish', async () => {
  const server = await testServer({
    settings: {
      private: { FIRST_ACCOUNT: { username: 'boss', password: 'Sunny day 5', email: 'boss@games.example' } },
    },
  });
  await server.accounts.login('password', { user: 'boss', password: 'Sunny day 5' }, 'here');
  await callAs(server, null, requestPasswordReset, 'boss@games.example');
  await server.close();
});
