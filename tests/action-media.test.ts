/*
 * Works on the media of actions in a browser: pictures, sounds, spoken text and videos, by
 * language and by page, also with two authors at once. Files go through the form's own inputs, and
 * the results are read from the store, often by polling, because an upload is stored some time
 * after it was chosen. The first and the last test share a server and the action `questionA`,
 * which the last one gives a new kind and new settings before it starts. The test at a Location
 * runs a server of its own, as it needs a feature switched on.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright-core';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import { Games, GameTypeEventActions, GameTypes } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { openOfficeDesk } from './support/office-desk.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  await server.run(() =>
    GameTypes.update('typeA', gameType => {
      // The first test stores different media for each of these two languages.
      gameType.genericProperties.gameTypeLanguages = ['en', 'nl'];
    }),
  );
  return () => server.close();
});

/**
 * Reads a picture from the `public` folder. The path is relative, so the tests have to run from
 * the project's root.
 */
const picture = async (name: string) => ({
  name: `${name}.png`,
  mimeType: 'image/png',
  buffer: await readFile(`public/images/${name}.png`),
});
/**
 * Not a sound that could be played: `ID3` is how the tag at the head of many MP3 files begins, and
 * the name behind it makes the contents differ.
 */
const sound = (name: string) => ({ name: `${name}.mp3`, mimeType: 'audio/mpeg', buffer: Buffer.from(`ID3 ${name}`) });
/** An animation of one dot on a ground of this width. */
function animation(width: number) {
  const buffer = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64');
  // A GIF keeps the width of its canvas in bytes 6 and 7, low byte first. For 1281, which is
  // 0x0501, they become 01 and 05. Nothing else changes, so a tiny file can claim any width up to
  // 65535; beyond that the write throws.
  buffer.writeUInt16LE(width, 6);
  return { name: 'dot.gif', mimeType: 'image/gif', buffer };
}
/**
 * Reads the action anew at each call, which is what makes it fit for `expect.poll`.
 */
const stored = async () => (await server.run(() => GameTypeEventActions.findOne('questionA')))?.genericProperties;

/** The part of an action's form that is about its media. */
function mediaOf(page: Page) {
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  return {
    button,
    // Returns when the files are chosen, not when they have been uploaded. Callers wait for a
    // button or poll the store.
    add: (kind: 'image' | 'sound', ...files: ReturnType<typeof animation>[]) =>
      page.locator(`input[name=${kind}]`).setInputFiles(files),
    async remove(what: string) {
      await button(`Delete: ${what}`).click();
      const question = page.getByRole('dialog', { name: 'Are you sure?' });
      await question.getByRole('button', { name: 'Delete' }).click();
      // Waits until the question is gone, so that a following `remove` doesn't find the old one.
      await question.waitFor({ state: 'detached' });
    },
  };
}

