import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { storage } from '#platform/server/storage/storage.ts';
import { testServer } from '#platform/server/testing.ts';
import { eventually } from '#tests/support/eventually.ts';
import { objectStorage } from '#tests/support/object-storage.ts';
import '../all.server.ts';
import { snapshotOf } from '../office/snapshots.ts';
import { daySeconds, monthsBefore, today } from '../places/game-day.ts';
import { newMessage } from '../play/message-operations.ts';
import { Devices, GroupStats, Groups, Messages, Teams, Tracks, Uploads } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { DeleteFunctions } from './delete-functions.server.ts';
import { removeLeftFiles } from './group-files.server.ts';

let objects: Awaited<ReturnType<typeof objectStorage>>;
beforeAll(async () => {
  objects = await objectStorage();
});
afterAll(() => void objects.server.close());

describe.each(['folder', 'S3'])('files in %s', where => {
  let server: Server;
  beforeAll(async () => {
    server = await testServer(where === 'S3' ? { settings: { private: objects.settings } } : {});
    await makeWorld(server);
  });
  afterAll(() => server.close());

  const store = (...keys: string[]) =>
    server.run(async () => {
      for (const key of keys) await storage().put(`user-generated/${key}`, 'content');
    });
  /** The files of groups, without those with which the server tries its bucket. */
  const left = async (): Promise<string[]> => {
    const files = await server.run(() => storage().list('user-generated/'));
    return files.flatMap(({ key }) => (key.includes('/trial-') ? [] : key.replace('user-generated/', '')));
  };

  test('go with their group, after a fault at the next try, and those of no other one', async () => {
    const ofGroup = ['photos/otherA/a.jpg', 'videos/otherA/a.mp4', 'logs/otherA/log-otherA', 'answers/otherA/answers'];
    const others = ['photos/otherAB/a.jpg', 'photos/otherB/a.jpg'];
    await store(...ofGroup, ...others);
    const files = await server.run(() => storage());
    const remove = files.remove.bind(files);
    let faults = 0;
    const faulty = vi.spyOn(files, 'remove').mockImplementation(async key => {
      if (key.includes('/otherA/') && !faults++) throw new Error('The storage is silent');
      await remove(key);
    });
    await server.run(() => Groups.remove('otherA'));
    await eventually(async () => expect(await left()).toEqual(others));
    expect(faults).toBeGreaterThan(ofGroup.length);
    faulty.mockRestore();
  });

  test('of groups that went earlier are found by statistics: what this database has never seen stays', async () => {
    const kept = ['photos/groupB/a.jpg', 'photos/unknown/a.jpg'];
    await store('photos/gone/a.jpg', 'logs/gone/log-gone', ...kept);
    await server.run(async () => {
      const group = await Groups.findOne('groupB');
      for (const _id of group ? ['gone', 'gone', 'groupB'] : []) {
        await GroupStats.insert(snapshotOf({ ...group, _id } as never, [], []));
      }
      await removeLeftFiles();
    });
    await eventually(async () => expect(await left()).not.toContainEqual(expect.stringContaining('gone')));
    expect(await left()).toEqual(expect.arrayContaining(kept));
  });

  const limit = (monthsBefore(today(), 6) + daySeconds) * 1000;
  const play = (teamId: string, lastUpdated: number) =>
    server.run(() => Teams.update(teamId, team => void Object.assign(team, { lastUpdated })));

  test('of players who are forgotten go, but for what another team still sees; of a game that is over all stay', async () => {
    const [own, shared, other] = ['photos/groupA/own.jpg', 'photos/groupA/map.jpg', 'photos/groupA/other.jpg'];
    await store(own, shared, other);
    const groupId = 'groupA';
    const phone = { deviceId: 'x', deviceName: 'Model', playerName: 'Ada' };
    await server.run(async () => {
      await Groups.update(groupId, group => void Object.assign(group, { groupGameDate: monthsBefore(today(), 8) }));
      for (const [teamId, ...files] of [
        ['teamA', own, shared],
        ['teamA2', other],
      ] as const) {
        await Teams.update(teamId, team => void Object.assign(team, { currentMain: phone }));
        await Devices.insert({ ...phone, teamId, groupId, created: 1 });
        const coords = { latitude: 52, longitude: 5 };
        await Tracks.insert({ team: teamId, groupId, userId: 'playerA', coords, createdAt: new Date(1) });
        for (const file of files) {
          const fileInfo = { path: `user-generated/${file}`, url: `/files/user-generated/${file}` };
          await Uploads.insert({ fileInfo, groupId, teamId, created: 1, lastUpdated: 1 });
        }
        // The address from before the files moved.
        const image = { url: `https://old.example/files/user-generated/${shared}` };
        await Messages.insert(newMessage({}, { message: teamId, image }, 'host', { teamId, groupId }));
      }
    });
    const known = () =>
      server.run(async () => ({
        phones: (await Devices.find({ groupId })).map(({ teamId, playerName }) => [teamId, playerName]).sort(),
        mains: (await Teams.find({ groupId })).map(({ _id, currentMain }) => [_id, currentMain?.playerName]).sort(),
        tracks: (await Tracks.find({ groupId })).map(({ team }) => team).sort(),
        chats: (await Messages.find({ 'to.groupId': groupId })).map(({ message }) => message).sort(),
      }));
    const ofGroup = async () => (await left()).filter(key => key.includes(`/${groupId}/`));
    const archive = (archived: boolean) =>
      server.run(() => Groups.update(groupId, group => void Object.assign(group, { archived })));

    await play('teamA', limit - 1);
    await play('teamA2', limit);
    await archive(true);
    await server.run(DeleteFunctions.cleanupGroups);
    const names = [
      ['teamA', undefined],
      ['teamA2', 'Ada'],
    ];
    const people = { phones: names, mains: names, tracks: ['teamA2'] };
    expect(await known()).toEqual({ ...people, chats: ['teamA', 'teamA2'] });

    await archive(false);
    await server.run(async () => {
      await Groups.update(groupId, group => void Object.assign(group, { forgottenUntil: 0 }));
      await DeleteFunctions.cleanupGroups();
    });
    expect(await known()).toEqual({ ...people, chats: ['teamA2'] });
    await eventually(async () => expect(await ofGroup()).toEqual([shared, other]));
  });
});
