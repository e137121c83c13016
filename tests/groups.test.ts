/*
 * Drives two office tasks through a real browser page against one test server, and checks the
 * outcome in the server's own data as well as on screen. The first test takes a group from
 * creation to archive; the second passes a renamed trigger on to chosen Locations. Both start from
 * the example game made once before them and read it through the same lookup. The second test
 * copies that game, changes the shared trigger and later turns the server into a worker, so a test
 * added after it meets those changes.
 */
import { readFile } from 'node:fs/promises';
import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import { makeExample } from '#model/example/example-customer.server.ts';
import { Games, GameTypeEvents, Groups } from '#model/registry.ts';
import { job } from '#platform/server/jobs.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { openOfficeDesk } from './support/office-desk.ts';

/** Lets the server look for jobs at once. */
const wake = job('test wake for pushes', () => {});

let server: Server;
const gameId = 'exampleLocation';
/**
 * Throws when nothing is found, so callers can take fields straight from the result.
 */
const location = async (id = gameId) => {
  const found = await server.run(() => Games.findOne(id));
  if (!found) throw new Error(`There is no Location ${id}.`);
  return found;
};
// Vitest runs the returned function after the last test, which closes the server without a
// separate hook.
beforeAll(async () => {
  server = await testServer();
  await server.run(async () => makeExample());
  return () => server.close();
});

test('a group is made for today, its logins come as a file, its day can’t be in the past, and then it is archived', async () => {
  const { user } = await location();
  const page = await openOfficeDesk(server, user, `/admin/game/rollout/${gameId}/edit`);
  await page.getByRole('button', { name: 'New group' }).click();
  const form = page.getByRole('dialog', { name: 'New group' });
  // Cuts the ISO time to its first ten characters, the form of 2020-02-01 that the day field
  // takes. The day is the one in UTC, and it is worked out anew at each use.
  const today = () => new Date().toISOString().slice(0, 10);
  // The @ is typed on purpose: the stored group is later looked up as Foxes, so the sign has to be
  // dropped on the way.
  await form.getByLabel('Name of the group').fill('Fox@es');
  // This first attempt has no day and must be refused. The dialog keeps the name, which isn't
  // typed again below.
  await form.getByRole('button', { name: 'Create group' }).click();
  await form.getByText('Choose a day.').waitFor();
  await form.getByLabel('Day of the game').fill(today());
  await form.getByLabel(/^Number of teams/).fill('4');
  // The game has no theme of its own, and plays in the usual one.
  await form.getByLabel('Who plays').selectOption('main');
  await form.getByRole('button', { name: 'Create group' }).click();
  await page.getByText('Group created').waitFor();
  await page.getByText('Groups that exist already keep their places').waitFor();

  const group = await server.run(() => Groups.findOne({ groupName: 'Foxes' }));
  expect(group).toMatchObject({ groupTeamCount: 4, groupLanguages: ['en', 'nl', 'de'], groupMainMode: true });
  const row = page.getByRole('listitem').filter({ hasText: '| Foxes' });
  await row.getByRole('button', { name: '| Foxes' }).click();
  const opened = page.getByRole('dialog', { name: '| Foxes' });
  // The wait for the download begins together with the click; begun after it, it could miss the
  // event.
  const [file] = await Promise.all([
    page.waitForEvent('download'),
    opened.getByRole('link', { name: 'Download the logins' }).click(),
  ]);
  // Skips the first line of the file and compares the second as a whole, so quotes, commas and the
  // order of the columns all count.
  const [, logins] = (await readFile(await file.path(), 'utf8')).split('\r\n');
  const address = `${server.url}/login?qac=${group?.groupAccessCode}`;
  expect(logins).toBe(`"Foxes","${group?.groupAccessCode}","${group?.groupHostCode}","${address}"`);
  expect(await opened.getByLabel('Address for browsers').inputValue()).toBe(address);

  // The past day is sent along with a new number of teams, and the refusal must leave the form
  // filled in. Only the day is corrected afterwards, yet the group ends with 6 teams.
  await opened.getByLabel('Day of the game').fill('2020-02-01');
  await opened.getByLabel(/^Number of teams/).fill('6');
  await opened.getByRole('button', { name: 'Save' }).click();
  await page.getByText('This day is over').waitFor();
  await opened.getByLabel('Day of the game').fill(today());
  await opened.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Saved', { exact: true }).waitFor();

  await row.getByRole('button', { name: 'Download answers and live log: Foxes' }).click();
  const [records] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('dialog').getByRole('button', { name: 'Download' }).click(),
  ]);
  // A single open page shows that the download left no extra tab behind.
  expect([records.suggestedFilename(), page.context().pages().length]).toEqual(['Foxes.xlsx', 1]);

  await row.getByRole('button', { name: 'Delete: Foxes' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await row.getByText('(archived)').waitFor();
  // Deleting keeps the document: it is still found by its name, now marked as archived.
  expect(await server.run(() => Groups.findOne({ groupName: 'Foxes' }))).toMatchObject({
    groupTeamCount: 6,
    archived: true,
    logsArchive: true,
  });
});

