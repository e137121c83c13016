import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import { gameOfTeam } from '#model/places/copy-model.ts';
import { TestGame } from '#model/play/engine/test-game.ts';
import type { AnswerData } from '#model/play/progress.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { Answers, Groups, Messages, Teams, Uploads } from '#model/registry.ts';
import { people } from '#model/testing/people.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import type { BrowserOptions } from './support/browser.ts';
import { loseAnswers } from './support/lost-answers.ts';
import { openOfficeDesk } from './support/office-desk.ts';

const { group } = new TestGame({
  statue: {
    actions: [
      [
        'askphoto',
        {
          // Nobody has translated this question.
          question: { nl: 'Samen met het standbeeld' },
          manualCheck: true,
          manualCheckMode: 'propertyAward',
          propertyAwardProperty: 'points',
          propertyAwardRange: { min: 0, max: 20, step: 5 },
        },
      ],
    ],
  },
  wall: {
    actions: [
      [
        'askopenquestion',
        { question: { en: 'Which colour?', nl: 'Welke kleur?' }, answer: { en: 'Red' }, manualCheck: true },
      ],
      ['changeproperty', { operator: 'sum', value: 3 }, 'points'],
    ],
  },
  bonus: { kind: 'manual', actions: [['changeproperty', { operator: 'sum', value: 100 }, 'points']] },
  bomb: {
    kind: 'timer',
    settings: { eventTimerTimeout: 20 },
    actions: [['changeproperty', { operator: 'dif', value: 100 }, 'points']],
  },
});

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  await server.transaction(async () => {
    await Groups.update('groupA', draft => void Object.assign(draft, { game: group.game }));
    await Teams.updateMany({ groupId: 'groupA' }, draft => void Object.assign(draft, gameOfTeam(group)));
  });
  return () => server.close();
});

const openConsole = (page: string, options?: BrowserOptions): Promise<Page> =>
  openOfficeDesk(server, people.host, `/gameleader/groupA/${page}`, {
    viewport: { width: 360, height: 740 },
    isMobile: true,
    hasTouch: true,
    ...options,
  });
const send = (teamId: string, key: string, data?: AnswerData) =>
  callAs(server, people.player, handleEventTriggered, 'groupA', teamId, key, data);
/** Scrolls the page with a finger that begins on an element, right of its middle. */
async function swipeUpFrom(page: Page, element: Locator): Promise<void> {
  await element.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await element.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  const hand = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove', up: number) =>
    hand.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: [{ x: x + width * 0.7, y: y + height / 2 - up }],
    });
  await touch('touchStart', 0);
  for (let up = 12; up < 150; up += 12) await touch('touchMove', up);
  await hand.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}
const points = async (teamId: string) =>
  (await server.run(() => Teams.findOne(teamId)))?.properties.find(({ _id }) => _id === 'points')?.value;

