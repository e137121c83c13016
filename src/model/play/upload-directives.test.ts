import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { runCall } from '#platform/server/calls.ts';
import { nextRun } from '#platform/server/jobs.ts';
import { silenceLog } from '#platform/server/log.ts';
import type { Server } from '#platform/server/server.ts';
import { storage } from '#platform/server/storage/storage.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import type { Operation } from '#platform/shared/operation.ts';
import { requestUpload } from '#platform/shared/upload-directives.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import { Uploads } from '../registry.ts';
import { people } from '../testing/people.ts';
import { makeWorld } from '../testing/world.server.ts';
import { fileInfoAt } from './file-info.ts';
import { removeForgottenFiles } from './granted-files.server.ts';
import { sentUploads } from './sent-uploads.server.ts';
import { insertUpload } from './upload-operations.ts';

const week = 7 * 24 * 60 * 60 * 1000;

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

test('a photo is registered where it lies, whatever address a phone names, and an empty one is noted', async () => {
  const file = { id: 'sending', name: 'fox.jpg', type: 'image/jpeg', size: 9 };
  const { address } = await callAs(server, people.player, requestUpload, 'uploadPhoto', file, { groupId: 'groupA' });
  const sent = fileInfoAt(address, 'user-generated/photos/');
  expect(sent.path).toMatch(/^user-generated\/photos\/groupA\/fox-\w+\.jpg$/);

  const lines = vi.spyOn(console, 'log').mockReturnValue();
  silenceLog(false);
  const forged = { ...sent, url: 'https://elsewhere.example/fox.jpg', baseUrl: 'https://elsewhere.example/' };
  const { _id, image } = await callAs(server, people.leader, insertUpload, forged, 'groupA', 'teamA');
  expect(image).toEqual(sent);
  await expect(
    callAs(server, people.player, requestUpload, 'uploadPhoto', file, { groupId: 'groupA' }),
  ).rejects.toMatchObject({ code: 409 });
  const upload = await server.run(() => Uploads.findOne(_id));
  expect(upload).toMatchObject({ fileInfo: sent, teamId: 'teamA', byLeader: true, _groupId: ['acme', 'TrovelRoot'] });
  const noted = JSON.stringify({ fileInfo: sent, groupId: 'groupA', teamId: 'teamA' });
  const line = `Registered invalid upload for user - 0 bytes result ${noted}`;
  await eventually(() => expect(lines).toHaveBeenCalledWith(expect.stringContaining(line)));
  silenceLog();
  lines.mockRestore();
});

test('galleries leave out what was never sent, show a photo again that a storage had lost for a while, and each once', async () => {
  const path = 'user-generated/photos/groupA/owl.jpg';
  const register = () => callAs(server, people.player, insertUpload, { path }, 'groupA', 'teamA2');
  const first = await register();
  expect(await register()).toEqual(first);
  const shown = () => server.run(async () => (await sentUploads({ groupId: 'groupA', teamId: 'teamA2' })).byTeams);
  // The next look is far away, for a file that has been missing for as long.
  const look = 'missing files of groupA';
  const far = new Date(Date.now() + week);
  await eventually(async () => expect(await server.run(() => nextRun(look))).toBeDefined());
  await server.driver.query('UPDATE jobs SET due = $1 WHERE name = $2', [far.getTime(), look]);
  await callAs(server, people.player, insertUpload, { path: path.replace('owl', 'elf') }, 'groupA', 'teamA2');
  await eventually(async () => expect(await server.run(() => nextRun(look))).not.toEqual(far));
  await eventually(async () => expect(await shown()).toEqual([]));
  await server.run(() => storage().put(path, 'owl'));
  await eventually(async () => {
    await server.driver.query(`UPDATE jobs SET due = 0 WHERE kind = 'look for missing files'`);
    expect(await shown()).toMatchObject([{ _id: first._id }]);
  });
});

test('a file that nobody registers goes after a week, also when another can’t be removed; one that has had a record stays', async () => {
  const send = async (id: string) => {
    const file = { id, name: `${id}.mp4`, type: 'video/mp4', size: 9 };
    const { address } = await callAs(server, people.player, requestUpload, 'uploadVideo', file, { groupId: 'groupA' });
    const { path = '', ...rest } = fileInfoAt(address, 'user-generated/videos/');
    await server.run(() => storage().put(path, 'film'));
    return { path, ...rest };
  };
  const [kept, forgotten, other] = [await send('kept'), await send('forgotten'), await send('other')];
  const { _id } = await callAs(server, people.player, insertUpload, kept, 'groupA', 'teamA');
  await server.run(() => Uploads.remove(_id));
  const lengths = () =>
    server.run(() => Promise.all([kept, forgotten, other].map(({ path }) => storage().length(path))));
  await server.run(() => removeForgottenFiles(Date.now() + week - 60_000));
  expect(await lengths()).toEqual([4, 4, 4]);
  const remove = vi.spyOn(await server.run(storage), 'remove').mockRejectedValueOnce(new Error('This one stays'));
  const late = () => server.run(() => removeForgottenFiles(Date.now() + week + 60_000));
  await expect(late()).rejects.toThrow('This one stays');
  expect((await lengths()).filter(Boolean)).toHaveLength(2);
  remove.mockRestore();
  await late();
  expect(await lengths()).toEqual([4, undefined, undefined]);
});

test('a group sends as much as hundreds of teams film in a day, and no more', async () => {
  const ask = (id: string, size = 650_000_000) => {
    const file = { id, name: 'film.mp4', type: 'video/mp4', size };
    return callAs(server, people.player, requestUpload, 'uploadVideo', file, { groupId: 'groupA' });
  };
  await ask('film0', 1);
  for (let i = 0; i < 76; i++) await ask(`film${i}`);
  await expect(ask('another')).rejects.toMatchObject({ code: 413 });
  await ask('film1');
  // Whoever asks for films that never come keeps nobody elsewhere from sending.
  const photo = { id: 'goat', name: 'goat.jpg', type: 'image/jpeg', size: 300_000 };
  const elsewhere = { userId: people.player, address: '4.4.4.4' };
  await runCall(server, elsewhere, requestUpload as Operation, ['uploadPhoto', photo, { groupId: 'groupA' }], 'photo');
});
