/*
 * Drives the editor of trigger actions in a browser and then reads the collections on the server
 * to see what was stored. One example is made for the whole file, and the actions and the property
 * that a test adds stay there for those after it. For that reason the checks look at the end of a
 * trigger's list, at a list taken beforehand or at an action of a certain kind, not at fixed
 * totals. The last two tests go on to the copies that a Location has of these actions, which can
 * be changed on their own or receive a change from the game type.
 */
import { beforeAll, expect, test } from 'vitest';
import { eventually } from './support/eventually.ts';
import '#model/all.server.ts';
import type { ActionKind } from '#model/content/actions.ts';
import { makeExample } from '#model/example/example-customer.server.ts';
import { Games, GameTypeEventActions, GameTypeProperties, GameTypes } from '#model/registry.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { callNamedAs, testServer } from '#platform/server/testing.ts';
import { openOfficeDesk } from './support/office-desk.ts';

let server: Server;
/**
 * The `user` is the one as whom the tests open the office and call the server.
 */
let gameType: { _id: string; user?: string };
beforeAll(async () => {
  server = await testServer();
  gameType = await server.run(async () => {
    await makeExample();
    // The empty filter takes whichever game type is found, which is enough while the example is
    // all that the database holds.
    return (await GameTypes.findOne({})) ?? { _id: '' };
  });
  return () => server.close();
});

/**
 * Sorted by `seq`, so that `at(-1)` is the last action of the trigger and positions can be
 * compared.
 */
const actionsOf = (gameTypeEventId: string) =>
  server.run(() => GameTypeEventActions.find({ gameTypeEventId }, { sort: { seq: 1 } }));
const kindsOf = async (triggerId: string) => (await actionsOf(triggerId)).map(({ actionType }) => actionType);

