/*
 * Drives a real browser through logins, mail links, lost connections and page changes, against one
 * server that all tests share. `beforeAll` gives theme, group and users distinct colours and
 * languages, so that a colour or a word on the page tells whose setting was applied. Each test
 * opens a browser context of its own, so no login carries over, but changes to accounts stay in
 * the server's store for later tests. Pages settle at their own pace, which is why states are
 * mostly polled or waited for.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import { Groups, Themes } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import { hashPassword, setPassword } from '#platform/server/accounts/passwords.ts';
import { issueTicket } from '#platform/server/accounts/tickets.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { accountLink } from '#platform/shared/accounts.ts';
import { Users } from '#platform/shared/users.ts';
import { desk, openBrowser } from './support/browser.ts';

const password = 'Sunny day 5';
/**
 * The background of `themeA`, `#4a148c`, as computed styles report it: 4a is 74, 14 is 20 and 8c
 * is 140.
 */
const plum = 'rgb(74, 20, 140)';

let server: Server;
beforeAll(async () => {
  // This build is too old for a phone app; browsers are never asked.
  server = await testServer({ settings: { public: { build: 5 }, private: { OLDEST_BUILD: 9 } } });
  await makeWorld(server);
  // Hashed once and stored for three accounts, so `signIn` can use the same password for each of
  // them.
  const hashed = await hashPassword(password, 'drawn');
  await server.transaction(async () => {
    await Themes.insert({ name: 'Default', topBar: 'teal darken-4', createdAt: 0, lastUpdated: 0 });
    // Differs from the theme named Default, so finding plum on a page shows that the theme of the
    // group's game was used.
    await Themes.update('themeA', theme => {
      Object.assign(theme, { topBar: 'purple darken-4', newTheme: { background: '#4a148c', text: '#ffffff' } });
    });
    await Groups.update('groupA', group => {
      group.groupLanguages = ['nl'];
      group.game.genericProperties.gameTypeTheme = 'themeA';
    });
    await Users.update('playerA', user => {
      // Players sign in here by the name of their group: `signIn(page, 'groupA')` enters as
      // `playerA`.
      user.username = 'groupA';
    });
    await Users.update('adminA', user => {
      user.adminLanguage = 'de';
    });
    for (const userId of ['playerA', 'adminA', 'leaderA']) await setPassword(userId, hashed);
  });
});
afterAll(() => server.close());

/**
 * Returns once Enter is pressed, without waiting for the outcome; callers wait for the address
 * that they expect next.
 */
async function signIn(page: Page, username: string): Promise<void> {
  await page.goto(`${server.url}/login`);
  await page.locator('input[name=username]').fill(username);
  await page.locator('input[name=password]').fill(password);
  await page.keyboard.press('Enter');
}

/** Follows a link within the application, as its menus have them. */
const follow = (page: Page, path: string) =>
  page.evaluate(href => {
    const link = document.createElement('a');
    link.href = href;
    // The link has to be in the document for its click to bubble up to listeners there. `click`
    // runs them before it returns, so the link can go right after.
    document.body.append(link);
    link.click();
    link.remove();
  }, path);

const languageOf = (page: Page) => page.locator('html').getAttribute('lang');
const ground = (page: Page, part: string) =>
  page.locator(part).evaluate(element => getComputedStyle(element).backgroundColor);

test('a player moves on from the login in the look and language of the game, and is turned away from the back office', async () => {
  const page = await openBrowser();
  await signIn(page, 'groupA');
  await page.waitForURL('**/disclaimer');
  await expect.poll(() => languageOf(page)).toBe('nl');
  await expect.poll(() => ground(page, 'main')).toBe(plum);

  // The page itself looks, at each frame: it leads on by itself after a moment.
  const isTold = page.waitForFunction(colour => {
    const header = document.querySelector('.status-screen header');
    const isInColour = header && getComputedStyle(header).backgroundColor === colour;
    // Dutch for a refused access. Colour and text must be right in the same frame, so a refusal in
    // the default look or another language doesn't count.
    return isInColour && document.body.textContent.includes('Toegang geweigerd');
  }, plum);
  // The watch above is already running, as its promise was not awaited; begun after the click, it
  // could miss the short-lived screen.
  await follow(page, '/admin');
  await isTold;
  await page.waitForURL(`${server.url}/`);
});

test('an admin gets the back office in the own language, also after a reload', async () => {
  const page = await openBrowser({ ...desk, locale: 'nl-NL' });
  await page.goto(`${server.url}/login`);
  // Before the login only the browser's language is known, so the form is Dutch. Afterwards the
  // account's German has to win.
  await page.getByText('Wachtwoord', { exact: true }).waitFor();
  await signIn(page, 'adminA');
  await page.waitForURL('**/admin');
  await expect.poll(() => languageOf(page)).toBe('de');
  const seen: string[] = [];
  await page.exposeFunction('officeSpeaks', (language: string) => seen.push(language));
  // Runs at each later page load, before the page's own scripts, so the observer sees the office
  // bar from its first appearance. A moment of Dutch after the reload would add `nl` to `seen`; an
  // empty `seen` would fail as well.
  await page.addInitScript(() => {
    const told = new MutationObserver(() => {
      if (document.querySelector('.office-bar')) Reflect.get(window, 'officeSpeaks')(document.documentElement.lang);
    });
    told.observe(document, { childList: true, subtree: true });
  });
  await page.reload();
  await page.getByRole('link', { name: 'Standorte' }).first().waitFor();
  expect(new Set(seen)).toEqual(new Set(['de']));
  expect(await page.getByText('Toegang geweigerd').count()).toBe(0);
});

