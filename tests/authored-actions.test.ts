/*
 * Writes game content through the office's editor and checks what becomes of it, once by playing
 * it on a team's phone and once by reading the stored action. The setup adds bare triggers to an
 * example game type, and the tests then fill them by way of the dialogs. What the editor stores
 * stays with the game type until release copies it to the group and its team, so a test has to
 * finish its edits before it releases and plays. The tests share one server but work on different
 * triggers.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import '#platform/server/client-files.ts';
import type { ActionKind, ActionSettings } from '#model/content/actions.ts';
import type { Trigger } from '#model/content/triggers.ts';
import { gameOfTeam, gameOfType } from '#model/places/copy-model.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { GameTypeEventActions, GameTypeEvents, GameTypeProperties, GameTypes, Groups, Teams } from '#model/registry.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { choose } from './support/choose.ts';
import { exampleTeams } from './support/example-teams.ts';
import { openOfficeDesk } from './support/office-desk.ts';
import { openTeamPhone } from './support/team-phone.ts';

const gameTypeId = 'exampleGame';
/**
 * The path is relative to the directory that the tests run in. Both tests recognise the uploaded
 * picture by the word target in its address, so another file needs other checks.
 */
const picture = 'public/images/target.png';

let server: Server;
let player: { userId: string; groupId: string };
let author: string;
/** The fields that all elements of the game type have. */
let element: Pick<Trigger, 'gameTypeId' | '_groupId' | 'created' | 'lastUpdated' | 'version'>;
beforeAll(async () => {
  server = await testServer({ settings: { public: { features: ['pagedMessage'] } } });
  player = await exampleTeams(server, 'Alpha');
  await server.run(async () => {
    const { user, _groupId } = (await GameTypes.findOne(gameTypeId)) ?? {};
    author = user ?? '';
    element = { gameTypeId, _groupId, created: 1, lastUpdated: 1, version: 1 };
    // Each road adds an amount of its own, so the score tells which one was taken and how often:
    // 10 is right once, 11 would be left and right together, 20 would be right twice.
    const roads = { left: 1, right: 10, home: 100 };
    for (const [seq, _id] of ['tale', 'quiz', 'mail', ...Object.keys(roads)].entries()) {
      const eventType = _id in roads ? 'blank' : 'manual';
      const texts = { eventName: { en: `The ${_id}` }, eventDescription: { en: 'It happens here.' } };
      const trigger = { eventType, ...texts, genericProperties: {} } as const;
      await GameTypeEvents.insert({ ...element, ...trigger, _id, seq: 20 + seq });
    }
    for (const [road, value] of Object.entries(roads)) {
      await act(road, 'changeproperty', { operator: 'sum', value }, 'exampleScore');
    }
  });
  // Vitest runs a function that beforeAll returns once the tests are over.
  return () => server.close();
});

/**
 * Stores an action directly, without the editor. The caller has to be inside server.run, and
 * element must be filled by then, as its fields are spread into the record. The null in
 * nextActions ends the chain after this action. Without a property the spread adds nothing, so
 * neither property nor propertyType is stored.
 */
const act = (gameTypeEventId: string, actionType: ActionKind, genericProperties: ActionSettings, property?: string) =>
  GameTypeEventActions.insert({
    ...element,
    gameTypeEventId,
    actionType,
    genericProperties,
    ...(property && { property, propertyType: 'number' }),
    seq: 0,
    nextActions: { default: null },
  });
const actionsOf = (gameTypeEventId: string) =>
  server.run(() => GameTypeEventActions.find({ gameTypeEventId }, { sort: { seq: 1 } }));

/** Gives the group and its team the game as it is authored now. */
const release = () =>
  server.transaction(async () => {
    const gameType = await GameTypes.findOne(gameTypeId);
    const [properties, triggers, actions] = await Promise.all([
      GameTypeProperties.find({ gameTypeId }),
      GameTypeEvents.find({ gameTypeId }),
      GameTypeEventActions.find({ gameTypeId }),
    ]);
    if (!gameType) throw new Error('The game type is gone.');
    await Groups.update(player.groupId, ({ game }) => {
      Object.assign(game, gameOfType(gameType, { properties, triggers, actions }));
    });
    // The group is read again after its update, so that the team's part is drawn from the new game
    // and not from the one before. One transaction holds both writes, and group and team change
    // together.
    const group = await Groups.findOne(player.groupId);
    if (group) await Teams.update('alpha', team => void Object.assign(team, gameOfTeam(group)));
  });

async function openTrigger(page: Page, name: string): Promise<void> {
  // The name matches as a part of a button's name and may fit several, of which the last is taken.
  // The wait that follows shows that the trigger's actions are open.
  await page.getByRole('button', { name }).last().click();
  await page.getByRole('button', { name: 'New action' }).waitFor();
}

async function newAction(page: Page, kind: string) {
  await page.getByRole('button', { name: 'New action' }).click();
  const dialog = page.getByRole('dialog', { name: 'New action' });
  const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click();
  const write = (field: string, text: string) => dialog.getByRole('textbox', { name: field }).fill(text);
  // The field is looked for inside the form, or inside a narrower part such as one option's group
  // where fields share a name. The options are looked for on the whole page, because the opened
  // list need not lie within the dialog.
  const pick = async (field: string, option: string, within = dialog.locator('form')) => {
    await within.getByRole('combobox', { name: field }).click();
    await page.getByRole('option', { name: option, exact: true }).click();
  };
  await pick('What happens', kind);
  return { dialog, press, write, pick, isDone: () => dialog.waitFor({ state: 'detached' }) };
}

