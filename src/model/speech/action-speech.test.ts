import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { job } from '#platform/server/jobs.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import { type ActionHome, changeAction, findAction } from '../content/action-home.ts';
import { duplicateGameType } from '../content/copying-operations.ts';
import type { Sound } from '../content/media.ts';
import { addGame } from '../places/location-operations.ts';
import { Games, GameTypeEventActions, Groups } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { updateGameActionSound, updateGameTypeEventActionSound, updateGroupGameActionSound } from './action-speech.ts';

/** The speech service: it answers as a test says, and remembers what it was asked. */
let status: unknown;
let conversions: Record<string, unknown>[] = [];
const service = createServer(async (request, response) => {
  const path = request.url?.replace('/api/v1/', '');
  if (path !== 'convert') return response.end(path === '/audio' ? 'sound' : JSON.stringify(status));
  conversions.push(JSON.parse(await text(request)));
  const taken = { status: 'CREATED', transcriptionId: `number${conversions.length}` };
  response.end(JSON.stringify(conversions.at(-1)?.voice ? taken : { status: 'NO' }));
});
let audioUrl: string;
let server: Server;
beforeAll(async () => {
  await once(service.listen(0, '127.0.0.1'), 'listening');
  const PLAYHT_URL = `http://127.0.0.1:${(service.address() as AddressInfo).port}`;
  audioUrl = `${PLAYHT_URL}/audio`;
  const PLAY_HT_VOICES = { nl: 'Daan', en: { value: 'Amy', ultra: true } };
  server = await testServer({
    settings: { private: { PLAYHT_URL, PLAYHT_SECRET: 's', PLAY_HT_VOICES, ALLOW_PRIVATE_ADDRESSES: true } },
  });
  await makeWorld(server);
});
afterAll(async () => {
  await server.close();
  service.closeAllConnections();
  service.close();
});
beforeEach(async () => {
  conversions = [];
  status = {};
  for (const home of Object.values(homes)) {
    await server.run(() => changeAction(home, 'questionA', action => void delete action.genericProperties.sound));
  }
});

const homes = {
  gameType: { level: 'gameType' },
  location: { level: 'location', _id: 'locationA' },
  group: { level: 'group', _id: 'groupA' },
} satisfies Record<string, ActionHome>;
const soundOf = async (home: ActionHome) =>
  (await server.run(() => findAction(home, 'questionA')))?.genericProperties.sound as Sound | undefined;

const wake = job('test wake', () => {}, { outside: 'speech service' });
/** Lets the service be asked at once, not in ten seconds. */
async function poll(): Promise<void> {
  await server.driver.query(`UPDATE jobs SET due = 0 WHERE kind IN ('pollTTSGeneration', 'speech for copies')`);
  await server.run(() => wake.soon(undefined));
}

test('a text is spoken in lines by the voice of its language, and the sound gets the address of the audio', async () => {
  const asked = { tts: 'One\n\nTwo\n', lang: 'en' };
  expect(await callAs(server, 'adminA', updateGroupGameActionSound, 'groupA', 'questionA', asked)).toBe(1);
  expect(conversions).toMatchObject([{ content: ['One', 'Two'], voice: 'Amy', narrationStyle: null }]);
  expect(await soundOf(homes.group)).toEqual(asked);
  expect(await callAs(server, 'adminA', updateGroupGameActionSound, 'groupA', 'questionA', asked)).toBeNull();
  status = { transcriped: true, audioUrl: [audioUrl] };
  await poll();
  await eventually(async () => expect((await soundOf(homes.group))?.url).toBeDefined());
  const key = (await soundOf(homes.group))?.url?.split('/files/')[1] ?? '';
  expect(key).toMatch(/^content\/sounds\/group\/groupA\/tts\/questionA_\w+_en\.wav$/);
  expect(await (await fetch(`${server.url}/files/${key}`)).text()).toBe('sound');
  expect(conversions).toHaveLength(1);
});

