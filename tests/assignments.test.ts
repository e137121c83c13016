/*
 * Plays assignments in a phone's browser page against a test server that the whole run shares,
 * with one team and one authored game. A test fires a trigger on the server, opens the page as the
 * player and acts on it, then checks the page or the answers that the server has stored. The tests
 * depend on their order, since answers pile up in one list and a question left open by one test is
 * looked for by a later one. Some of them cut the phone's line or move its clock to reach states
 * that a quick run would miss.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import { gameOfTeam } from '#model/places/copy-model.ts';
import { TestGame } from '#model/play/engine/test-game.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { Answers, Groups, Teams } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { openTeamPhone } from './support/team-phone.ts';

const player = { userId: 'playerA', groupId: 'groupA', teamId: 'teamA' };
/**
 * Spread into the questions that may be tried again without end; one without it, such as the one
 * at gong, is closed after a single wrong answer. The const assertion keeps 'unlimited' from
 * widening to string.
 */
const retry = { retryAllowed: true, retryLimit: 'unlimited' } as const;

/**
 * The keys are what fire takes and what stands in an assignment's address. An action is its kind,
 * its settings and, for some, the property or trigger that it works on. The actions of one list
 * form a chain, so Lock comes up once Wall is answered rightly. Time limits follow the test: 3
 * seconds have to run out, 1200 must not.
 */
const { group } = new TestGame({
  wall: {
    actions: [
      ['askopenquestion', { title: { en: 'Wall' }, answer: { en: 'red', nl: 'rood' }, timeoutLimit: 1200, ...retry }],
      [
        'askopenquestion',
        {
          title: { en: 'Lock' },
          openDirect: true,
          codeInput: true,
          // The answer as older editors stored it: its blanks count.
          answer: { en: '4 7 ' },
          answerDetails: { en: { answerLength: 4, numeric: false } },
          ...retry,
        },
      ],
    ],
  },
  well: { actions: [['askopenquestion', { title: { en: 'Well' }, openDirect: true, answer: { en: 'deep' } }]] },
  safe: {
    actions: [['askopenquestion', { title: { en: 'Safe' }, answer: { en: 'up' }, ...retry, retryTimeout: 1200 }]],
  },
  bomb: {
    actions: [['askmcquestion', { title: { en: 'Bomb' }, answerA: { en: 'Cut' }, timeoutLimit: 3, nonClosable: true }]],
  },
  fuse: { actions: [['askopenquestion', { title: { en: 'Fuse' }, answer: { en: 'out' }, timeoutLimit: 15 }]] },
  letter: {
    actions: [
      [
        'sendassignmentmessage',
        {
          title: { en: 'Letter' },
          pages: ['Dear all', 'Dig here'].map((text, page) => ({ page, message: { en: text } })),
        },
      ],
    ],
  },
  ways: { actions: [['choicepicker', { options: [{ key: { nl: 'Links' }, targetEventId: 'safe' }] }]] },
  gong: {
    kind: 'user',
    settings: { eventActive: true, eventVisible: true },
    actions: [['askopenquestion', { title: { en: 'Gong' }, openDirect: true, answer: { en: 'bang' } }]],
  },
  theft: { actions: [['takeproperty', { title: { en: 'Theft' }, operator: 'sum', value: 5 }, 'points']] },
  road: {
    actions: [
      ['fireblank', {}, 'wolf'],
      ['sendassignmentmessage', { openDirect: true, pages: [{ title: { en: 'Further on' } }] }],
    ],
  },
  wolf: {
    kind: 'blank',
    actions: [['sendassignmentmessage', { openDirect: true, pages: [{ title: { en: 'A wolf' } }] }]],
  },
  ford: {
    actions: [
      ['fireblank', {}, 'otter'],
      ['sendassignmentmessage', { openDirect: true, pages: [{ title: { en: 'Over there' } }] }],
    ],
  },
  otter: {
    kind: 'blank',
    actions: [['sendassignmentmessage', { openDirect: true, pages: [{ title: { en: 'An otter' } }] }]],
  },
  code: { kind: 'qrcode', actions: [] },
  sign: { actions: [['askmcquestion', { title: { en: 'Sign' }, openDirect: true, answerA: { en: 'Up' } }]] },
  gate: {
    actions: [['askopenquestion', { title: { en: 'Gate' }, answer: { en: 'open' }, ...retry, retryTimeout: 'none' }]],
  },
  tower: {
    actions: [
      [
        'askopenquestion',
        {
          title: { cn: 'Tower' },
          question: { cn: 'Where?' },
          openDirect: true,
          codeInput: true,
          answer: { cn: '高塔' },
          answerDetails: { cn: { answerLength: 2, numeric: false } },
          ...retry,
        },
      ],
    ],
  },
  fork: {
    actions: [
      [
        'askmcquestion',
        {
          title: { en: 'Fork' },
          answerB: { en: 'The *left* way' },
          answerC: { en: 'Back' },
          answerCorrect: { en: 'B' },
        },
      ],
    ],
  },
});

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  await server.transaction(async () => {
    await Groups.update('groupA', draft => void Object.assign(draft, { game: group.game }));
    // The team speaks another language than its phone, which asks in its own.
    await Teams.update('teamA', draft => void Object.assign(draft, gameOfTeam(group), { teamLanguage: 'nl' }));
  });
});
afterAll(() => server.close());

