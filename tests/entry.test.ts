import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import type { Group } from '#model/places/groups.ts';
import { AccessCodes, Games, Groups, Teams } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import { scriptApp } from '#platform/client/phone/scripted-app.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { openBrowser } from './support/browser.ts';
import { loseAnswers } from './support/lost-answers.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer({ settings: { public: { lobbyData: { locations: [{ id: 'locationB' }] } } } });
  await makeWorld(server);
  await server.transaction(async () => {
    for (const [userId, groupId, accessCode] of [
      ['playerA', 'groupA', 'AB23CD'],
      ['playerB', 'groupB', 'EF45GH'],
    ] as const) {
      await Users.update(userId, user => {
        user.username = groupId;
      });
      await Groups.update(groupId, group => {
        group.groupFields = ['email'];
        group.groupMainMode = groupId === 'groupA';
        group.game.genericProperties.gameTypeTheme = `theme${groupId.at(-1)}`;
      });
      await AccessCodes.insert({ accessCode, groupId, groupName: groupId });
    }
    await AccessCodes.insert({ accessCode: 'TEAM22', groupId: 'groupB', groupName: 'groupB', teamId: 'teamB2' });
    await Teams.update('teamB2', team => {
      team.teamAccessCode = 'TEAM22';
    });
    await Games.update('locationB', location => {
      location.lobbySupport = true;
      location.genericProperties.gameTypeTheme = 'themeB';
    });
  });
});
afterAll(() => server.close());

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();

async function answer(page: Page, question: string, text: string): Promise<void> {
  await page.getByLabel(question).fill(text);
  await page.keyboard.press('Enter');
}

const teamNamed = (teamName: string) => server.run(() => Teams.findOne({ teamName }));

test('a code in small letters opens the game; one phone makes a team, another joins it by its PIN', async () => {
  const first = await openBrowser();
  await first.goto(`${server.url}/login`);
  // The web font's service is out of reach, here as on many a line.
  await first.waitForFunction(() => [...document.fonts].some(({ status }) => status === 'loaded'));
  await press(first, 'I have an access code or a user name');
  await press(first, 'Sign in with a code');
  await first.getByLabel('Enter your 6-character code 1').waitFor();
  await first.keyboard.type('ab23cx');
  await first.getByText('We don’t know this code, or its game is over.').waitFor();
  await first.keyboard.type('d');
  await first.getByText('Stay safe').waitFor();
  await press(first, 'Continue');
  await press(first, 'New team');
  await answer(first, 'What’s your team called?', 'teama');
  // A phone's back gesture leaves the page, and loses no answer.
  await first.getByLabel('What’s your full name?').waitFor();
  await first.goBack();
  await press(first, 'Continue');
  await answer(first, 'What’s your full name?', 'Ann');
  await answer(first, 'How many of you are playing?', '2.5');
  await answer(first, 'How many of you are playing?', '3');
  // No answer is lost either when the phone ends the page, as it does for the app in which the address stands.
  await first.getByLabel('At which email address can we reach your team?').waitFor();
  await first.reload();
  await answer(first, 'At which email address can we reach your team?', 'ann@team.example');
  await first.getByLabel('PIN 1').waitFor();
  expect(await first.title()).toMatch(/^Choose a 4-digit PIN/);
  await first.keyboard.type('5042');
  // No field takes the focus on the page that sums up.
  const isRead = () => first.evaluate(() => [document.activeElement?.textContent, document.title]);
  const summary = expect.stringMatching(/^Is everything right\?/);
  await expect.poll(isRead).toEqual([summary, summary]);
  await first.getByLabel('I agree to the').check();
  await press(first, 'Continue');
  await first.getByRole('dialog').getByText('There’s already a team with this name.').waitFor();
  await press(first, 'Close');

  await press(first, 'Team name: teama');
  await answer(first, 'What’s your team called?', 'Alpha');
  for (const given of ['Continue as Ann', 'There are 3 of us', 'Continue', 'Continue with PIN 5042']) {
    await press(first, given);
  }
  await press(first, 'PIN: 5042');
  await first.getByLabel('PIN 1').waitFor();
  await first.keyboard.type('5678');
  await first.getByLabel('I agree to the').check();
  // The answer is lost and the page loaded anew: it goes on with the team that it has made.
  await loseAnswers(first);
  await press(first, 'Continue');
  await expect.poll(() => teamNamed('Alpha')).toBeDefined();
  await first.reload();
  await first.waitForURL('**/play/groupA');
  expect(await teamNamed('Alpha')).toMatchObject({
    teamPIN: '5678',
    teamPlayerCount: 3,
    fields: { email: 'ann@team.example', hasEmail: true },
    currentMain: { playerName: 'Ann', deviceName: 'browser' },
  });

  await server.transaction(() =>
    Teams.update({ teamName: 'Alpha' }, team => {
      team.fields = {};
    }),
  );
  const second = await openBrowser();
  // The second phone's browser lets pages keep nothing.
  await second.addInitScript(() => {
    for (const name of ['localStorage', 'sessionStorage']) {
      Object.defineProperty(window, name, {
        get() {
          throw new DOMException('Access is denied for this document.', 'SecurityError');
        },
      });
    }
  });
  await second.goto(`${server.url}/login?qac=ab23cd`);
  await press(second, 'Continue');
  await press(second, 'Join a team');
  await press(second, 'Alpha');
  await answer(second, 'At which email address can we reach your team?', 'bob@team.example');
  await answer(second, 'What’s your full name?', 'Bob');
  await second.getByLabel('PIN 1').waitFor();
  await second.keyboard.type('1111');
  await second.getByText('That doesn’t fit Alpha.').waitFor();
  expect(await teamNamed('Alpha')).toMatchObject({ fields: {} });
  await second.keyboard.type('5678');
  await second.waitForURL('**/play/groupA');
  // The back button of a browser, as pockets press it, leaves nobody among the questions for a new team.
  for (let presses = 0; presses < 2; presses++) await second.goBack();
  await expect.poll(() => new URL(second.url()).pathname).toBe('/play/groupA');
  await expect
    .poll(() => teamNamed('Alpha'))
    .toMatchObject({
      fields: { email: 'bob@team.example', hasEmail: true },
      currentMain: { playerName: 'Ann' },
    });
});

