import { expect, test } from 'vitest';
import '#model/all.server.ts';
import { placeOf } from '#model/example/example-game.ts';
import { Answers, Groups, Teams, Uploads } from '#model/registry.ts';
import '#platform/server/client-files.ts';
import { testServer } from '#platform/server/testing.ts';
import { exampleTeams } from './support/example-teams.ts';
import { openWebKit, type WebKitPage, webKitProgram } from './support/webkit.ts';

/** The phone tells its place again and again, as iPhones do. */
const standAt = (page: WebKitPage, { lat = 0, lng = 0 } = {}) =>
  page.evaluate(`(window.place = { latitude: ${lat}, longitude: ${lng}, accuracy: 10 },
    navigator.geolocation.watchPosition = found => setInterval(() => found({ coords: window.place }), 200), null)`);

test.skipIf(!webKitProgram)(
  'the example game is played from its code to its end in the engine of iPhones',
  async () => {
    const server = await testServer();
    const { groupId } = await exampleTeams(server);
    const { groupAccessCode = '', groupHostCode = '' } = (await server.run(() => Groups.findOne(groupId))) ?? {};
    const tree = placeOf('exampleTree');
    const signIn = async (page: WebKitPage, code: string) => {
      await page.open(`${server.url}/login`);
      // A browser that has to ask for the position moves the page under the fingers.
      await standAt(page, { ...tree, lat: (tree?.lat ?? 0) + 0.01 });
      await page.press('Sign in with a code');
      await page.find('input', 'Enter your 6-character code 1');
      await page.type(code);
    };
    const page = await openWebKit();
    await signIn(page, groupAccessCode);
    await page.press('Continue');
    await page.press('New team');
    await page.find('input');
    await page.type('Alpha\uE007');
    await page.find('input[inputmode=numeric]');
    await page.type('4\uE007');
    await page.find('input', 'PIN 1');
    const rows = "new Set([...document.querySelectorAll('fieldset input')].map(box => box.offsetTop)).size";
    expect(await page.evaluate(rows)).toBe(1);
    await page.type('0042');
    await page.press('', 'input[type=checkbox]');
    await page.press('Continue');

    await page.find('h1, h2', 'Welcome to the park');
    await page.press('Continue');
    await page.find('[role=button]', 'The old tree');
    await standAt(page, tree);
    await page.press('A robin');
    // A very quick answer has to be confirmed.
    if (await page.evaluate('!!document.querySelector("dialog[open]")')) await page.press('Yes, send it');
    await page.press('The pond');
    await page.press('Start');
    await page.press('', '.answerField');
    await page.type('a river');
    await page.press('Send');
    await page.press('The bridge');
    await page.press('Start');
    await page.press('Continue');
    await page.press('Triggers');
    await page.press('Knock on the door');
    await page.press('Yes, start');
    await page.press('Continue');

    await expect.poll(() => page.evaluate('location.pathname')).toBe(`/play/${groupId}`);
    await page.press('Assignments');
    await page.press('Chat', 'nav button');
    await page.press('Write a message', 'textarea');
    const fieldHeight = () => page.evaluate<number>('document.querySelector("textarea").offsetHeight');
    const height = await fieldHeight();
    await page.type('one\uE007two\uE007three\uE007four');
    await expect.poll(fieldHeight).toBeGreaterThan(height * 1.5);
    await page.press('Send');

    const leaderPage = await openWebKit();
    await signIn(leaderPage, groupHostCode);
    await leaderPage.press('', 'nav a[href$=messages]');
    await leaderPage.press('Chat', 'li a');
    await leaderPage.find('li', 'Alpha:');
    await leaderPage.press('Message for Alpha', 'textarea');
    await leaderPage.type('Well done');
    await leaderPage.press('Send');
    await page.find('li', 'Well done');
    await page.press('Back');

    // A photo on its way outlives its page, though a private window keeps no files.
    await page.evaluate('void (XMLHttpRequest.prototype.send = () => {})');
    await page.press('Camera');
    await page.choose('Choose a photo', 'public/images/position.png');
    const countKept = `new Promise(done => {
      const opening = indexedDB.open('sendings');
      opening.onsuccess = () => {
        const counting = opening.result.transaction('sendings').objectStore('sendings').count();
        counting.onsuccess = () => done(counting.result);
        opening.result.close();
      };
    })`;
    await expect.poll(() => page.evaluate(countKept)).toBe(1);
    await page.open(`${server.url}/play/${groupId}`);
    await expect.poll(() => server.run(() => Uploads.count({}))).toBe(1);

    await page.press('Triggers');
    await page.press('End the game');
    await page.press('Yes, start');
    await page.find('h1, h2', 'Thank you for playing!');

    const team = await server.run(() => Teams.findOne({ teamName: 'Alpha' }));
    expect(team?.properties[0]?.value).toBe(45);
    expect(await server.run(() => Answers.count({}))).toBe(2);
    await server.close();
  },
);