const fire = (key: string) => callAs(server, player.userId, handleEventTriggered, player.groupId, player.teamId, key);
/**
 * Reads the team's answers from the server, oldest first. They add up over the tests, so the first
 * test compares the whole list, while later ones look at its last entry.
 */
const given = async () =>
  (await server.run(() => Answers.find({ teamId: 'teamA' }, { sort: { createdAt: 1 } }))).map(({ answer }) => answer);
const item = (page: Page, title: string) => page.getByRole('listitem').getByText(title);
/**
 * The pattern ends at the group's id, so an address that goes on with /assignments/ doesn't match
 * and the wait ends at the map itself.
 */
const isOnMap = (page: Page) => page.waitForURL(`**/play/${player.groupId}`);
/** The seconds that the page says are left. */
const clock = async (page: Page) => {
  // A text of 19:58 becomes 19 * 60 + 58 = 1198. The defaults fill in a part that is missing, not
  // one that isn't a number.
  const [minutes = 0, seconds = 0] = String(await page.getByRole('timer').textContent())
    .split(':')
    .map(Number);
  return minutes * 60 + seconds;
};
/** Puts the page's clock forward by so many minutes, from its true time. */
const putForward = (page: Page, minutes: number) =>
  page.evaluate(ahead => {
    // The time is built from the performance clock and not from the former Date.now, so calls
    // don't add up: after 40, a call with 20 moves the clock back by 20 minutes, and 0 brings back
    // the true time. A page that loads anew has the browser's own Date.now again.
    Date.now = () => Math.round(performance.timeOrigin + performance.now()) + ahead;
  }, minutes * 60_000);

