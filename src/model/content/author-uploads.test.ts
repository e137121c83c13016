import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { requestUpload } from '#platform/shared/upload-directives.ts';
import { type User, Users } from '#platform/shared/users.ts';
import '../all.server.ts';
import { countForAuthors } from '../office/daily-use.ts';
import { Strangers } from '../office/strangers.server.ts';
import { addGame } from '../places/location-operations.ts';
import { makeWorld } from '../testing/world.server.ts';
import { addGameTypeEventAction, updateGameTypeEventAction } from './action-operations.ts';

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

test('a customer’s authors send as much in a day as nobody needs, in their language of more; the staff go on', async () => {
  const file = { id: 'large', name: 'a.png', type: 'image/png', size: 20_000_000 };
  const send = (who: string) => callAs(server, who, requestUpload, 'uploadContent', file, {});
  const author = await server.run(async () => {
    await Users.update('colleagueA', user => void Object.assign(user, { adminLanguage: 'nl' }));
    return (await Users.findOne('adminA')) as User;
  });
  await server.transaction(() => countForAuthors('bytes', author, 19_970_000_000));
  await send('adminA');
  await expect(send('colleagueA')).rejects.toMatchObject({ code: 413, reason: expect.stringContaining('morgen') });
  await send('adminB');
  await send('root');

  // People who register again and again from one network take no more by that.
  await server.transaction(async () => {
    const other = (await Users.findOne('adminB')) as User;
    for (const { group = '' } of [author, other]) await Strangers.insert({ customer: group, network: 'hotel' });
    await countForAuthors('bytes', author, 19_990_000_000);
  });
  await expect(send('adminB')).rejects.toMatchObject({ code: 413 });
  await server.run(() => Strangers.remove({}));
  await send('adminB');
});

test('what a customer’s authors store has an end each day, which saving the same again doesn’t reach', async () => {
  const author = (await server.run(() => Users.findOne('adminA'))) as User;
  await server.transaction(() => countForAuthors('records', author, 4_998_000_000));
  const languages = Array.from({ length: 60 }, (_, i) => `l${i}`);
  const says = (letter: string) => ({
    actionType: 'askopenquestion' as const,
    genericProperties: { question: Object.fromEntries(languages.map(code => [code, letter.repeat(20_000)])) },
  });
  const place = { gameTypeId: 'typeA', gameTypeEventId: 'triggerA' };
  const add = () => callAs(server, 'adminA', addGameTypeEventAction, { ...place, ...says('x') });
  const save = (letter: string) =>
    callAs(server, 'adminA', updateGameTypeEventAction, 'questionA', says(letter), 'askopenquestion');
  await save('a');
  for (const letter of 'bcdef') await save(letter);
  await expect(add()).rejects.toMatchObject({ code: 413, reason: expect.stringContaining('tomorrow') });
  await save('g');

  // The next morning begins with a long Location: both are counted for the first time.
  await server.driver.query('DELETE FROM "DailyUse"');
  const location = { gameTypeId: 'typeA', gameName: { en: 'Early' }, gameIconId: null, gameBillingTag: null };
  expect(await callAs(server, 'adminA', addGame, location)).toBeTruthy();
});