test('an author gives a question pictures and a sound in two languages, and a video in their place', async () => {
  // The players of the video hosts stand outside, and can't load here.
  const page = await openOfficeDesk(server, 'adminA', '/admin/gametype/typeA/edit', {
    expectedErrors: /youtube|localStorage/,
  });
  const { button, add, remove } = mediaOf(page);
  await page.getByRole('tab', { name: 'Triggers' }).click();
  await page.getByRole('button', { name: 'Bridge' }).last().click();
  await page.getByText('What flows here?').click();

  await page.getByRole('combobox', { name: 'Pictures, sound and video' }).click();
  // A click by mouse would scroll to the list's first place, before it finds its own.
  await page.getByRole('option', { name: 'Different in each language' }).dispatchEvent('click');
  // One pixel wider than allowed, with the height left as it was: the width alone must lead to the
  // refusal.
  await add('image', animation(1281));
  const refusal = page.getByRole('dialog', { name: 'This picture could not be added' });
  await refusal.getByText('at most 1280 × 1280 pixels').waitFor();
  await refusal.getByRole('button', { name: 'Close' }).click();
  await add('image', await picture('money-128'));
  await add('sound', sound('water'));
  // This button shows that the English sound has arrived, before the language is changed.
  await button('Delete: the sound').waitFor();
  await button('Nederlands').last().click();
  // The first of two pictures that are chosen together arrives last.
  await page.route(/\/files\/.*target.*signature/, async route => {
    // Only requests for `target` are held back for a second, so `scan` overtakes it.
    await page.waitForTimeout(1000);
    await route.continue();
  });
  await add('image', await picture('target'), await picture('scan'));
  await add('sound', sound('river'));
  // In Dutch `target` still stands before `scan`: the order in which the files were chosen counts,
  // not the order in which they arrived.
  await expect.poll(stored).toMatchObject({
    images: {
      en: [{ url: expect.stringContaining('money-128') }],
      nl: [{ url: expect.stringContaining('target') }, { url: expect.stringContaining('scan') }],
    },
    sound: { en: { url: expect.stringContaining('water') }, nl: { url: expect.stringContaining('river') } },
  });

  await button('Show the picture').click();
  const gallery = page.getByRole('dialog', { name: 'Pictures' });
  // Picture 1 is `target`, so `scan` is the only Dutch picture left.
  await remove('Picture 1');
  await gallery.getByRole('button', { name: 'Close' }).click();
  await expect
    .poll(async () => (await stored())?.images)
    .toMatchObject({ nl: [{ url: expect.stringContaining('scan') }] });

  // A video takes the place of all pictures and sounds, in whatever language they are.
  for (const language of ['Nederlands', 'English']) {
    // Each language has one picture and one sound left by now. English comes last and so is still
    // chosen when the video is added, which is why the video is stored under `en`.
    await button(language).last().click();
    await remove('the sound');
    await button('Show the picture').click();
    // With the last picture of a language gone, the gallery needs no click on Close, unlike above,
    // where one picture was left.
    await remove('Picture 1');
  }
  await button('Add video').click();
  const dialog = page.getByRole('dialog', { name: 'Add video' });
  // The id has to be read out of a short link that also carries a start time.
  await dialog.getByRole('textbox', { name: 'Link of the video' }).fill('https://youtu.be/dQw4w9WgXcQ?t=3');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect.poll(stored).toMatchObject({
    video: { en: { videoType: 'embed', videoProvider: 'youtube', videoId: 'dQw4w9WgXcQ' } },
  });

  // Earlier versions left media for all languages there: a new one in English is no loss for the Dutch.
  const forAll = { videoType: 'embed', videoProvider: 'youtube', videoId: 'aqz-KE-bpKQ' } as const;
  await server.run(() =>
    GameTypeEventActions.update('questionA', action => {
      // This value has no language keys, unlike the one that the form has just stored.
      action.genericProperties.video = forAll;
    }),
  );
  const change = page.getByRole('dialog', { name: 'Change video' });
  // Nothing is clicked or reloaded here: the open page has to follow the change in the store by
  // itself.
  await expect.poll(() => change.getByRole('textbox').inputValue()).toBe(forAll.videoId);
  await change.getByRole('textbox').fill('https://youtu.be/dQw4w9WgXcQ');
  await change.getByRole('button', { name: 'Save' }).click();
  // The one value for all languages is split up: English gets the new id, and Dutch keeps the one
  // that it shared until now.
  await expect
    .poll(async () => (await stored())?.video)
    .toMatchObject({ en: { videoId: 'dQw4w9WgXcQ' }, nl: { videoId: forAll.videoId } });

  const old = { url: '/images/money-128.png' };
  await server.run(() =>
    GameTypeEventActions.update('questionA', action => {
      // Replaces all settings at once, so the video goes too. What is left is a single picture
      // under `image`, not a list by language under `images`.
      action.genericProperties = { image: old };
    }),
  );
  // The button disappears when the page has taken up the new settings. Adding pictures earlier
  // would build on the old ones.
  await button('Delete: the video').waitFor({ state: 'detached' });
  await add('image', await picture('target'), await picture('scan'));
  // The single picture is carried over to the front of both lists, and the two new ones join it
  // only in English, the language that is open.
  await expect
    .poll(async () => (await stored())?.images)
    .toMatchObject({
      en: [old, { url: expect.stringContaining('target') }, { url: expect.stringContaining('scan') }],
      nl: [old],
    });
});