test('a typed answer and its time outlast a reload and a lost connection, and the answer counts once', async () => {
  await fire('wall');
  const page = await openTeamPhone(server, player, '/assignments/', { expectedErrors: /WebSocket/ });
  await item(page, 'Wall').tap();
  const before = await clock(page);

  const field = page.getByRole('textbox', { name: 'Your answer' });
  await field.fill('gre');
  // Lets the clock lose at least two seconds: from 1200, the poll ends at 1198. If the reload
  // started the time afresh, the page would show about 1200 again and the check after it would
  // fail.
  await expect.poll(() => clock(page)).toBeLessThan(before - 1);
  await page.reload();
  await expect.poll(() => field.inputValue()).toBe('gre');
  expect(await clock(page)).toBeLessThan(before - 1);

  // A question that opens under the fingers of a player who writes gets nothing of the answer to the one before.
  await field.focus();
  // The field of Wall has the focus when Well opens. The letters typed next would make green out
  // of gre, so the empty field here, and gre after the way back, show that they went into neither
  // answer.
  await fire('well');
  await page.getByRole('heading', { name: 'Well' }).waitFor();
  await page.keyboard.type('en');
  expect(await field.inputValue()).toBe('');
  await page.goBack();
  await expect.poll(() => field.inputValue()).toBe('gre');

  await field.fill('green');
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Send answer' }).tap();
  await expect.poll(() => field.isDisabled()).toBe(true);
  expect([await field.inputValue(), await given()]).toEqual(['green', []]);
  // The phone ends the page while it waits, and comes back to the map.
  const address = page.url();
  // Leaving for an empty page ends the script that was waiting, so the answer can reach the server
  // only if the phone has kept it. It is the map that sends it then, not the question's own page.
  await page.goto('about:blank');
  await page.context().setOffline(false);
  await page.goto(`${server.url}/play/${player.groupId}`);
  await expect.poll(given).toEqual(['green']);
  await page.goto(address);
  await expect.poll(() => field.inputValue()).toBe('');
  expect(await given()).toEqual(['green']);

  // The right answer leads on to the next question, which has opened by itself.
  await field.fill(' red ');
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: 'Lock' }).waitFor();
  const firstBox = page.getByRole('textbox', { name: 'Your answer 1' });
  for (const code of ['48', '4x7']) {
    await expect.poll(() => firstBox.inputValue()).toBe('');
    await firstBox.focus();
    await page.keyboard.type(code);
    await page.keyboard.press('Enter');
  }
  // The code 48 left the question open with its boxes emptied, whereas 4x7 leads to the map. The x
  // isn't taken, and the 47 that is stored fits the authored answer without its blanks being
  // typed.
  await isOnMap(page);
  expect(await given()).toEqual(['green', 'red', '48', '47']);
});

test('who goes back to a question before the next try is open reads when that is', async () => {
  await fire('safe');
  const page = await openTeamPhone(server, player, '/assignments/safe');
  const field = page.getByRole('textbox', { name: 'Your answer' });
  await field.fill('down');
  await page.keyboard.press('Enter');
  await isOnMap(page);
  await page.goBack();
  await field.fill('up');
  await page.keyboard.press('Enter');
  // The 1200 seconds of the setting are 20:00. The pattern takes 10:00 to 20:00, which leaves a
  // slow run ten minutes. The answer is right this time, but it comes before the wait is over.
  await page.getByText(/^Try again in (20:00|1\d:\d\d)$/).waitFor();
});

test('who presses the button of a question that took the last try reads why it stays closed', async () => {
  await fire('gong');
  const page = await openTeamPhone(server, player, '/assignments/gong');
  await page.getByRole('textbox', { name: 'Your answer' }).fill('boom');
  await page.keyboard.press('Enter');
  await isOnMap(page);
  for (const name of [/^Triggers/, 'gong', 'Yes, start']) await page.getByRole('button', { name }).tap();
  await page.getByText('Your team has no tries left here.').waitFor();
});

test('when the time is up a player can leave, and finds the assignment gone', async () => {
  await fire('bomb');
  const page = await openTeamPhone(server, player, '/assignments/');
  // The page itself looks, at each frame: by a question from here the time may be up already.
  const isHeld = page.waitForFunction(
    () => document.querySelector('.assignment .choice') && !document.querySelector('.closeAssignment'),
  );
  await item(page, 'Bomb').tap();
  await isHeld;
  await page.getByText('Time’s up').waitFor();
  await page.getByRole('button', { name: 'Close' }).tap();
  // Well is still open from the first test. Waiting for it shows that the list has been drawn,
  // since Bomb would be missing from an empty page, too.
  await item(page, 'Well').waitFor();
  await item(page, 'Bomb').waitFor({ state: 'detached' });
});

