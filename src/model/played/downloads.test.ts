import { strFromU8, unzipSync } from 'fflate';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startLogin } from '#platform/server/accounts/logins.ts';
import type { Server } from '#platform/server/server.ts';
import { storage } from '#platform/server/storage/storage.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import '../all.server.ts';
import { Answers, LiveLogItems, Teams, Uploads } from '../registry.ts';
import { people, type Who } from '../testing/people.ts';
import { makeWorld } from '../testing/world.server.ts';
import { archiveGroup } from './archiving.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  await server.run(async () => {
    const photo = (path: string, teamId = 'teamA', byLeader = false) =>
      Uploads.insert({
        ...(byLeader ? { byLeader } : { _id: path.replace(/\W/g, '') }),
        fileInfo: { path, url: `/files/${path}` },
        ...{ groupId: 'groupA', teamId, created: Date.UTC(2097, 4, 1), lastUpdated: 1, _groupId: ['acme'] },
      });
    await Teams.update('teamA', team => void Object.assign(team, { teamName: '../Ça va?' }));
    await photo('user-generated/photos/fox.jpg');
    await photo('user-generated/videos/film.mp4', 'teamA2');
    await photo('user-generated/photos/never-arrived.jpg');
    for (const team of ['teamA', 'teamA2']) await photo('user-generated/photos/map.jpg', team, true);
    // Players say where their files lie.
    await photo('user-generated/logs/otherA/log-otherA');
    await photo('../../secret');
    await storage().put('user-generated/photos/fox.jpg', 'a fox');
    await storage().put('user-generated/photos/map.jpg', 'a map');
    await storage().put('user-generated/videos/film.mp4', new Uint8Array(300_000).fill(7));
    await storage().put('user-generated/logs/otherA/log-otherA', 'secret');

    const common = { groupId: 'groupA', teamId: 'teamA2', _groupId: ['acme'] };
    await Answers.insert({ ...common, actionId: 'questionA', answer: '=1+1 \u0007<water>', correct: true });
    const message = "Flag: <i class='fi-check icon-green icon-font-16'> <br>\n  2&#42;3";
    const createdAt = new Date('2097-05-01T12:00:00Z');
    const step = { ...common, eventId: 'triggerA_1', createdAt };
    await LiveLogItems.insert({ ...step, validateStepResult: { message: 'Step 1' }, chainIndex: 1 });
    await LiveLogItems.insert({ ...step, validateStepResult: { message }, chainIndex: 0 });
    await LiveLogItems.insert({ ...step, validateStepResult: { message: 'Step 2' }, chainIndex: 2 });
    await Answers.insert({ ...common, actionId: 'photoA', answer: 'usergeneratedphotosfoxjpg', correct: true });
  });
});
afterAll(() => server.close());

/** Follows a link as the browser of somebody who is signed in. */
async function download(path: string, who: Who) {
  const userId = people[who];
  const cookie = userId ? `login=${(await server.run(() => startLogin(userId))).token}` : '';
  const answer = await fetch(server.url + path, { headers: { cookie } });
  const body = new Uint8Array(await answer.arrayBuffer());
  return { status: answer.status, body, name: answer.headers.get('content-disposition') };
}

test('photos and videos come as one archive, by team, with nothing else that lies in the storage', async () => {
  const { status, body, name } = await download('/admin/zip/groupA', 'host');
  expect([status, name]).toEqual([200, expect.stringContaining('groupA.zip')]);
  const files = unzipSync(body);
  expect(Object.keys(files).sort()).toEqual(['Game leader/map.jpg', '_Ça va_/fox.jpg', 'teamA2/film.mp4']);
  expect(strFromU8(files['_Ça va_/fox.jpg'] ?? new Uint8Array())).toBe('a fox');
  expect(files['teamA2/film.mp4']).toHaveLength(300_000);
  expect((await download('/admin/zip/otherA', 'leader')).status).toBe(404);
});

test.each<[string, Who]>([
  ['while it is played', 'leader'],
  ['after it was archived', 'admin'],
])('answers and live log of a group come as a workbook %s', async (_when, who) => {
  if (who === 'admin') expect(await callAs(server, 'adminA', archiveGroup, 'groupA')).toMatchObject({ status: 200 });
  const { status, body } = await download('/admin/logs/groupA', who);
  expect(status).toBe(200);
  const text = Object.values(unzipSync(body))
    .map(file => strFromU8(file))
    .join();
  for (const part of [
    `${server.url}/files/user-generated/photos/fox.jpg`,
    'What flows here?',
    '=1+1 &lt;water&gt;',
    'Bridge',
    'Flag: ✓\n2*3',
    'teamA2',
  ]) {
    expect(text).toContain(part);
  }
  expect(text).toMatch(/Step 2.*Step 1.*Flag: ✓/s);
  expect(text).not.toContain('<f>');
});

const wrong: Who[] = ['nobody', 'player', 'neighbour', 'api', 'strangeAdmin', 'strangeLeader', 'strangePlayer'];
test.each(wrong.flatMap(who => [`/admin/zip/groupA`, `/admin/logs/groupA`].map(path => [path, who] as const)))(
  '%s is not for %s, unless the link holds the group’s token',
  async (path, who) => {
    for (const token of ['', '?token=', '?token=publicgroupA', '?token=loggroupB']) {
      const { status, body } = await download(path + token, who);
      expect([status, strFromU8(body)]).toEqual([403, expect.stringContaining('Please sign in')]);
    }
    expect((await download(`${path}?token=loggroupA`, who)).status).toBe(200);
  },
);

test('the host of one group gets nothing of another', async () => {
  expect((await download('/admin/logs/otherA', 'host')).status).toBe(403);
  expect((await download('/admin/logs/none', 'root')).status).toBe(403);
});
