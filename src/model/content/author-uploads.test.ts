import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { requestUpload } from '#platform/shared/upload-directives.ts';
import '../all.server.ts';
import { makeWorld } from '../testing/world.server.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

const own = /^[\w-]{17,}\.\w+$/;

test.each<[directive: string, name: string, type: string, meta: unknown, folder: string, stored: string | RegExp]>([
  ['uploadIcon', 'my flag.png', 'image/png', { folder: 'typeA' }, 'icons/typeA', 'myflag.png'],
  ['uploadIcon', 'my flag.png', 'image/png', { folder: 'locationA' }, 'icons/locationA', 'myflag.png'],
  ['uploadIcon', '旗.png', 'image/png', { folder: 'typeA' }, 'icons/typeA', own],
  ['uploadIcon', 'flag.png', 'image/png', { folder: '000_groupIcons' }, 'icons/000_groupIcons', own],
  ['uploadIcon', 'flag.png', 'image/png', {}, 'icons/new', own],
  ['uploadContent', 'a.gif', 'image/gif', { groupId: 'groupA' }, 'content/images/group/groupA', own],
  ['uploadSound', 'a.mp3', 'audio/mpeg', { gameTypeId: 'typeA' }, 'content/sounds/gametypes/typeA', own],
  ['uploadGPX', 'walk.GPX', '', { gameId: 'locationA', group: false }, 'content/routes/games/locationA', own],
  ['uploadARImage', 'tracker.mind', 'text/mind', { type: 'mindFile' }, 'content/ar/targets', own],
  ['uploadVRImage', 'round.jpg', 'image/jpeg', undefined, 'content/vr', own],
])('%s of %s goes where it is looked for', async (directive, name, type, meta, folder, stored) => {
  const file = { id: 'sending', name, type, size: 9 };
  const { address } = await callAs(server, 'adminA', requestUpload, directive, file, meta);
  const [, place, found] = /\/((?:icons|content)\/.*)\/([^/]*)$/.exec(address) ?? [];
  expect([place, found]).toEqual([folder, typeof stored === 'string' ? stored : expect.stringMatching(stored)]);
});