test('an answer given in time counts when the line is back after its end, also by a page that opened since', async () => {
  await fire('fuse');
  const page = await openTeamPhone(server, player, '/assignments/fuse', { expectedErrors: /WebSocket/ });
  await page.getByRole('timer').waitFor();
  await page.context().setOffline(true);
  await page.getByRole('textbox', { name: 'Your answer' }).fill('out');
  await page.keyboard.press('Enter');
  await page.goto('about:blank');
  // Without a step for fuse this gives undefined, which matches neither poll below. A null comes
  // from a step whose actionId is null or whose status is null; either way it no longer stands as
  // expired.
  const standing = async () => {
    const { eventSteps } = (await server.run(() => Teams.findOne('teamA'))) ?? {};
    const { actionId, userAction } = eventSteps?.find(({ eventId }) => eventId === 'fuse') ?? {};
    return actionId && userAction?.status;
  };
  await expect.poll(standing).toBe('expired');
  await page.context().setOffline(false);
  await page.goto(`${server.url}/play/${player.groupId}`);
  await expect.poll(standing).toBe(null);
});

test('who taps twice misses no page of a message, and no team moves under a finger', async () => {
  await fire('letter');
  const page = await openTeamPhone(server, player, '/assignments/letter');
  // Page 2 is the last one, so its button is Got it. If the second click landed there, the message
  // would close before its last page could be read.
  await page.getByRole('button', { name: 'On to page 2' }).dblclick();
  await page.getByText('Dig here').waitFor();
  await page.getByRole('button', { name: 'Got it' }).tap();
  await isOnMap(page);

  const score = (teamId: string, points: number) =>
    server.run(() => Teams.update(teamId, team => void Object.assign(team.properties[0] ?? {}, { value: points })));
  await server.run(() => Teams.update('teamA2', draft => void Object.assign(draft, gameOfTeam(group))));
  await score('teamA2', 1);
  await fire('theft');
  await page.goto(`${server.url}/play/${player.groupId}/assignments/theft`);
  const scores = () => page.locator('.teamPicker .propertyValue .propertyValue').allInnerTexts();
  await expect.poll(scores).toEqual(['1', '0']);
  await score('teamA', 9);
  // The rows stay where they were. A list sorted again by score would now read 9, 1, and a finger
  // on its way to one team would hit the other.
  await expect.poll(scores).toEqual(['1', '9']);
});

test('messages that come together open one after the other, in the order of the chain', async () => {
  const page = await openTeamPhone(server, player);
  await page.getByRole('button', { name: /^Triggers/ }).waitFor();
  await fire('road');
  for (const title of ['A wolf', 'Further on']) {
    await page.getByRole('heading', { name: title }).waitFor();
    await page.getByRole('button', { name: 'Got it' }).tap();
  }
  await isOnMap(page);
});

test('a choice that its author hasn’t translated can be made all the same', async () => {
  await fire('ways');
  const page = await openTeamPhone(server, player, '/assignments/ways');
  await page.getByRole('button', { name: 'Links' }).waitFor();
});

test('a choice that comes sooner than anybody reads is confirmed first', async () => {
  await fire('fork');
  const page = await openTeamPhone(server, player, '/assignments/fork', { expectedErrors: /WebSocket/ });
  const cancel = page.getByRole('button', { name: 'Cancel' });
  await page.getByText('left').waitFor();
  await putForward(page, 40);
  // A choice that was meant for the question before is confirmed first, too.
  await fire('sign');
  await page.getByText('Up', { exact: true }).waitFor();
  // However slow the test is, its choices come soon by this clock.
  await putForward(page, 20);
  await page.getByText('Up', { exact: true }).tap();
  await cancel.tap();
  await page.goBack();
  await page.getByText('left').waitFor();
  // Fork came back at 20 minutes ahead and is now tapped at 0, which makes this choice too early
  // in the same way.
  await putForward(page, 0);
  // Browsers frame the button that gets the focus, but on a phone nobody has asked for that.
  await page.keyboard.press('x');
  // A dispatched click brings no pointer with it, so the browser still treats the focus as moved
  // by keyboard. Otherwise :focus-visible might not match, and a missing outline would prove
  // nothing.
  await page.getByText('left').dispatchEvent('click');
  await page.getByText('You picked “B The left way”. Is that your answer?').waitFor();
  const frame = cancel.evaluate(button => [button.matches(':focus-visible'), getComputedStyle(button).outlineStyle]);
  expect(await frame).toEqual([true, 'none']);
  await cancel.tap();
  await page.getByText('left').dblclick();
  // Without a line the answer stays on its way, which gives the test time to see the mark.
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Yes, send it' }).tap();
  // The mark turns beside the answer that was tapped, not beside another one.
  await page.locator('[aria-busy=true]').getByText('left').waitFor();
  await page.context().setOffline(false);
  await isOnMap(page);
  expect((await given()).at(-1)).toBe('B');
});