test('a question in two languages, with further tries and a trigger for a wrong answer, finds its place and is copied', async () => {
  const page = await openOfficeDesk(server, gameType.user ?? '', `/admin/gametype/${gameType._id}/edit`);
  await page.getByRole('tab', { name: 'Triggers' }).click();
  await page.getByRole('button', { name: 'The old tree' }).last().click();
  await page.getByRole('button', { name: 'New action' }).click();

  const dialog = page.getByRole('dialog', { name: 'New action' });
  // The field is sought inside the dialog but the option on the whole page, so a list that is
  // drawn outside the dialog's element is found too.
  const pick = async (field: string, option: string) => {
    await dialog.getByRole('combobox', { name: field }).click();
    await page.getByRole('option', { name: option }).click();
  };
  const save = dialog.getByRole('button', { name: 'Save' });
  // An opening dialog takes the focus for itself first, and Enter would go there.
  await dialog.locator(':focus').waitFor();
  await dialog.getByRole('combobox', { name: 'What happens' }).fill('open question');
  await page.keyboard.press('Enter');
  await dialog.getByRole('textbox', { name: 'Question' }).fill('What is carved here?');
  // Saves too early on purpose: the answer is still empty, so the dialog has to stay open and say
  // so.
  await save.click();
  await dialog.getByText('Enter the right answer in this language.').waitFor();
  await dialog.getByRole('textbox', { name: 'Answer' }).fill('7314');
  await dialog.getByRole('button', { name: 'Nederlands' }).click();
  await dialog.getByRole('textbox', { name: 'Question' }).fill('Wat is hier gekerfd?');
  await dialog.getByRole('textbox', { name: 'Answer' }).fill('zeven');
  await dialog.getByRole('switch', { name: 'Another try' }).check();
  // The labels become plain numbers in the store: `2 ×` is kept as 2 and `90 seconds` as 90.
  await pick('Further tries', '2 ×');
  await pick('Wait before the next one', '90 seconds');
  // This one choice ends up in two settings: `errorMessageSetting` becomes `blank`, and the
  // trigger picked next goes into `errorEventId`.
  await pick('After a failure, the team sees', 'Nothing, but a hidden trigger is fired');
  await pick('Hidden trigger', 'In de schuur');
  await save.click();
  // The dialog leaves the page once the action is saved, so the store is read only after that.
  await dialog.waitFor({ state: 'detached' });
  const [question] = (await actionsOf('exampleTree')).slice(-1);
  // Nobody typed in `answerDetails`: it is derived from the answer of each language. `7314` has 4
  // characters, all of them digits, while `zeven` has 5 and no digit, so the two languages differ
  // in both values.
  expect(question?.genericProperties).toMatchObject({
    question: { en: 'What is carved here?', nl: 'Wat is hier gekerfd?' },
    answer: { en: '7314', nl: 'zeven' },
    answerDetails: { en: { answerLength: 4, numeric: true }, nl: { answerLength: 5, numeric: false } },
    retryAllowed: true,
    retryLimit: 2,
    retryTimeout: 90,
    errorMessageSetting: 'blank',
    errorEventId: 'exampleInside',
  });

  await page.getByRole('button', { name: 'Move Open question' }).focus();
  // Space picks the question up and each arrow moves it one place. It was added at the end, so it
  // starts at place 5, and two steps up bring it to place 3.
  for (const [key, place] of [
    ['Space', 5],
    ['ArrowUp', 4],
    ['ArrowUp', 3],
  ] as const) {
    const told = page.getByText(`Open question: place ${place}`);
    // The list listens to arrows a moment after it has told that the question is picked up: who is quicker presses again.
    await eventually(async () => {
      await page.keyboard.press(key);
      // `attached` is enough, because an announcement that is meant for screen readers need not be
      // visible.
      await told.waitFor({ state: 'attached', timeout: 5000 });
    });
  }
  // The second Space puts the question down. Storing the new order takes its own time, which is
  // why the next check is repeated.
  await page.keyboard.press('Space');
  // Place 3 of 5 has two actions behind it, which makes it the third from the end.
  await eventually(async () => expect((await kindsOf('exampleTree')).at(-3)).toBe('askopenquestion'));

  // Taken before the copy is made, so the comparison below can demand exactly one more action, at
  // the end, whatever the example put there.
  const before = await kindsOf('examplePond');
  // The `^` keeps out the button `Move Open question`, whose name contains the same words.
  await page.getByRole('button', { name: /^Open question/ }).click();
  // A copy has what the form says, not what was stored before.
  await page.getByRole('textbox', { name: 'Title' }).fill('Het hart');
  await page.getByRole('button', { name: 'Copy' }).click();
  // Saving here leads straight on to the copying, so `Copy` isn't clicked a second time.
  await page.getByRole('dialog', { name: 'You have unsaved changes' }).getByRole('button', { name: 'Save' }).click();
  const copying = page.getByRole('dialog', { name: 'Make a copy' });
  await copying.locator(':focus').waitFor();
  // The chosen triggers already lie over the field.
  await copying.getByRole('combobox').press('ArrowDown');
  await page.getByRole('option', { name: 'De vijver' }).click();
  // Closes the list of triggers, which can take more than one choice and lies over the dialog. The
  // dialog itself must stay open for the next click.
  await page.keyboard.press('Escape');
  await copying.getByRole('button', { name: 'Make a copy' }).click();
  await copying.waitFor({ state: 'detached' });
  expect(await kindsOf('examplePond')).toEqual([...before, 'askopenquestion']);
  // The title is stored under `nl` alone, as the editor was still set to the language chosen while
  // the question was made.
  expect((await actionsOf('examplePond')).at(-1)?.genericProperties.title).toEqual({ nl: 'Het hart' });
});