test('answers that wait are heard and judged: with an award, a word to the team, and over a bad line', async () => {
  const photoId = await server.transaction(() => {
    const fileInfo = { url: `${server.url}/images/logo-trovel.png` };
    return Uploads.insert({ fileInfo, groupId: 'groupA', teamId: 'teamA', created: 1, lastUpdated: 1 });
  });
  await send('teamA', 'statue');
  await send('teamA', 'statue', { photoId });
  await send('teamA2', 'wall');

  const page = await openConsole('checks', { expectedErrors: /WebSocket/ });
  // As on an iPhone, only a sound that was loaded at a touch can be heard.
  await page.evaluate(() => {
    const audible = new WeakSet<HTMLMediaElement>();
    HTMLMediaElement.prototype.load = function load() {
      if (navigator.userActivation.isActive) audible.add(this);
    };
    HTMLMediaElement.prototype.play = async function play() {
      if (audible.has(this)) document.body.dataset.sounds = `${document.body.dataset.sounds ?? ''}♪`;
    };
  });
  await page.getByRole('link', { name: 'Map' }).tap();
  await page.getByRole('link', { name: 'Checks' }).tap();
  const checks = page.getByRole('main').getByRole('listitem');
  await checks.getByText('Samen met het standbeeld').waitFor();
  await send('teamA2', 'wall', { answer: 'Reddish', language: 'nl' });
  await checks.filter({ hasText: 'Reddish' }).getByText('Welke kleur?').waitFor();
  await checks.getByText('Red', { exact: true }).waitFor();
  expect(await checks.locator('h2').allTextContents()).toEqual(['Photo', 'Question']);
  await expect.poll(() => page.evaluate(() => document.body.dataset.sounds)).toBe('♪');

  await checks.first().getByRole('textbox', { name: 'Message' }).fill('What a smile!');
  await page.getByRole('link', { name: 'View photo' }).tap();
  await swipeUpFrom(page, page.getByRole('slider'));
  expect(await page.getByRole('slider').inputValue()).toBe('0');
  await page.getByRole('slider').press('ArrowRight');
  await page.getByRole('slider').press('ArrowRight');
  // The verdict's answer is lost and the page loaded anew: the message goes out all the same, once.
  await loseAnswers(page);
  await page.getByRole('button', { name: 'Approve' }).tap();
  await page.waitForURL('**/checks');
  await expect.poll(() => points('teamA')).toBe(10);
  await page.reload();
  await expect.poll(() => checks.count()).toBe(1);
  await expect
    .poll(() => server.run(() => Messages.findOne({})))
    .toMatchObject({ message: 'What a smile!', to: { teamId: 'teamA' } });

  // A verdict that the server refuses can be sent again, with what was written, also after a reload.
  const speak = (teamLanguage: string) =>
    server.transaction(() => Teams.update('teamA2', team => void Object.assign(team, { teamLanguage })));
  await speak('');
  await checks.getByRole('textbox', { name: 'Message' }).fill('Nearly');
  await checks.getByRole('button', { name: 'Approve' }).tap();
  await page.getByRole('alert').getByText('No team found').waitFor();
  await page.reload();
  await expect.poll(() => checks.getByRole('textbox', { name: 'Message' }).inputValue()).toBe('Nearly');
  await speak('en');

  await page.context().setOffline(true);
  await page.getByText('No connection right now').waitFor();
  await checks.getByRole('button', { name: 'Approve' }).tap();
  await expect.poll(() => checks.getByRole('button', { name: 'Approve' }).isDisabled()).toBe(true);
  await page.context().setOffline(false);
  await expect.poll(() => points('teamA2')).toBe(3);
  await page.getByText('Nothing to check').waitFor();
  const kept = await server.run(() => Answers.find({}));
  expect(kept.map(({ answer, correct }) => [answer, correct])).toEqual(
    expect.arrayContaining([
      [photoId, true],
      ['Reddish', true],
    ]),
  );
  expect(kept).toHaveLength(2);

  // Another game leader is faster: this one's message would speak of a verdict that doesn't count.
  await send('teamA', 'wall');
  await send('teamA', 'wall', { answer: 'Pink' });
  await checks.getByRole('textbox', { name: 'Message' }).fill('No!');
  await page.context().setOffline(true);
  await checks.getByRole('button', { name: 'Reject' }).tap();
  const question = page.getByRole('dialog').filter({ hasText: 'the last try of teamA' });
  await question.getByRole('button', { name: 'Reject' }).tap();
  const verdict = { answer: 'Pink', approved: true };
  await callAs(server, people.leader, handleEventTriggered, 'groupA', 'teamA', 'wall', verdict);
  await page.context().setOffline(false);
  await page.getByRole('alert').getByText('This answer had already been judged.').waitFor();
  expect(await server.run(() => Messages.count({ message: 'No!' }))).toBe(0);
  await page.goto(`${server.url}/gameleader/groupA/messages/teamA`);
  await expect.poll(() => page.getByRole('textbox', { name: 'Message for teamA' }).inputValue()).toBe('No!');
});