test('the caller’s own voices take the place of the deployment’s; without one the text is refused and may be asked for again', async () => {
  await server.run(() =>
    Users.update('colleagueA', user => {
      user.profile = { ttsVoices: { de: 'Vicki' } };
    }),
  );
  const ask = () => callAs(server, 'colleagueA', updateGroupGameActionSound, 'groupA', 'questionA', { tts: 'Hoi' });
  expect(await ask()).toBe(1);
  expect(await soundOf(homes.group)).toMatchObject({ tts: 'Hoi', failed: expect.any(String) });
  expect(await ask()).toBe(1);
  expect(conversions).toHaveLength(2);
});

test('speech that comes late leaves the sound alone that took its place', async () => {
  const set = (sound: Sound) => callAs(server, 'adminA', updateGameTypeEventActionSound, 'questionA', sound);
  await set({ tts: 'Hello', lang: 'nl' });
  await set({ url: 'mine.mp3' });
  status = { converted: true, audioUrl };
  await poll();
  await eventually(async () => {
    expect(await server.driver.query(`SELECT name FROM jobs WHERE kind = 'pollTTSGeneration'`)).toEqual([]);
  });
  expect(await soundOf(homes.gameType)).toEqual({ url: 'mine.mp3' });
});

test('speech also reaches a copied game, a Location and a group that were made while it was on its way', async () => {
  const asked = { tts: 'Hello copies', lang: 'nl' };
  await callAs(server, 'adminA', updateGameTypeEventActionSound, 'questionA', asked);
  await callAs(server, 'adminA', duplicateGameType, 'typeA', 'en');
  const place = { gameTypeId: 'typeA', gameName: { en: 'Quay' }, gameLanguages: ['en'] };
  const location = await callAs(server, 'adminA', addGame, place);
  await server.run(async () => {
    const [group, game] = [await Groups.findOne('groupA'), await Games.findOne(location)];
    if (group && game) await Groups.insert({ ...group, _id: 'early', game, lastUpdated: Date.now() });
  });
  const silent = async () =>
    server.run(async () => {
      const types = await GameTypeEventActions.find({ gameTypeId: { not: 'typeB' } });
      const copies = [(await Games.findOne(location))?.actions, (await Groups.findOne('early'))?.game.actions];
      const sounds = [...types, ...copies.flatMap(actions => actions ?? [])].map(
        action => action.genericProperties.sound,
      );
      expect(sounds).toHaveLength(4);
      expect(sounds).toMatchObject(sounds.map(() => asked));
      return sounds.filter(sound => !(sound as Sound).url).length;
    });
  expect(await silent()).toBe(4);
  status = { converted: true, audioUrl };
  await eventually(async () => {
    await poll();
    expect(await silent()).toBe(0);
  });
});

test('a Location’s author is answered when the speech is there or has failed', async () => {
  const ask = () =>
    callAs(server, 'adminA', updateGameActionSound, 'locationA', 'questionA', { tts: 'Hi', lang: 'nl' });
  const refused = expect(ask()).rejects.toMatchObject({ reason: 'The speech service reported an error' });
  await eventually(() => expect(conversions).toHaveLength(1));
  status = { error: true };
  await eventually(poll);
  await refused;

  status = { converted: true, audioUrl };
  const made = ask();
  await eventually(async () => {
    expect(conversions).toHaveLength(2);
    await poll();
    expect((await soundOf(homes.location))?.url).toMatch(/_nl\.mp3$/);
  });
  expect(await made).toBe((await soundOf(homes.location))?.url);
  expect(await ask()).toBeNull();
});

test('without an account at the service a tone takes the place of speech', async () => {
  server.settings.private.PLAYHT_SECRET = undefined;
  await callAs(server, 'adminA', updateGroupGameActionSound, 'groupA', 'questionA', { tts: 'Hi', lang: 'fr' }, 'fr');
  const sound = async () => ((await soundOf(homes.group)) as Record<string, Sound> | undefined)?.fr;
  await poll();
  await eventually(async () => expect((await sound())?.url).toMatch(/_fr\.mp3$/));
  expect(conversions).toEqual([]);
});