test('a link from a mail proves an address for its own account, signs in where nobody is, or opens the form for a new password', async () => {
  const page = await openBrowser(desk);
  // Unlike the outer `follow`, this one loads the page anew, as a link from a mail does, with a
  // fresh ticket for the given account and address.
  const follow = async (userId: string, address: string) => {
    const token = await server.transaction(() => issueTicket('verifyEmail', userId, address));
    await page.goto(accountLink(server.url, 'verifyEmail', token));
  };
  const firstOf = async (userId: string) => (await server.run(() => Users.findOne(userId)))?.emails?.[0];
  // The login is kept in the page's local storage; without one this gives undefined.
  const signedIn = () => page.evaluate(() => JSON.parse(localStorage.getItem('login') ?? '{}').userId);

  // Anybody may have named this address.
  await follow('adminB', 'new@acme.example');
  await page.getByText('The account “adminB” wants to use your address new@acme.example').waitFor();
  await page.getByRole('button', { name: 'No, it isn’t' }).click();
  await page.waitForURL(`${server.url}/`);
  // Declining leaves the old address in place and signs nobody in.
  expect([await firstOf('adminB'), await signedIn()]).toMatchObject([{ address: 'admin@bolt.example' }, undefined]);

  await follow('adminA', 'new@acme.example');
  await page.getByRole('button', { name: 'Yes, it’s mine' }).click();
  await page.waitForURL('**/admin');
  expect(await firstOf('adminA')).toEqual({ address: 'new@acme.example', verified: true });

  // `adminA` is signed in by now, so the address is taken over without a question. No button or
  // new page marks the moment, hence the polling.
  await follow('adminA', 'newer@acme.example');
  await expect.poll(() => firstOf('adminA')).toEqual({ address: 'newer@acme.example', verified: true });

  await follow('colleagueA', 'colleague@acme.example');
  // The ticket belongs to another account than the one signed in, so the question comes again, in
  // English or German. Agreeing must not switch accounts: `adminA` stays signed in.
  await page.getByRole('button', { name: /^(Yes|Ja)/ }).click();
  await page.waitForURL('**/admin');
  expect(await signedIn()).toBe('adminA');
  await page.goto(accountLink(server.url, 'resetPassword', 'secret'));
  await page.waitForURL('**/password-reset/new');
});

test('a lost connection shows its bar until it is back', async () => {
  // The browser reports failed WebSocket connections as console errors, which would otherwise fail
  // the test.
  const page = await openBrowser({ ...desk, expectedErrors: /WebSocket/ });
  await page.goto(`${server.url}/admin/login`);
  await page.getByText('Password', { exact: true }).waitFor();
  const bar = page.getByText('No connection right now');
  await page.context().setOffline(true);
  await bar.waitFor();
  await page.context().setOffline(false);
  await bar.waitFor({ state: 'hidden' });
});

test('a phone app that is too old shows that, and nothing else', async () => {
  const page = await openBrowser();
  // The page takes itself for the phone app when `window.cordova` exists. The server's build 5 is
  // below the oldest allowed, 9, so the notice must appear.
  await page.addInitScript('window.cordova = {}');
  for (const path of ['/login', '/']) {
    await page.goto(server.url + path);
    await page.getByText('Time for an update').waitFor();
    // No link, button or field may be left that leads past the notice.
    expect(await page.locator('a, button, input').count()).toBe(0);
  }
});

test('a browser that is too old reads so in its language', async () => {
  const page = await openBrowser({ locale: 'de-AT', expectedErrors: /hasOwn|root|Target container/ });
  // Removed before the page's scripts run, so the browser looks like one that never had
  // `Object.hasOwn`. The errors that follow from this are expected ones.
  await page.addInitScript(() => Reflect.deleteProperty(Object, 'hasOwn'));
  await page.goto(server.url);
  await page.getByText('Dieses Handy ist zu alt für das Spiel.').waitFor();
});

/**
 * Only these publications are compared; subscriptions to others may come and go unnoticed. The
 * word boundary keeps longer names that merely begin like one of these from matching.
 */
const ofAdmins = /^(Icons|Themes|Users|Games|GameTypes|ARItems|Transactions|Integrations|GameSettings|BillingTags)\b/;

test('moving between pages exchanges the subscriptions that differ, and no others', async () => {
  const page = await openBrowser(desk);
  const sent: string[] = [];
  const names = new Map<string, string>();
  page.on('websocket', socket =>
    socket.on('framesent', ({ payload }) => {
      for (const { kind, id, publication, args = [] } of JSON.parse(String(payload))) {
        // Later messages about a subscription are matched by its id, so its name is remembered
        // here. Empty arguments still leave their space: `Games   acme` has two of them before
        // `acme`, `Games locationA  acme` has one.
        if (kind === 'subscribe') names.set(id, [publication, ...args].join(' '));
        if (/subscribe/.test(kind) && ofAdmins.test(names.get(id) ?? '')) sent.push(`${kind} ${names.get(id)}`);
      }
    }),
  );
  await signIn(page, 'adminA');
  await page.waitForURL('**/admin');
  await expect.poll(() => sent).toContain('subscribe BillingTags acme');
  await page.getByRole('link').first().waitFor();
  // Forgets what the first page subscribed to, so that only the difference remains. Emptying the
  // array in place matters, as the socket listener goes on pushing to this same one.
  sent.length = 0;

  // Within the application the socket stays open. `BillingTags acme`, needed before and after,
  // must therefore not show up again, and the new subscriptions are sent before the old one is
  // dropped.
  await follow(page, '/admin/game/rollout/locationA/edit');
  await expect
    .poll(() => sent)
    .toEqual(['subscribe Icons locationA', 'subscribe Games locationA  acme', 'unsubscribe Games   acme']);
});