test('a page of a message has its own media at one Location, with a text that is spoken; Escape leaves one dialog', async () => {
  const speaking = await testServer({ settings: { public: { features: ['tts'] } } });
  // Registered before anything else can fail, so the server is closed however the test ends.
  onTestFinished(() => speaking.close());
  await makeWorld(speaking);
  await speaking.run(() =>
    Games.update('locationA', ({ actions: [message] }) => {
      // The index serves as the page number, so the stored numbers start at 0 while the buttons
      // count from 1: `Page 2` is the page with `page: 1`.
      const pages = ['Follow the water.', 'Cross the bridge.'].map((text, page) => ({ page, message: { en: text } }));
      Object.assign(message ?? {}, { actionType: 'sendassignmentmessage', genericProperties: { pages } });
    }),
  );
  const pages = async () => (await speaking.run(() => Games.findOne('locationA')))?.actions[0]?.genericProperties.pages;

  const page = await openOfficeDesk(speaking, 'adminA', '/admin/game/rollout/locationA/edit', {
    reducedMotion: 'reduce',
  });
  const { button, add, remove } = mediaOf(page);
  await button('Edit actions: Bridge').click();
  await page.getByText('Follow the water.').click();
  await button('Page 2').click();
  // Another page comes before this one while its picture is on its way.
  let arrive = () => {};
  // Takes the promise's `resolve` out, so that the test decides when the upload goes on. Once
  // `arrive` has been called, later requests pass without waiting.
  const arrived = new Promise<void>(resolve => {
    arrive = resolve;
  });
  await page.route(/\/files\/.*signature/, async route => {
    await arrived;
    await route.continue();
  });
  await add('image', await picture('target'));
  await button('Page 1').click();
  await button('Add a page').click();
  await button('After this page').click();
  // The page for which the picture was chosen is now third, as a new one was put in after the
  // first.
  await button('Page 3').click();
  // Only now does the upload go through. The picture must reach the page it was chosen for, not
  // the one that has become second.
  arrive();
  await button('Show the picture').waitFor();
  await button('Add sound').click();
  const dialog = page.getByRole('dialog', { name: 'sound' });
  await dialog.getByText('No speech service is set up').waitFor();
  await dialog.getByLabel('Text to speak').fill('Mind the steps.');
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'hidden' });
  // The text isn't typed again before Save, so it must have outlived the Escape that closed the
  // dialog.
  await button('Add sound').click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.getByText('Your text is being spoken.').waitFor();
  await dialog.locator('audio').waitFor();
  // The empty object matches any page: it stands for the one that was added, whose contents don't
  // matter here.
  expect(await pages()).toMatchObject([
    { message: { en: 'Follow the water.' } },
    {},
    {
      images: [{ url: expect.stringContaining('target') }],
      sound: { tts: 'Mind the steps.', lang: 'en', url: expect.stringContaining('.mp3') },
    },
  ]);

  await page.keyboard.press('Escape');
  await remove('the sound');
  await button('Show the picture').click();
  await remove('Picture 1');
  await button('Add video').waitFor();
  // `soundConfig` may stay behind when the sound is removed, so it is set aside and the rest can
  // be compared in full.
  const { soundConfig: _, ...left } = (await pages())?.[2] ?? {};
  // The page still has `page: 1` although it stands third, so its place comes from its position in
  // the array. Removing the last picture leaves an empty list.
  expect(left).toEqual({ page: 1, message: { en: 'Cross the bridge.' }, images: [] });
});