test('each setting within a setting of stored actions can be changed', async () => {
  const target = { targetEventId: 'exampleInside' };
  const sound = { url: `${server.url}/sounds/left.mp3` };
  const text = { en: 'Stored', nl: 'Bewaard' };
  // One action for each kind, all with settings that lie inside others: a list of options, a range
  // of numbers, and pages. They are stored through the server's method and not through the form,
  // so that the form has to begin with values it didn't write itself.
  const stored = {
    choicepicker: {
      question: text,
      sound,
      options: [
        { ...target, key: { en: 'Left' } },
        { ...target, key: { en: 'Go' } },
      ],
      defaultOption: null,
    },
    askphoto: {
      question: text,
      manualCheck: true,
      manualCheckMode: 'propertyAward',
      propertyAwardProperty: 'exampleScore',
      propertyAwardRange: { min: 1, max: 5, step: 1 },
    },
    sendassignmentmessage: { pages: [{ page: 1, title: text, message: text, sound }] },
  } as const;
  const home = { gameTypeId: gameType._id, gameTypeEventId: 'exampleDoor' };
  for (const [kind, genericProperties] of Object.entries(stored)) {
    // `Object.entries` gives its keys as plain strings, hence the cast.
    const action = { ...home, actionType: kind as ActionKind, genericProperties };
    await callNamedAs(server, gameType.user ?? '', 'addGameTypeEventAction', action);
  }

  const page = await openOfficeDesk(server, gameType.user ?? '', `/admin/gametype/${gameType._id}/edit`);
  await page.getByRole('tab', { name: 'Triggers' }).click();
  await page.getByRole('button', { name: 'The shed door' }).last().click();
  // Several fields can share a name, like the options of a choice. `first()` and `last()` tell
  // them apart.
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });
  const pick = async (name: string, option: string) => {
    await page.getByRole('combobox', { name }).click();
    // Without `exact`, the option `5` would also match every other option with a 5 in its name.
    await page.getByRole('option', { name: option, exact: true }).click();
  };
  // Clicks Save and polls until the first action of this kind holds the given settings.
  // `toMatchObject` ignores settings that aren't listed, but an array must have the same length.
  const saved = async (kind: ActionKind, settings: object) => {
    await page.getByRole('button', { name: 'Save' }).last().click();
    const settingsOf = async () =>
      (await actionsOf('exampleDoor')).find(({ actionType }) => actionType === kind)?.genericProperties;
    await expect.poll(settingsOf).toMatchObject(settings);
  };
  // Looked up at each use, so it finds the switch of whichever action is open: first the choice,
  // later the message.
  const repeats = page.getByRole('switch', { name: 'Repeats until the page closes' });

  await page.getByRole('button', { name: /^Let players choose/ }).click();
  await repeats.check();
  await field('What players choose').last().fill('Right');
  await pick('When the time is up', 'Inside the shed');
  await page.getByRole('button', { name: 'Nederlands' }).last().click();
  await field('What players choose').first().fill('Links');
  await field('What players choose').last().fill('Weg');
  const options = [{ key: { en: 'Left', nl: 'Links' } }, { key: { en: 'Right', nl: 'Weg' } }];
  // The stored choice had no `soundConfig`. Turning on the repeat creates it, with `controls` set
  // although nobody touched that. `defaultOption` goes from null to the chosen trigger.
  await saved('choicepicker', { soundConfig: { loop: true, controls: true }, defaultOption: target, options });
  // A stored option can be changed like a new one.
  await field('What players choose').last().fill('Rechts');
  await saved('choicepicker', { options: [options[0], { key: { en: 'Right', nl: 'Rechts' } }] });

  await page.getByRole('button', { name: /^Photo assignment/ }).click();
  // The stored range runs from 1 to 5 in steps of 1. The new one, 5 to 20, is three steps of 5, so
  // range and step fit together.
  await field('Min.').fill('5');
  await field('Max.').fill('20');
  await pick('In steps of', '5');
  await saved('askphoto', { propertyAwardRange: { min: 5, max: 20, step: 5 } });

  await page.getByRole('button', { name: /^Message as an/ }).click();
  await field('Title').fill('Nieuw');
  await repeats.check();
  // Dutch is still the chosen language from the first form, so `Nieuw` takes the place of
  // `Bewaard` and the English title stays.
  await saved('sendassignmentmessage', {
    pages: [{ title: { en: 'Stored', nl: 'Nieuw' }, soundConfig: { loop: true } }],
  });
});

test('a change of a property that was begun keeps its property when another one comes first', async () => {
  const page = await openOfficeDesk(server, gameType.user ?? '', `/admin/gametype/${gameType._id}/edit`);
  const open = async () => {
    await page.getByRole('tab', { name: 'Triggers' }).click();
    await page.getByRole('button', { name: 'The pond' }).last().click();
    await page.getByRole('button', { name: 'New action' }).click();
    return page.getByRole('dialog', { name: 'New action' });
  };
  // No property is chosen here. The form begins with the first one by `seq`, and the last check
  // expects exactly that one.
  await (await open()).getByRole('textbox', { name: 'Value' }).fill('5');
  // Waits until the page has noticed the value, as only then is there a draft that the reload can
  // bring back.
  await page.getByRole('status').filter({ hasText: 'Not saved' }).waitFor();
  // Another tab that writes at the same moment can leave the draft out.
  await page.evaluate(() => localStorage.removeItem('login-state'));
  const [first] = await server.run(() => GameTypeProperties.find({ gameTypeId: gameType._id }, { sort: { seq: 1 } }));
  if (!first) throw new Error('The example has no property.');
  // The copy has another id and type, and its `seq` of -1 puts it in front. A form that simply
  // took the first property again would now save `word`.
  await server.run(() => GameTypeProperties.insert({ ...first, _id: 'word', propertyType: 'string', seq: -1 }));
  await page.reload();
  const dialog = await open();
  // Nothing is filled in again, so the 5 must come from the draft.
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.waitFor({ state: 'detached' });
  expect((await actionsOf('examplePond')).at(-1)).toMatchObject({
    property: first._id,
    genericProperties: { operator: 'sum', value: 5 },
  });
});

