import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import { findAction } from '../content/action-home.ts';
import type { Sound } from '../content/media.ts';
import { makeWorld } from '../testing/world.server.ts';
import { updateGameActionSound, updateGameTypeEventActionSound, updateGroupGameActionSound } from './action-speech.ts';
import { getAvailableVoices } from './speech-operations.ts';

const colette = { ShortName: 'nl-NL-ColetteNeural', DisplayName: 'Colette', Locale: 'nl-NL', VoiceType: 'Neural' };
const spoken: string[] = [];
let isAway = false;
/** Refuses other keys, and voices that it doesn't have. */
const service = createServer(async (request, response) => {
  const { url, headers } = request;
  if (headers['ocp-apim-subscription-key'] !== 'key') return response.writeHead(401).end();
  if (url === '/cognitiveservices/voices/list') return response.end(JSON.stringify([colette]));
  if (url !== '/cognitiveservices/v1' || headers['content-type'] !== 'application/ssml+xml')
    return response.writeHead(404).end();
  const asked = await text(request);
  if (!asked.includes(`<voice name="${colette.ShortName}">`)) return response.writeHead(400).end('Unsupported voice');
  if (isAway) return response.writeHead(503).end();
  spoken.push(asked);
  response.end(headers['x-microsoft-outputformat']);
});

let server: Server;
beforeAll(async () => {
  await once(service.listen(0, '127.0.0.1'), 'listening');
  server = await testServer({
    settings: {
      private: {
        AZURE_SPEECH_KEY: 'key',
        AZURE_SPEECH_REGION: 'westeurope',
        AZURE_SPEECH_URL: `http://127.0.0.1:${(service.address() as AddressInfo).port}`,
        PLAYHT_SECRET: 'of the service that closed',
        PLAYHT_SPEED: 1.1,
        PLAY_HT_VOICES: { nl: { value: colette.ShortName, ultra: true }, en: 'Daan' },
        ALLOW_PRIVATE_ADDRESSES: true,
      },
    },
  });
  await makeWorld(server);
});
afterAll(async () => {
  await server.close();
  service.closeAllConnections();
  service.close();
});

test('a text is spoken at once, with whatever signs it has, and kept as MP3', async () => {
  expect(server.settings.public.speaks).toBe(true);
  await server.run(() =>
    Users.update('colleagueA', user => {
      user.profile = { ttsVoices: { nl: colette.ShortName }, ttsVoiceStyles: { nl: 'cheerful' } };
    }),
  );
  const address = await callAs(server, 'colleagueA', updateGameActionSound, 'locationA', 'questionA', {
    tts: 'Jan & <Piet>\n\nzoeken\v"goud"\n',
    lang: 'nl',
  });
  expect(address).toMatch(/\/questionA_\w+_nl\.mp3$/);
  expect(await (await fetch(new URL(String(address), server.url))).text()).toMatch(/mp3$/);
  const told = (line: string) =>
    `<p><mstts:express-as style="cheerful"><prosody rate="1.1">${line}</prosody></mstts:express-as></p>`;
  expect(spoken.at(-1)).toContain(`${told('Jan &#38; &#60;Piet&#62;')}${told('zoeken &#34;goud&#34;')}</voice>`);
});

const sound = async () => {
  const action = await server.run(() => findAction({ level: 'gameType' }, 'questionA'));
  return action?.genericProperties.sound as Sound;
};

test.each([
  ['a voice that the service lacks', 'en', 'The speech service has no voice "Daan"'],
  ['no voice for the language', 'fr', 'No voice is chosen for the language "fr"'],
])('the author reads why a text stays silent: %s', async (_, lang, failed) => {
  await callAs(server, 'adminA', updateGameTypeEventActionSound, 'questionA', { tts: 'Hi', lang });
  await eventually(async () => expect(await sound()).toEqual({ tts: 'Hi', lang, failed }));
});

test('a text that finds the service away stays with its author, who reads so, and has its sound later', async () => {
  isAway = true;
  const asked = { tts: 'Hoi', lang: 'nl' };
  expect(await callAs(server, 'adminA', updateGameTypeEventActionSound, 'questionA', asked)).toBe(1);
  const failed = 'The speech service does not answer. Please try again later.';
  await eventually(async () => expect(await sound()).toEqual({ ...asked, failed }));
  isAway = false;
  await eventually(async () => expect(await sound()).toEqual({ ...asked, url: expect.any(String) }));
});

test('the players of a group keep its sound while the service is away', async () => {
  const set = (asked: Sound) => callAs(server, 'adminA', updateGroupGameActionSound, 'groupA', 'questionA', asked);
  await set({ url: 'old.mp3' });
  isAway = true;
  await expect(set({ tts: 'Hoi', lang: 'nl' })).rejects.toMatchObject({ code: 502 });
  isAway = false;
  const action = await server.run(() => findAction({ level: 'group', _id: 'groupA' }, 'questionA'));
  expect(action?.genericProperties.sound).toEqual({ url: 'old.mp3' });
});

test('its voices are offered by language', async () => {
  expect(await callAs(server, 'adminA', getAvailableVoices)).toEqual({
    nl: {
      label: 'nl',
      voices: [{ value: colette.ShortName, label: 'Colette (nl-NL)', lang: 'nl', ultra: false }],
    },
  });
});