test('two authors write a message of three pages, and each stays on the page and with the picture that they mean', async () => {
  const pages = ['One', 'Two', 'Three'].map((title, i) => ({ page: i + 1, title: { en: title } }));
  await server.run(() =>
    GameTypeEventActions.update('questionA', action => {
      // Only the second page gets pictures, in this order. The last part of the test depends on
      // it.
      const images = ['money-128', 'target', 'scan'].map(name => ({ url: `/images/${name}.png` }));
      const [first, second, third] = pages;
      Object.assign(action, {
        actionType: 'sendassignmentmessage',
        genericProperties: { pages: [first, { ...second, images }, third] },
      });
    }),
  );
  // Both authors sign in as the same user, but each has a page of their own, with drafts that the
  // other one doesn't see.
  const open = async () => {
    const page = await openOfficeDesk(server, 'adminA', '/admin/gametype/typeA/edit');
    await page.getByRole('tab', { name: 'Triggers' }).click();
    await page.getByRole('button', { name: 'Bridge' }).last().click();
    await page.getByText('One', { exact: true }).click();
    return { page, title: page.getByRole('textbox', { name: 'Title' }), ...mediaOf(page) };
  };
  const titles = async () => (await stored())?.pages?.map(({ title }) => title?.en);
  const [anna, ben] = [await open(), await open()];
  const confirm = { name: 'Delete', exact: true } as const;

  await anna.button('Page 2').click();
  await anna.title.fill('Two by Anna');
  await ben.button('Delete: Page 1').click();
  await ben.page.getByRole('dialog').getByRole('button', confirm).click();
  await expect.poll(titles).toEqual(['Two', 'Three']);
  // The third button goes when the first author's form has taken in the deletion made by the
  // other.
  await anna.button('Page 3').waitFor({ state: 'detached' });
  // Her page was second and is first now. The unsaved title has to move along with it and not stay
  // at the second place.
  expect(await anna.title.inputValue()).toBe('Two by Anna');
  await anna.button('Save').last().click();
  await expect.poll(titles).toEqual(['Two by Anna', 'Three']);

  // A page that comes in place of the one on which somebody writes is another one.
  await anna.button('Page 2').click();
  await anna.title.fill('Three by Anna');
  await ben.button('Page 2').click();
  await ben.button('Delete: Page 2').click();
  await ben.page.getByRole('dialog').getByRole('button', confirm).click();
  await expect.poll(titles).toEqual(['Two by Anna']);
  await ben.button('Add a page').click();
  await expect.poll(titles).toHaveLength(2);
  await ben.title.fill('Four');
  await ben.button('Save').last().click();
  await expect.poll(titles).toEqual(['Two by Anna', 'Four']);
  // Her page is gone from the store, but her form keeps it for the sake of the unsaved title and
  // shows it third, behind the two stored ones.
  await anna.button('Delete: Page 3').waitFor();
  expect(await anna.title.inputValue()).toBe('Three by Anna');
  await anna.button('Save').last().click();
  // Saving puts her page back at the end. If pages were matched by their place, `Four` would have
  // been overwritten.
  await expect.poll(titles).toEqual(['Two by Anna', 'Four', 'Three by Anna']);
  await anna.button('Page 1').click();
  await ben.button('Page 1').click();

  await anna.button('Show the picture').click();
  // Picture 2 is `target`. This doesn't use `remove`, because the question has to stay open while
  // the other author deletes a picture.
  await anna.button('Delete: Picture 2').click();
  await ben.button('Show the picture').click();
  await ben.remove('Picture 1');
  // With `money-128` gone, `target` is first and `scan` second. The answer must still concern
  // `target`, so that `scan` is the one that remains.
  await anna.page.getByRole('dialog', { name: 'Are you sure?' }).getByRole('button', confirm).click();
  await expect.poll(async () => (await stored())?.pages?.[0]?.images).toEqual([{ url: '/images/scan.png' }]);
});