test('a sign that takes several keys gets into its box whole, and letters of the same keyboard are an answer, too', async () => {
  await fire('tower');
  const page = await openTeamPhone(server, player, '/assignments/tower');
  const keyboard = await page.context().newCDPSession(page);
  // Types as an input method does: gao is sent as g, ga and gao, with the cursor behind the last
  // letter. The text stays an open composition, as nothing here commits it.
  const compose = async (keys: string) => {
    for (let typed = 1; typed <= keys.length; typed++) {
      const place = { selectionStart: typed, selectionEnd: typed };
      await keyboard.send('Input.imeSetComposition', { text: keys.slice(0, typed), ...place });
    }
  };
  const boxes = page.locator('.pinField input');
  const send = page.locator('button[type=submit]');
  await boxes.first().focus();
  // These letters are still an open composition when the button is tapped, and count as an answer
  // all the same. It is a wrong one, so the boxes empty for the next try.
  await compose('up');
  await send.tap();
  await expect.poll(async () => (await given()).at(-1)).toBe('up');

  await expect.poll(() => boxes.first().inputValue()).toBe('');
  await boxes.first().focus();
  for (const [keys, sign] of [
    ['gao', '高'],
    ['ta', '塔'],
  ] as const) {
    await compose(keys);
    await keyboard.send('Input.insertText', { text: sign });
    // The next keys come once a box holds the whole sign. The focus isn't set again, so the second
    // sign depends on the field moving on to its next box by itself.
    await page.locator(`.pinField input[value="${sign}"]`).waitFor();
  }
  await send.tap();
  await isOnMap(page);
  expect((await given()).at(-1)).toBe('高塔');
});

test('whoever answers without a finger finds the button again after a wrong answer', async () => {
  await fire('gate');
  const page = await openTeamPhone(server, player, '/assignments/gate');
  await page.getByRole('textbox', { name: 'Your answer' }).fill('shut');
  const send = page.getByRole('button', { name: 'Send answer' });
  await send.press('Enter');
  await page.getByRole('alert').filter({ hasText: 'shut' }).waitFor();
  await expect.poll(() => send.evaluate(button => button === document.activeElement)).toBe(true);
});

test('a browser’s way back leads to the map past all that has opened', async () => {
  const page = await openTeamPhone(server, player);
  await page.getByRole('button', { name: 'Camera' }).tap();
  await page.getByRole('button', { name: 'Scan a QR code' }).tap();
  await page.getByRole('button', { name: 'Cancel' }).waitFor();
  // The menu and the scanner have both opened, yet a single step back has to end at the map.
  await page.goBack();
  await isOnMap(page);

  await page.getByRole('button', { name: 'Camera' }).tap();
  await page.getByRole('button', { name: 'Scan a QR code' }).tap();
  await page.getByRole('button', { name: 'Cancel' }).tap();
  await page.getByRole('button', { name: 'Scan a QR code' }).waitFor();
  await page.goBack();
  await isOnMap(page);

  await fire('ford');
  await page.getByRole('heading', { name: 'An otter' }).waitFor();
  // The first step back leaves one message and shows the other that came with it; the second one
  // reaches the map.
  await page.goBack();
  await page.getByRole('heading', { name: 'Over there' }).waitFor();
  await page.goBack();
  await page.getByRole('button', { name: 'Camera' }).waitFor();
  expect(new URL(page.url()).pathname).toBe(`/play/${player.groupId}`);
});