test('a phone that still plays elsewhere follows a new code, one of a team into that team, and finds its way back', async () => {
  const page = await openBrowser();
  const enter = async (code: string) => {
    await page.goto(`${server.url}/login?qac=${code}`);
    await press(page, 'Continue');
  };
  await enter('AB23CD');
  await press(page, 'Join a team');
  await press(page, 'teamA2');
  await answer(page, 'What’s your full name?', 'Cleo');
  await page.getByLabel('PIN 1').waitFor();
  await page.keyboard.type('1234');
  await page.waitForURL('**/play/groupA');

  await enter('TEAM22');
  await page.waitForURL('**/play/groupB');
  await page.goto(`${server.url}/login?qac=TEAM22`);
  await page.waitForURL('**/play/groupB');

  // Nobody has signed out of the first game: its team is still this phone's.
  await page.goto(`${server.url}/login?qac=AB23CD`);
  await page.waitForURL('**/play/groupA');

  // A phone that is signed out in another tab hears how to go on in its game.
  const other = await page.context().newPage();
  await other.goto(`${server.url}/logout`);
  await page.getByText('You are signed out. Type your code to go on.').waitFor();
  // The tap goes into the middle of the boxes.
  await page.getByLabel('Enter your 6-character code 4').focus();
  await page.keyboard.type('ab23cd');
  await page.waitForURL('**/play/groupA');
});

test('visitors open a game of their own, and friends follow their link', async () => {
  const host = await openBrowser();
  await host.goto(`${server.url}/login`);
  await press(host, 'Start a new game');
  await press(host, 'Continue');
  const lobbyCode = String(await host.getByText(/^Game code: /).textContent()).replace('Game code: ', '');
  await press(host, 'Continue');
  await answer(host, 'What’s your team called?', 'Foxes');
  await answer(host, 'How many of you are playing?', '1');
  await host.getByLabel('PIN 1').waitFor();
  await host.keyboard.type('2468');
  await host.getByLabel('I agree to the').check();
  await loseAnswers(host);
  await press(host, 'Continue');
  await expect.poll(() => teamNamed('Foxes')).toBeDefined();
  await host.reload();
  await press(host, 'Invite friends');
  const link = await host.getByRole('dialog').getByText('/login?lobby=').textContent();
  expect(link).toContain(lobbyCode);
  await press(host, 'Close');
  await press(host, 'Back');
  await host.getByRole('button', { name: 'New team' }).waitFor();
  // A host who comes back from another app may find the page loaded anew.
  await host.reload();
  await host.getByRole('button', { name: 'Invite friends' }).waitFor();

  const friend = await openBrowser();
  await friend.goto(`${server.url}/login?lobby=AB1&lang=nl`);
  await friend.getByText('Deze code is te kort of te lang.').waitFor();
  await friend.goto(String(link));
  await press(friend, 'Continue');
  await press(friend, 'Join my team');
  await friend.getByRole('button', { name: 'Foxes' }).waitFor();

  // A day ends in the middle of many games, by one calendar or another: their players go on at once.
  await server.transaction(() =>
    Groups.update({ groupName: lobbyCode }, group => {
      group.groupGameDate -= 24 * 60 * 60;
    }),
  );
  await host.goto(`${server.url}/login`);
  await host.waitForURL('**/play/*');

  // On the next day the door offers a new game, and keeps the old one until its player is sure.
  await server.transaction(() =>
    Teams.update({ teamName: 'Foxes' }, team => {
      team.created -= 24 * 60 * 60_000;
    }),
  );
  await host.goto(`${server.url}/login`);
  await press(host, 'Start a new game');
  await host.getByRole('dialog').getByText(`Game code: ${lobbyCode}`).waitFor();
  await press(host, 'Cancel');
  await press(host, 'Continue');
  await host.waitForURL('**/play/*');

  // These games have codes of their own, which the boxes for others don't take.
  const other = await host.context().newPage();
  await other.goto(`${server.url}/logout`);
  await host.getByText('You are signed out. Type your code to go on.').waitFor();
  await answer(host, 'Do you have a game code?', lobbyCode);
  await host.waitForURL('**/play/*');
});

