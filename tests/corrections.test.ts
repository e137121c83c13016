import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { Games, GameTypeEventActions, GameTypes, Groups } from '#model/registry.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { exampleTeams } from './support/example-teams.ts';
import { openOfficeDesk } from './support/office-desk.ts';
import { openTeamPhone } from './support/team-phone.ts';

let server: Server;
let player: Awaited<ReturnType<typeof exampleTeams>>;
beforeAll(async () => {
  server = await testServer();
  player = await exampleTeams(server, 'Alpha');
  return () => server.close();
});

test('an author corrects a question, looks away, comes back, and passes it on to a planned group, which plays it', async () => {
  const gameType = await server.run(() => GameTypes.findOne({}));
  const editor = `/admin/gametype/${gameType?._id}/edit`;
  const page = await openOfficeDesk(server, gameType?.user ?? '', editor);
  const tab = (name: string) => page.getByRole('tab', { name }).click();
  const open = (name: string) => page.getByRole('button', { name }).last().click();
  const unsaved = page.getByRole('status').filter({ hasText: 'Not saved' });
  const description = page.getByRole('textbox', { name: 'Description' });
  const question = page.getByRole('textbox', { name: 'Question', exact: true });
  const openQuestion = async () => {
    await tab('Triggers');
    await open('The old tree');
    await open('Multiple-choice question');
  };
  const wrong = 'Which of these never grew in a garden?';
  const right = 'Which of these can fly?';

  await description.fill('Three riddles in the park.');
  await openQuestion();
  await question.fill(right);
  await open('New action');
  await page.getByRole('dialog').getByRole('textbox', { name: 'Value' }).fill('7');
  await page.keyboard.press('Escape');
  await page.locator('button:focus', { hasText: 'New action' }).waitFor();
  await open('The pond');
  await openQuestion();
  expect(await question.inputValue()).toBe(right);

  // A colleague writes in another field of the same question meanwhile.
  await page.getByRole('link', { name: 'Locations' }).first().click();
  await page.getByRole('heading', { name: 'Locations' }).waitFor();
  await server.run(async () => {
    await GameTypeEventActions.update({ gameTypeEventId: 'exampleTree', actionType: 'askmcquestion' }, action => {
      Object.assign(action.genericProperties.answerC ?? {}, { en: 'A bat' });
    });
  });
  await page.goto(server.url + editor);
  await expect.poll(() => description.inputValue()).toBe('Three riddles in the park.');
  await unsaved.getByRole('button', { name: 'Discard' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Discard' }).click();
  await unsaved.waitFor({ state: 'detached' });
  expect(await description.inputValue()).toBe(gameType?.gameTypeDescription?.en);

  await openQuestion();
  expect([await question.inputValue(), await page.getByRole('textbox', { name: 'Answer C' }).inputValue()]).toEqual([
    right,
    'A bat',
  ]);
  await page.getByRole('button', { name: 'Save' }).last().click();
  await unsaved.waitFor({ state: 'detached' });
  await open('New action');
  expect(await page.getByRole('dialog').getByRole('textbox', { name: 'Value' }).inputValue()).toBe('7');
  await page.keyboard.press('Escape');
  await page.getByRole('tab', { name: 'Triggers Not saved' }).waitFor();

  // The author gives the change to the Location first, and forgets its group.
  const push = async () => {
    await page.getByRole('button', { name: 'Pass changes on' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Continue' }).click();
  };
  const askedAt = (game: { actions: { genericProperties: { question?: Record<string, string> } }[] } | undefined) =>
    game?.actions.map(({ genericProperties }) => genericProperties.question?.en).filter(text => text === right).length;
  await page.getByRole('link', { name: 'Pass them on' }).click();
  await page.getByRole('checkbox', { name: 'Pass on as well: Actions (Texts, answers and media)' }).check();
  await push();
  await page.getByRole('dialog', { name: 'Passed on, but not everything' }).waitFor();
  await page
    .getByText(/^Planned groups without the latest changes: 1\. .*“Their groups too” and “Pass on as well”/)
    .waitFor();
  await page.getByRole('button', { name: 'Close' }).click();
  expect(askedAt(await server.run(() => Games.findOne({})))).toBe(1);
  expect(askedAt((await server.run(() => Groups.findOne(player.groupId)))?.game)).toBe(0);

  await expect.poll(() => page.getByRole('checkbox', { name: 'Their groups too' }).isChecked()).toBe(true);
  await push();
  await page.getByText(/tick “Pass on as well”\. Planned groups without the latest changes: 1\. /).waitFor();
  await page.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('checkbox', { name: /^Pass on as well/ }).check();
  await push();
  await page.getByRole('dialog', { name: 'Done: the chosen locations and groups have the changes.' }).waitFor();
  await page.getByRole('button', { name: 'Close' }).click();
  await page.getByText('Nothing to pass on').first().waitFor();

  await page.getByRole('link', { name: 'Back' }).click();
  await tab('Triggers');
  await open('The old tree');
  await open('Change a property');
  const stale = page.getByRole('link', { name: 'Pass them on' });
  expect(await stale.count()).toBe(0);
  await page.getByRole('textbox', { name: 'Value' }).last().fill('11');
  await page.getByRole('button', { name: 'Save' }).last().click();
  await stale.waitFor();

  // The group has begun meanwhile: it gets the new value when the author says so.
  await server.run(() => Groups.update(player.groupId, group => void Object.assign(group, { activated: true })));
  await stale.click();
  await push();
  const partly = page.getByRole('dialog', { name: 'Passed on, but not everything' });
  await partly.getByText(/^Groups that play without the latest changes: 1 \(.+\)\. .*“Their groups too”/).waitFor();
  await page.getByRole('button', { name: 'Close' }).click();
  await partly.waitFor({ state: 'detached' });
  const toGroups = page.getByRole('checkbox', { name: 'Their groups too' });
  await toGroups.waitFor();
  expect(await toGroups.isChecked()).toBe(false);
  await toGroups.check();
  await push();
  await page.getByRole('dialog', { name: 'Done: the chosen locations and groups have the changes.' }).waitFor();
  await page.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('link', { name: 'Back' }).click();

  await tab('Settings');
  await description.fill('Three riddles.');
  await unsaved.waitFor();
  await page.getByRole('button', { name: 'Settings and more' }).click();
  await page.getByRole('link', { name: 'Log out' }).click();
  await expect.poll(() => page.evaluate(() => localStorage['login-state'])).toBeUndefined();

  const phone = await openTeamPhone(server, { ...player, teamId: 'alpha' });
  await callAs(server, player.userId, handleEventTriggered, player.groupId, 'alpha', 'exampleTree');
  await phone.getByText(right).waitFor();
  expect(await phone.getByText(wrong).count()).toBe(0);
  await phone.getByText('A bat').waitFor();
});
