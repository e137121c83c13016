import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import { gameOfTeam } from '#model/places/copy-model.ts';
import { TestGame } from '#model/play/engine/test-game.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { Groups, Teams } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { openBrowser } from './support/browser.ts';
import { openTeamPhone } from './support/team-phone.ts';

const question = (name: string) => ({
  title: { en: `${name} title` },
  question: { en: `${name} *question*` },
  openDirect: true,
  answerA: { en: `${name} yes` },
  answerB: { en: `${name} no` },
  answerCorrect: { en: 'A' as const },
});
const message = {
  openDirect: true,
  pages: ['Look up', 'Dig here'].map((text, page) => ({ page, message: { en: text } })),
};
const { group } = new TestGame({
  quiz: {
    actions: [
      ['askmcquestion', question('First')],
      ['askmcquestion', question('Second')],
      ['sendassignmentmessage', message],
    ],
  },
});

/** Does what a browser's translation does: each text, also those that come later, gives way to elements that hold it. */
function translate(): void {
  const done = new WeakSet<Node>();
  const replace = (text: Text) => {
    if (done.has(text) || !text.data.trim() || text.parentElement?.closest('script, style, title, [translate=no]'))
      return;
    const [outer, inner, translated] = [
      document.createElement('font'),
      document.createElement('font'),
      new Text(text.data),
    ];
    done.add(translated);
    inner.append(translated);
    outer.append(inner);
    text.replaceWith(outer);
  };
  const replaceIn = (node: Node) => {
    const texts = document.createNodeIterator(node, NodeFilter.SHOW_TEXT);
    const found: Text[] = [];
    for (let text = texts.nextNode(); text; text = texts.nextNode()) found.push(text as Text);
    found.forEach(replace);
  };
  new MutationObserver(changes => {
    for (const { target, addedNodes } of changes) for (const node of [target, ...addedNodes]) replaceIn(node);
  }).observe(document, { childList: true, subtree: true, characterData: true });
}

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  await server.transaction(async () => {
    await Groups.update('groupA', stored => void Object.assign(stored, { game: group.game }));
    await Teams.updateMany({ groupId: 'groupA' }, team => void Object.assign(team, gameOfTeam(group)));
  });
  return () => server.close();
});

test('in a page that the browser translates each question shows its own words', async () => {
  const player = { userId: 'playerA', groupId: 'groupA', teamId: 'teamA' };
  const page = await openTeamPhone(server, player);
  await page.addInitScript(translate);
  await page.reload();
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  await button('Settings').waitFor();
  await callAs(server, player.userId, handleEventTriggered, 'groupA', 'teamA', 'quiz');
  const heading = (name: string) => page.getByRole('heading', { name });
  for (const [name, next] of [
    ['First', 'Second title'],
    ['Second', 'Message'],
  ] as const) {
    await heading(`${name} title`).waitFor();
    expect(await page.locator('.details > p').innerText()).toBe(`${name} question`);
    await button(`${name} yes`).tap();
    // Who answers sooner than anybody reads is asked first.
    await button(/^Yes/).or(heading(next)).waitFor();
    if (await button(/^Yes/).isVisible()) await button(/^Yes/).tap();
  }
  await page.getByText('Look up').waitFor();
  await button(/2/).tap();
  await page.getByText('Dig here').waitFor();
  expect(await page.locator('.pagination').innerText()).toMatch(/^1\s/);
});

test('a text that was translated, or marked, is changed, preceded and removed like any other', async () => {
  const page = await openBrowser();
  await page.addInitScript(translate);
  await page.goto(`${server.url}/login`);
  await page.getByRole('button').first().waitFor();
  const shown = await page.evaluate(async () => {
    const line = document.body.appendChild(document.createElement('p'));
    const text = new Text('Bridge');
    const steps = [
      () => line.append(text),
      () => text.replaceData(0, 6, 'Mill'),
      () => line.insertBefore(new Text('The '), text),
      () => line.removeChild(text),
      () => {
        const word = line.appendChild(new Text('Bridge'));
        const mark = line.insertBefore(document.createElement('mark'), word);
        mark.append(word);
        line.insertBefore(new Text('old '), word);
        line.removeChild(word);
      },
    ];
    const seen: (string | null)[] = [];
    for (const step of steps) {
      step();
      await new Promise(resolve => setTimeout(resolve, 50));
      seen.push(line.textContent);
    }
    return seen;
  });
  expect(shown).toEqual(['Bridge', 'Mill', 'The Mill', 'The ', 'The old ']);
});
