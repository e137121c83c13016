import { afterAll, beforeAll, expect, test } from 'vitest';
import { startLogin } from '#platform/server/accounts/logins.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import '../all.server.ts';
import { TrovelRoot } from '../partitions.ts';
import { Groups } from '../registry.ts';
import { people, type Who } from '../testing/people.ts';
import { makeWorld } from '../testing/world.server.ts';
import { today, writeGameDay } from './game-day.ts';
import { addGroup } from './group-operations.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

/** Follows a link as the browser of somebody who is signed in. */
async function download(path: string, who: Who): Promise<{ status: number; body: string }> {
  const userId = people[who];
  const cookie = userId ? `login=${(await server.run(() => startLogin(userId))).token}` : '';
  const answer = await fetch(server.url + path, { headers: { cookie } });
  return { status: answer.status, body: Buffer.from(await answer.arrayBuffer()).toString() };
}

test('the logins of new groups come as a sheet in their order, with nothing that a spreadsheet would carry out', async () => {
  await server.run(async () => {
    await Groups.update('groupA', group => {
      group.groupName = '=1+"1"';
    });
    await Users.update('colleagueA', user => {
      user.adminLanguage = 'nl';
    });
  });
  const row = (name: string, groupId: string) =>
    `"${name}","CODE${groupId}","HOST${groupId}","${server.url}/login?qac=CODE${groupId}"`;
  const rows = [row('otherA', 'otherA'), row(`'=1+""1""`, 'groupA'), ''];
  expect(await download('/admin/csv/otherA,groupA', 'admin')).toEqual({
    status: 200,
    body: ['\uFEFF"User name","Access code","Game leader’s code","Address for browsers"', ...rows].join('\r\n'),
  });
  const many = Array(100).fill('otherA').join(',');
  const { body } = await download(`/admin/csv/${many}`, 'colleague');
  expect(body).toContain(
    '"Gebruikersnaam";"Toegangscode";"Code voor de spelleider";"Adres voor browsers"\r\n"otherA";',
  );
});

test.each(['acme', TrovelRoot])('a program of %s learns the codes of the groups that it made', async partition => {
  await server.run(() =>
    Users.update('apiA', user => {
      user.group = partition;
    }),
  );
  const made = await callAs(server, 'apiA', addGroup, {
    gameId: 'locationA',
    groupName: `Sold ${partition}`,
    groupGameDate: writeGameDay(today()),
    groupTeamCount: 2,
    groupLanguages: ['en'],
  });
  const group = await server.run(() => Groups.findOne(made));
  const { body } = await download(`/admin/csv/${made}`, 'api');
  expect(body).toContain(`"Sold ${partition}","${group?.groupAccessCode}","${group?.groupHostCode}"`);
  expect((await download(`/admin/csv/${made},groupA`, 'api')).status).toBe(403);
});

test.each<Who>(['nobody', 'player', 'host', 'api', 'strangeAdmin', 'strangeLeader'])(
  'they are not for %s, nor is any of them when one is not',
  async who => {
    const { status, body } = await download('/admin/csv/groupA,otherA', who);
    expect(status).toBe(403);
    expect(body).not.toContain('CODE');
  },
);