test('a trigger’s new name is passed on to two Locations, and one keeps its own', async () => {
  // The _id is split off so that the rest can be spread into copies that get ids of their own.
  const { _id, ...example } = await location();
  await server.run(async () => {
    for (const [id, name] of Object.entries({ docks: 'Docks', quay: 'Quay' })) {
      await Games.insert({ ...example, _id: id, gameName: { en: name } });
    }
    // Changes the trigger at the game type only. The Locations hold their own copies in events,
    // which stay as they were until the push.
    await GameTypeEvents.update('exampleTree', trigger => {
      trigger.eventName = { en: 'The fallen tree' };
      trigger.version += 1;
    });
  });
  const page = await openOfficeDesk(server, example.user, `/admin/gametype/${example.gameTypeId}/push-updates`);
  const part = (name: string) => page.getByRole('region', { name });
  await part('Settings').getByText('Nothing to pass on').waitFor();
  await page.getByRole('button', { name: 'Choose in detail' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Continue' }).click();
  await part('Triggers').getByLabel('What is passed on').press('ArrowDown');
  await page.getByRole('option', { name: 'Name and description' }).click();
  await page.keyboard.press('Escape');

  // The example Location is left out of the choice, so the question must speak of 2 Locations
  // although there are three.
  const locations = part('Locations').getByLabel('Locations to update');
  await locations.press('Backspace');
  for (const name of ['Docks', 'Quay']) {
    await locations.press('ArrowDown');
    await page.getByRole('option', { name }).click();
  }
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Pass changes on' }).click();
  const question = page.getByRole('dialog');
  await question.getByText('Locations that will change: 2.').waitFor();
  // The push waits for a worker, which comes a moment later.
  server.settings.public.WORKER_URL = 'https://worker.example';
  await question.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('status').getByText('PENDING').waitFor();
  // The server becomes a worker only after PENDING was seen. Any earlier, the job could be
  // finished before the page had shown that it waits. The wake job has no work of its own.
  server.settings.private.IS_WORKER = true;
  await server.run(() => wake.soon(undefined));
  await page.getByRole('dialog', { name: 'Done: the chosen locations and groups have the changes.' }).waitFor();
  const treeAt = async (id: string) =>
    (await location(id)).events.find(event => event._id === 'exampleTree')?.eventName;
  // The third entry is the Location that wasn't chosen, and it must still have the old name.
  // Matching loosely allows names in further languages.
  expect([await treeAt('docks'), await treeAt('quay'), await treeAt(gameId)]).toMatchObject([
    { en: 'The fallen tree' },
    { en: 'The fallen tree' },
    { en: 'The old tree' },
  ]);
  await page.getByRole('button', { name: 'Close' }).click();
  await part('Locations').getByText('All locations').waitFor();
});