test('in the app a QR code signs in, and a game that asks nothing begins at once', async () => {
  await server.transaction(() =>
    Groups.update('groupB', group => {
      group.groupIsInstant = true;
      group.locked = false;
    }),
  );
  const page = await openBrowser();
  await page.addInitScript(scriptApp, 'Android' as const);
  await page.goto(`${server.url}/login`);
  await press(page, 'Do you have a game code?');
  await page.getByRole('textbox', { name: 'Do you have a game code?' }).waitFor();
  const show = async (text: string) => {
    await press(page, 'QR-Login');
    await page.getByRole('button', { name: 'Light' }).waitFor();
    await page.evaluate(
      code => (globalThis as { appScript?: { showCode(text: string): void } }).appScript?.showCode(code),
      text,
    );
  };
  await show('{"eventId":"triggerA"}');
  await page.getByText('You can’t sign in with this QR code.').waitFor();
  const countTeams = async () => (await server.run(() => Teams.find({ groupId: 'groupB' }))).length;
  const count = (await countTeams()) + 1;
  await show('{"accessCode":"EF45GH"}');
  await page.getByText('Stay safe').waitFor();
  await loseAnswers(page);
  await press(page, 'Continue');
  await expect.poll(countTeams).toBe(count);
  await page.reload();
  await page.waitForURL('**/play/groupB');

  // The game leader's teams play in the group, too: their codes make no further ones.
  await page.goto(`${server.url}/login?qac=TEAM22`);
  await press(page, 'Continue');
  await page.waitForURL('**/play/groupB');
  expect(await countTeams()).toBe(count);
});

test('where a game starts instantly each phone has one player; a closed one lets the teams in that were made for it', async () => {
  const change = (news: Partial<Group>) =>
    server.transaction(() => Groups.update('groupB', group => void Object.assign(group, news)));
  await change({ groupIsInstant: true });
  const byGroupsCode = `${server.url}/login?qac=EF45GH`;
  const countTeams = () => server.run(() => Teams.count({ groupId: 'groupB' }));
  const count = (await countTeams()) + 1;
  const older = await openBrowser();
  await older.goto(byGroupsCode);
  await older.getByText('Stay safe').waitFor();
  // A tab behind others sleeps, and hears nothing of what they do.
  await loseAnswers(older);
  const newer = await older.context().newPage();
  await newer.goto(byGroupsCode);
  await press(newer, 'Continue');
  await newer.waitForURL('**/play/groupB');
  await press(older, 'Continue');
  await older.waitForURL('**/play/groupB');
  expect(await countTeams()).toBe(count);
  // Nobody could bring a player back who has scanned the code of a team by mistake.
  await newer.goto(`${server.url}/login?qac=TEAM22`);
  await newer.getByText('Stay safe').waitFor();
  await newer.goto(byGroupsCode);
  await newer.waitForURL('**/play/groupB');
  expect(await countTeams()).toBe(count);
  await older.goto(`${server.url}/play/groupB/settings`);
  await press(older, 'Log out');
  await older.getByText('You can’t come back to this game').waitFor();

  await change({ locked: true, groupFields: [] });
  await server.transaction(() =>
    Teams.update('teamB2', team => {
      team.awaitsPlayers = true;
    }),
  );
  for (const _phone of ['first', 'second']) {
    const page = await openBrowser();
    await page.goto(byGroupsCode);
    await press(page, 'Continue');
    await press(page, 'Join my team');
    expect(await page.locator('.teams').getByRole('button').allTextContents()).toEqual(['teamB2']);
    await press(page, 'teamB2');
    await page.getByLabel('PIN 1').waitFor();
    await page.keyboard.type('0000');
    // The empty boxes take keys once the first has the focus again.
    await page.locator('[aria-label="PIN 1"]:focus').waitFor();
    expect(await page.getByRole('button', { name: 'New team' }).count()).toBe(0);
    await page.keyboard.type('1234');
    await page.waitForURL('**/play/groupB');
  }
});