test('whoever looked at a photo far down the queue goes on there; words about an answer outlive its card', async () => {
  const asked = { _id: 'photo', actionType: 'askphoto', status: 'pending', try: 1 } as const;
  const waiting = Array.from({ length: 12 }, (_, i) => ({
    ...{ eventId: `statue_${i}`, step: 0, data: { photoId: 'none' } },
    userAction: { ...asked, timestamp: i + 1 },
  }));
  const queue = (reviewSteps: typeof waiting) =>
    server.transaction(() => Teams.update('teamA', team => void Object.assign(team, { reviewSteps })));
  await queue(waiting);
  const page = await openConsole('checks');
  const seen = (selector: string) =>
    page.locator(selector).evaluate(element => {
      const { top, bottom } = element.getBoundingClientRect();
      return top >= 0 && bottom <= innerHeight;
    });
  // Cards that aren't drawn yet have their team's name, for the browser's search.
  await expect.poll(() => page.getByRole('main').getByText('teamA@').count()).toBe(waiting.length);
  expect(await page.getByRole('link', { name: 'View photo' }).count()).toBeLessThan(waiting.length);
  await page.locator('.checks > li').last().scrollIntoViewIfNeeded();
  await page.locator('a[href$="statue_11"]').tap();
  await page.locator('.answer-image').waitFor();
  expect(await page.locator('main').evaluate(main => main.scrollTop)).toBe(0);
  await page.getByRole('link', { name: 'Back' }).tap();
  await expect.poll(() => seen('a[href$="statue_11"]')).toBe(true);

  // A tap that was meant for an answer doesn't judge the one that comes to its place.
  await expect.poll(() => page.locator('.checks > .moving').count()).toBe(0);
  await page.locator('.checks').evaluate(list => {
    const note = () => {
      document.body.dataset.held = [...list.children].map(item => (item.className ? 'held' : 'free')).join(' ');
    };
    new MutationObserver(note).observe(list, { childList: true });
  });
  const [first, ...rest] = waiting;
  if (first) await queue([first, { ...first, eventId: 'wall_0' }, ...rest]);
  const held = ['free', ...waiting.map(() => 'held')].join(' ');
  await expect.poll(() => page.evaluate(() => document.body.dataset.held)).toBe(held);

  // A colleague judges all of them while a word about one is being written: it waits in the team's conversation.
  await page.getByRole('main').getByRole('textbox', { name: 'Message' }).first().fill('Well done');
  await queue([]);
  await page.getByRole('alert').getByText('already been judged').waitFor();
  await page.goto(`${server.url}/gameleader/groupA/messages/teamA`);
  await expect.poll(() => page.getByRole('main').getByRole('textbox').inputValue()).toBe('Well done');
});

test('triggers are fired for one team and for all, and a timer counts down', async () => {
  const [before, before2] = [Number(await points('teamA')), Number(await points('teamA2'))];
  const page = await openConsole('triggers');
  const fire = async (team: string, trigger: string) => {
    await page.getByRole('combobox', { name: 'Team' }).selectOption(team);
    await page.getByRole('button', { name: trigger }).tap();
    await page.getByRole('dialog').getByRole('button', { name: 'Yes, go' }).tap();
  };

  await fire('teamA', 'bonus');
  await page.getByText('Fired for teamA').waitFor();
  expect([await points('teamA'), await points('teamA2')]).toEqual([before + 100, before2]);

  await fire('All teams', 'bonus');
  await page.getByText('Fired for all teams').waitFor();
  await expect.poll(() => points('teamA2')).toBe(before2 + 100);

  await fire('teamA2', 'bomb');
  const bomb = page.getByRole('button', { name: /bomb.*00:1\d:/ });
  await bomb.waitFor();
  expect(await bomb.isDisabled()).toBe(true);
});
