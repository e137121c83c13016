import { afterAll, beforeAll, expect, test } from 'vitest';
import { job } from '#platform/server/jobs.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import type { ActionSettings } from '../content/actions.ts';
import { nextDay } from '../office/daily-use.server.ts';
import { countForAuthors } from '../office/daily-use.ts';
import { noteStranger } from '../office/strangers.server.ts';
import { Games } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { getAvailableVoices, getTTSUpdatesAll, initiatePushTTS, setTTSVoices } from './speech-operations.ts';
import { spokenTexts } from './spoken-texts.ts';

const hello = { tts: 'Hello', lang: 'en', url: 'hello.mp3' };
const hallo = { tts: 'Hallo', url: 'hallo.mp3' };
const asked = (tts: string, lang?: string) => ({ tts, lang });

test.each<[sounds: string, settings: ActionSettings, spoken: unknown[]]>([
  ['an uploaded one', { sound: { url: 'a.mp3' } }, []],
  ['one for all languages', { sound: hello }, [[asked('Hello', 'en'), null, null]]],
  [
    'one in each language, of which one is uploaded',
    { sound: { en: hello, nl: { url: 'a.mp3' } } },
    [[asked('Hello', 'en'), 'en', null]],
  ],
  ['those of pages', { pages: [{}, { sound: { nl: hallo } }] }, [[asked('Hallo'), 'nl', 1]]],
])('texts that are spoken are found among sounds: %s', (_, genericProperties, spoken) => {
  const found = spokenTexts({ genericProperties });
  expect(found.map(({ asked, place }) => [asked, place.forLang, place.page])).toEqual(spoken);
});

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

const wake = job('test wake for speech', () => {}, { outside: 'speech service' });

test('a Location’s texts are spoken anew in the chosen languages; the old sound plays until then', async () => {
  expect(await callAs(server, 'adminA', getTTSUpdatesAll, 'typeA')).toEqual([]);
  await server.run(() =>
    Games.update('locationA', ({ actions }) => {
      if (actions[0]) actions[0].genericProperties.sound = { en: hello, nl: hallo };
    }),
  );
  expect(await callAs(server, 'adminA', getTTSUpdatesAll, 'typeA')).toMatchObject([{ _id: 'locationA' }]);

  const sound = async () => {
    const location = await server.run(() => Games.findOne('locationA'));
    return location?.actions[0]?.genericProperties.sound;
  };
  const polls = () => server.driver.query(`SELECT name FROM jobs WHERE kind = 'pollTTSGeneration'`);
  await callAs(server, 'adminA', initiatePushTTS, ['locationB', 'locationA'], ['en']);
  await eventually(async () => expect(await polls()).toHaveLength(1));
  expect(await sound()).toEqual({ en: hello, nl: hallo });
  await server.driver.query(`UPDATE jobs SET due = 0 WHERE kind = 'pollTTSGeneration'`);
  await server.run(() => wake.soon(undefined));
  await eventually(async () =>
    expect(await sound()).toEqual({ en: { ...hello, url: expect.stringMatching(/_en\.mp3$/) }, nl: hallo }),
  );
  expect(await polls()).toEqual([]);
});

test('the voices of both kinds are offered by language, and an account keeps those that it chose', async () => {
  const { cn } = await callAs(server, 'adminA', getAvailableVoices);
  expect(cn?.voices.map(({ ultra }) => ultra)).toEqual([false, true]);
  const voice = cn?.voices[1] ?? '';
  expect(await callAs(server, 'adminA', setTTSVoices, { cn: voice, nl: 'Daan' }, { cn: 'calm', nl: null })).toBe(true);
  expect((await server.run(() => Users.findOne('adminA')))?.profile).toEqual({
    ttsVoices: { cn: voice, nl: 'Daan' },
    ttsVoiceStyles: { cn: 'calm', nl: null },
  });
});

test('a customer whom the operator doesn’t know leaves others as many spoken letters as it has used', async () => {
  await server.transaction(async () => {
    await noteStranger('bolt', '1.1.1.1');
    await noteStranger('course', '2.2.2.2');
    await Users.insert({ _id: 'course', username: 'course', group: 'course' });
  });
  const speak = (userId: string, letters: number) =>
    server
      .transaction(async () => countForAuthors('letters', (await Users.findOne(userId)) as User, letters))
      .then(
        () => 'spoken',
        ({ code }) => code as number,
      );
  expect([await speak('adminB', 200_000), await speak('adminB', 1)]).toEqual(['spoken', 413]);
  expect([await speak('course', 100_000), await speak('course', 1)]).toEqual(['spoken', 413]);
});

test('texts beyond what a customer may have spoken in a day are spoken on the next', async () => {
  const author = (await server.run(() => Users.findOne('colleagueA'))) as User;
  await server.transaction(() => countForAuthors('letters', author, 1_999_992));
  await callAs(server, 'colleagueA', initiatePushTTS, ['locationA'], ['en']);
  const tomorrow = async () =>
    server.driver.query(`SELECT name FROM jobs WHERE kind = 'speak anew' AND due = $1`, [nextDay().getTime()]);
  await eventually(async () => expect(await tomorrow()).toHaveLength(1));
});