test('a story of three pages, a choice of three ways and a quiz are written, and a team plays them', async () => {
  const desk = await openOfficeDesk(server, author, `/admin/gametype/${gameTypeId}/edit`);
  await desk.getByRole('tab', { name: 'Triggers' }).click();
  await openTrigger(desk, 'The tale');

  const story = await newAction(desk, 'Message as an assignment');
  await story.write('Title', 'Long ago');
  await story.press('Add a page');
  await story.write('Title', 'The end');
  await story.press('Page 1');
  await story.press('Add a page');
  // The end was page 2 until now. The new page goes in after page 1, which is the one on show, and
  // pushes it to page 3. The phone later meets the headings in that order.
  await desk.getByRole('button', { name: 'After this page' }).click();
  await story.write('Title', 'A wolf came');
  await story.write('Text of the link', 'About wolves');
  await story.press('Save');
  await story.dialog.getByText('Enter a full address').waitFor();
  await story.write('Address of a link', 'https://example.com/wolves');
  // This is written while page 2 is on show, yet the phone has the button on page 3: its text
  // belongs to the message as a whole, not to a page.
  await story.write('Text of the button', 'Where to?');
  await story.press('Save');
  await story.isDone();

  await desk.getByRole('button', { name: /^Message as an assignment/ }).click();
  await desk.getByRole('button', { name: 'Page 2' }).click();
  await desk.locator('input[name=image]').setInputFiles(picture);
  await desk.getByRole('button', { name: 'Show the picture' }).waitFor();

  const ways = await newAction(desk, 'Let players choose');
  await ways.write('Question', 'Where do you go?');
  await ways.press('Add an option');
  for (const [i, way] of ['left', 'right', 'home'].entries()) {
    // The dialog begins with two options, so one added option makes three. All have the same field
    // names, and the group keeps each text with its own trigger.
    const option = ways.dialog.getByRole('group', { name: `Option ${i + 1}` });
    await ways.pick('Fires the hidden trigger', `The ${way}`, option);
    await option.getByRole('textbox', { name: 'What players choose' }).fill(`Go ${way}`);
  }
  await ways.press('Save');
  await ways.isDone();

  await openTrigger(desk, 'The quiz');
  await desk.getByRole('switch', { name: 'Quiz' }).check();
  // The field's frame lies over its input.
  await desk.getByRole('combobox', { name: 'What answers change' }).click({ force: true });
  await desk.getByRole('option', { name: 'Points' }).click();
  await desk.keyboard.press('Escape');
  await desk.getByRole('button', { name: 'Save' }).click();
  // The question's dialog is opened after the server has the quiz mode, since its Points fields go
  // with what the quiz was just told to change.
  await expect
    .poll(() => server.run(async () => (await GameTypeEvents.findOne('quiz'))?.genericProperties.eventQuizMode))
    .toBe(true);
  const question = await newAction(desk, 'Multiple-choice question');
  await question.write('Question', 'Who was grandmother?');
  await question.write('Answer A', 'The wolf');
  await question.write('Answer B', 'The hunter');
  await question.pick('Points', '+');
  // Could be read as one and a half or as fifteen hundred, so the dialog has to refuse it and stay
  // open for the correction to 5.
  await question.write('Points: By how much', '1.500');
  await question.press('Save');
  await question.dialog.getByText('without points or commas between thousands').waitFor();
  await question.write('Points: By how much', '5');
  await question.press('Save');
  await question.isDone();

  await release();
  const fire = (trigger: string) =>
    callAs(server, player.userId, handleEventTriggered, player.groupId, 'alpha', trigger);
  const points = () => server.run(async () => (await Teams.findOne('alpha'))?.properties[0]?.value);
  const phone = await openTeamPhone(server, { ...player, teamId: 'alpha' });
  await fire('tale');
  await phone.getByRole('heading', { name: 'Long ago' }).waitFor();
  await phone.getByRole('button', { name: 'On to page 2' }).tap();
  await phone.getByRole('heading', { name: 'A wolf came' }).waitFor();
  await phone.getByText('About wolves').waitFor();
  await phone.locator('img[src*=target]').waitFor();
  await phone.getByRole('button', { name: 'On to page 3' }).tap();
  await phone.getByRole('heading', { name: 'The end' }).waitFor();
  await phone.getByRole('button', { name: 'Where to?' }).tap();
  await choose(phone, 'Go right');
  await expect.poll(points).toBe(10);
  await fire('quiz');
  await choose(phone, 'The wolf');
  // The 10 points of the road are still there, and the right answer adds its 5 once.
  await expect.poll(points).toBe(15);
});

test('an older message becomes one of the newer kinds with its first picture, and loses none of its texts', async () => {
  const message = { en: 'Look up' };
  const link = { linkUrl: { en: 'https://example.com' }, linkText: { en: 'Why' } };
  await server.run(async () => {
    await act('mail', 'sendmessage', { readConfirm: true, title: { en: 'Birds' }, message, ...link });
  });
  const desk = await openOfficeDesk(server, author, `/admin/gametype/${gameTypeId}/edit`);
  await desk.getByRole('tab', { name: 'Triggers' }).click();
  await openTrigger(desk, 'The mail');
  await desk.getByRole('button', { name: /^Message/ }).click();
  await desk.locator('input[name=image]').setInputFiles(picture);
  await desk.getByRole('button', { name: 'Show the picture' }).waitFor();
  // The button that shows the picture has appeared by now, so the upload is through and the action
  // can be read.
  const [stored] = await actionsOf('mail');
  const images = [{ url: expect.stringContaining('target') }];
  // The list of pages has to match in length, so there is exactly one page, and it holds the
  // title, text and link that used to lie directly in the settings. Fields beyond those named here
  // may be present.
  expect(stored).toMatchObject({
    actionType: 'sendassignmentmessage',
    genericProperties: { pages: [{ title: { en: 'Birds' }, message, ...link, images }] },
  });
});