test('a Location changes its own copy of a question, and the game type keeps its text', async () => {
  const page = await openOfficeDesk(server, gameType.user ?? '', '/admin/game/rollout/exampleLocation/edit');
  await page.getByRole('button', { name: 'Edit actions: The old tree' }).click();
  await page.getByRole('button', { name: /^Multiple-choice question/ }).click();
  const question = page.getByRole('textbox', { name: 'Question' });
  const own = 'Which of these never grew in our park?';
  await question.fill(own);
  await page.getByRole('button', { name: 'Save' }).last().click();
  await page.getByText('Saved', { exact: true }).waitFor();
  // `count()` doesn't wait for anything, so it is asked only after `Saved` has appeared. A
  // Location's own action offers no copying.
  expect(await page.getByRole('button', { name: 'Copy', exact: true }).count()).toBe(0);

  const location = await server.run(() => Games.findOne('exampleLocation'));
  const copy = location?.actions.find(({ actionType }) => actionType === 'askmcquestion');
  // A Location's copy keeps the `_id` of the action it was made from, which is how the original is
  // found.
  const original = await server.run(() => GameTypeEventActions.findOne(copy?._id ?? ''));
  // Spreading the original brings in its other languages, so nothing but the English text may
  // differ.
  expect(copy?.genericProperties.question).toEqual({ ...original?.genericProperties.question, en: own });
  // Needed beside the line above: had the new text gone into the original too, both sides there
  // would still agree.
  expect(original?.genericProperties.question?.en).not.toBe(own);

  // A group's copy of the game has a form of its own.
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: /^Edit the game of this group alone/ }).click();
  await page.getByRole('button', { name: 'Edit actions: The old tree' }).click();
  await page.getByText('Example group').last().waitFor();
  // This fails when there are two such buttons.
  await page.getByRole('button', { name: 'Name and description' }).waitFor();
});

test('a change of one action is passed on to the Locations that have it', async () => {
  const page = await openOfficeDesk(server, gameType.user ?? '', `/admin/gametype/${gameType._id}/edit`);
  await page.getByRole('tab', { name: 'Triggers' }).click();
  await page.getByRole('button', { name: 'The pond' }).last().click();
  // The pond can have several such actions, as an earlier test adds one at its end. `first()`
  // settles on one of them.
  await page
    .getByRole('button', { name: /^Change a property/ })
    .first()
    .click();
  await page.getByRole('textbox', { name: 'Value' }).fill('25');
  await page.getByRole('button', { name: 'Save' }).last().click();
  // Saving changes the game type alone. Its Locations get the new value only through this separate
  // step.
  await page.getByRole('button', { name: 'Pass this action on to locations' }).click();
  await page.getByRole('button', { name: 'Pass it on' }).click();
  // The group that is planned there still has the old value: the author is led to where it gets the new one.
  const partly = page.getByRole('dialog', { name: 'Passed on, but not everything' });
  await partly.getByText('Planned groups without the latest changes: 1.').waitFor();
  await partly.getByRole('button', { name: 'Pass them on' }).click();
  await page.getByRole('checkbox', { name: 'Their groups too' }).waitFor();
  const location = await server.run(() => Games.findOne('exampleLocation'));
  // A Location keeps the actions of all its triggers in one list, so those of the pond are picked
  // out first. Other actions there have values of their own, hence `toContain`.
  const copies = location?.actions.filter(({ gameTypeEventId }) => gameTypeEventId === 'examplePond') ?? [];
  expect(copies.map(({ genericProperties }) => genericProperties.value)).toContain(25);
});
