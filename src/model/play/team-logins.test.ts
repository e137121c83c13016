import { beforeAll, expect, onTestFinished, test } from 'vitest';
import type { Client } from '#platform/client/client.ts';
import { createNodeClient } from '#platform/client/client-node.ts';
import { memoryStorage } from '#platform/client/storage.ts';
import { createLoginToken } from '#platform/server/accounts/records.ts';
import type { Server } from '#platform/server/server.ts';
import { setRight } from '#platform/server/store/upkeep.ts';
import { testServer } from '#platform/server/testing.ts';
import '../all.server.ts';
import { Teams } from '../registry.ts';
import { people } from '../testing/people.ts';
import { makeWorld } from '../testing/world.server.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  return () => server.close();
});

/** A browser on which players scan the group's code: a tab and a login of its own each time. */
function browser(storage = memoryStorage()) {
  return async (): Promise<Client> => {
    const tab = createNodeClient({ url: server.url, storage });
    onTestFinished(() => tab.close());
    await tab.loginWithToken(await server.transaction(() => createLoginToken(people.player)));
    return tab;
  };
}

test('a player acts for the own team alone, also after another scan, and for no rival’s', async () => {
  const storage = memoryStorage();
  const [scan, scanOfSecond, scanOfRival] = [browser(storage), browser(), browser()];
  const first = await scan();
  // A tab that opened in the same moment has put its own secret in the place of this one's.
  storage.setItem('browser', '["of another tab"]');
  const team = await first.callByName('createTeam', 'groupA', { teamName: 'Foxes', teamPIN: '4711' }, null, 'en');
  await (await scanOfRival()).callByName('createTeam', 'groupA', { teamName: 'Hounds' }, null, 'en');

  const speak = (phone: Client) => phone.callByName('setTeamLanguage', team, 'nl');
  const answer = (phone: Client) => phone.callByName('handleEventTriggered', 'groupA', team, 'triggerA');
  const write = (phone: Client) =>
    phone.callByName('createMessage', { message: 'Hi' }, { groupId: 'groupA', teamId: team }, 'host', 'TeamToHost');
  const walk = (phone: Client) => phone.callByName('trackUser', { coords: { latitude: 52, longitude: 5 } }, team);
  const rival = await scanOfRival();
  const returns = (phone: Client) => phone.callByName('validateActiveTeam', team, 'groupA');
  for (const act of [speak, answer, write, walk]) {
    await act(first);
    await act(await scan());
    await expect(act(rival)).rejects.toMatchObject({ code: 403 });
  }
  expect([await returns(rival), await returns(await scan())]).toEqual([false, true]);

  await expect(speak(await scanOfSecond())).rejects.toMatchObject({ code: 403 });
  const second = await scanOfSecond();
  expect(await second.callByName('validateTeamCode', 'groupA', team, '4711', null, true)).toBe(true);
  await speak(await scanOfSecond());

  // The browser has lost its secret, but not the login.
  storage.removeItem('browser');
  const reloaded = createNodeClient({ url: server.url, storage });
  onTestFinished(() => reloaded.close());
  expect(await returns(reloaded)).toBe(true);
  await speak(await scan());

  // A page of the release before tells no browser: after the next scan its phone can't be told from others.
  await expect(speak(await browser()())).rejects.toMatchObject({ code: 403 });
  const older = createNodeClient({ url: server.url });
  onTestFinished(() => older.close());
  await older.loginWithToken(await server.transaction(() => createLoginToken(people.player)));
  expect(await older.callByName('validateTeamCode', 'groupA', team, '4711', null, true)).toBe(true);
  await speak(await browser()());

  // Players of a team from before that knew no phones go on, wherever they have scanned its code since.
  await server.run(() =>
    Teams.update(String(team), known => {
      delete known.knowsPhones;
    }),
  );
  await speak(rival);
});

test('a phone goes on that has scanned its group’s code again while an older release ran', async () => {
  const first = await browser()();
  const team = await first.callByName('createTeam', 'groupA', { teamName: 'Badgers' }, null, 'en');
  const openPage = await browser()();
  const speak = () => openPage.callByName('setTeamLanguage', team, 'nl');
  await expect(speak()).rejects.toMatchObject({ code: 403 });
  await server.run(() => setRight('browsers of phones'));
  await speak();
});
