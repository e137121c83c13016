/*
 * Runs the operations on actions as signed-in users against a test server and reads back what was
 * stored. The first suite repeats on several stores and checks that a trigger's actions stay one
 * unbroken chain, even under simultaneous changes. The second uses one server and checks how
 * settings, targets and copies are converted, refused or kept. Tests within a suite share its
 * data, so their order matters and some clear the triggers before they start.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { stores } from '#tests/support/stores.ts';
import '../all.server.ts';
import { makeWorld } from '../testing/world.server.ts';
import { changeAction, findAction } from './action-home.ts';
import {
  addGameTypeEventAction,
  changeGameTypeEventActionSequence,
  duplicateGameTypeEventAction,
  removeActionsForEvent,
  removeGameTypeEventAction,
  updateGameAction,
  updateGameTypeEventAction,
  updateGroupGameAction,
} from './action-operations.ts';
import { type Action, type ActionKind, type ActionSettings, GameTypeEventActions } from './actions.ts';
import { action, trigger } from './sample-game.ts';
import { GameTypeEvents, type TriggerSettings } from './triggers.ts';

/**
 * Both suites insert a trigger 'chain' on their own server, so this place is valid in either.
 */
const place = { gameTypeId: 'typeA', gameTypeEventId: 'chain' };

describe.each(stores)('on $store', ({ open }) => {
  let server: Server;
  beforeAll(async () => {
    server = await testServer({ driver: await open() });
    await makeWorld(server);
    // The group is given by hand here, as this runs outside a partition; the second suite inserts
    // within 'acme' and leaves it out.
    await server.run(() =>
      GameTypeEvents.insert({ ...trigger('chain', 'blank'), gameTypeId: 'typeA', _groupId: 'acme' }),
    );
  });
  afterAll(() => server.close());

  const add = (en = '') =>
    callAs(server, 'adminA', addGameTypeEventAction, {
      ...place,
      actionType: 'sendchatmessage',
      genericProperties: { message: { en } },
    });

  /** The actions as play walks them; the order that editors show has to be the same. */
  async function walk() {
    const actions = await server.run(() =>
      GameTypeEventActions.find({ gameTypeEventId: 'chain' }, { sort: { seq: 1 } }),
    );
    // The positions count from 0 without gaps or duplicates.
    expect(actions.map(({ seq }) => seq)).toEqual(actions.map((_, i) => i));
    // Three actions a, b, c must point to b, c and null. Checking this beside seq catches a change
    // that updates one of the two and forgets the other.
    expect(actions.map(({ nextActions }) => nextActions.default)).toEqual(
      actions.map((_, i) => actions[i + 1]?._id ?? null),
    );
    return actions.map(({ _id, genericProperties }) => ({ _id, text: genericProperties.message?.en }));
  }
  // Goes through walk, so comparing the texts checks the whole chain as well.
  const texts = async () => (await walk()).map(({ text }) => text).join('');

  test('actions follow each other, in a new order and without one of them', async () => {
    // One call is awaited before the next starts, which fixes the order as A, B, C.
    for (const text of ['A', 'B', 'C']) await add(text);
    const [a, b, c] = (await walk()).map(({ _id }) => _id) as [string, string, string];
    expect(await callAs(server, 'adminA', changeGameTypeEventActionSequence, [c, a, b])).toBe('ok');
    expect(await texts()).toBe('CAB');
    // An id that no action has is passed over and leaves no gap. C isn't named in the list and
    // ends up behind those that are.
    await callAs(server, 'root', changeGameTypeEventActionSequence, [a, 'gone', b]);
    expect(await texts()).toBe('ABC');
    await callAs(server, 'adminA', removeGameTypeEventAction, b);
    expect(await texts()).toBe('AC');
    // Leaves the trigger empty, which the next test relies on for its count of letters.
    await callAs(server, 'adminA', removeActionsForEvent, 'chain');
    expect(await texts()).toBe('');
  });

  test('whatever many authors do at the same moment, the chain stays whole', async () => {
    for (const text of ['A', 'B', 'C', 'D', 'E', 'F']) await add(text);
    const ids = (await walk()).map(({ _id }) => _id);
    // The empty defaults satisfy the type checker; six actions were just added, so the four ids
    // exist.
    const [a = '', b = '', c = '', d = ''] = ids;
    // The calls start together, and a single rejection would fail the test. Both new sequences
    // name actions that may be removed before their turn comes.
    await Promise.all([
      add('x'),
      callAs(server, 'adminA', removeGameTypeEventAction, a),
      callAs(server, 'adminA', changeGameTypeEventActionSequence, ids.toReversed()),
      add('x'),
      callAs(server, 'root', removeGameTypeEventAction, c),
      callAs(server, 'adminA', duplicateGameTypeEventAction, 'typeA', d, ['chain']),
      callAs(server, 'root', changeGameTypeEventActionSequence, [...ids.slice(3), ...ids.slice(0, 3)]),
      add('x'),
      callAs(server, 'adminA', removeGameTypeEventAction, b),
      add('x'),
    ]);
    // A, B and C are removed, D is there twice through its copy, E and F stay, and four x are
    // added. The order depends on which call came first, so the letters are sorted; capitals sort
    // before x.
    expect([...(await texts())].toSorted().join('')).toBe('DDEFxxxx');
  });
});

describe('what authors store', () => {
  let server: Server;
  // Direct inserts go through this, so that they happen within the partition 'acme'.
  const inAcme = (work: () => Promise<unknown>) => server.run(work, { partition: 'acme' });
  beforeAll(async () => {
    server = await testServer();
    await makeWorld(server);
    await inAcme(async () => {
      for (const [seq, placement] of [
        'manual',
        'user',
        'random_login',
        'manual',
        'manual',
        'manual',
        'manual',
      ].entries()) {
        // spot1 is placed by 'user' and spot2 by 'random_login'; spot0 and spot3 to spot6 are
        // 'manual'.
        const settings = { eventPlacement: placement } as TriggerSettings;
        await GameTypeEvents.insert({
          ...trigger(`spot${seq}`, 'latlng', settings),
          gameTypeId: 'typeA',
          seq: seq + 1,
        });
      }
      // The quiz is about coins alone, which decides below what a copied question may keep.
      const quiz = { eventQuizMode: true, eventQuizModeProperties: ['coins'] };
      await GameTypeEvents.insert({ ...trigger('quiz', 'blank', quiz), gameTypeId: 'typeA' });
      await GameTypeEvents.insert({ ...trigger('chain', 'blank'), gameTypeId: 'typeA' });
    });
  });
  afterAll(() => server.close());

  const actionsOf = (gameTypeEventId: string) =>
    server.run(() => GameTypeEventActions.find({ gameTypeEventId }, { sort: { seq: 1 } }));

  test('"all" makes an action for each place that the kind can change, up to a refusal', async () => {
    const all = (actionType: ActionKind, genericProperties: ActionSettings) =>
      callAs(server, 'root', addGameTypeEventAction, {
        ...place,
        actionType,
        targetEventId: ['all'],
        genericProperties,
      });
    await all('placeuserlatlng', {});
    // The refusal comes partway through the places, and the actions made before it stay stored.
    await expect(all('changelatlngvisible', { value: 'true', appliesTo: 'group' })).rejects.toMatchObject({
      code: 302,
    });
    const actions = await actionsOf('chain');
    // The first call made the action for spot1, the one place of a user. The second made those for
    // triggerA, spot0, spot2 and spot3 before it was refused, so spot4 to spot6 have none.
    expect(actions.map(({ targetEventId }) => targetEventId)).toEqual(['spot1', 'triggerA', 'spot0', 'spot2', 'spot3']);
    // The text 'true' from the form is stored as a boolean.
    expect(actions.at(-1)).toMatchObject({ genericProperties: { value: true }, _groupId: ['acme', 'TrovelRoot'] });
  });

  test('a form replaces the settings but not the media, and an older message becomes one of today’s', async () => {
    const image = { url: 'a.png' };
    const _id = 'older';
    // Inserted directly, past the operations, to have an action of the older kind 'sendmessage' in
    // the store.
    await inAcme(() =>
      GameTypeEventActions.insert(
        action(_id, ['quiz', 0, null], 'sendmessage', { image, silent: true }, { gameTypeId: 'typeA' }),
      ),
    );
    // The empty image doesn't count as filled, so the stored picture must survive, while the title
    // is new.
    const genericProperties = { title: { en: 'Hi' }, image: {} };
    expect(
      await callAs(server, 'adminA', updateGameTypeEventAction, _id, { genericProperties }, 'sendchatmessage'),
    ).toBe(_id);
    expect(await actionsOf('quiz')).toMatchObject([
      { actionType: 'sendchatmessage', genericProperties: { title: { en: 'Hi' }, image }, version: 2 },
    ]);
    // toMatchObject tolerates additional properties, so the loss of a setting that the form leaves
    // out needs a check of its own.
    expect((await actionsOf('quiz'))[0]?.genericProperties.silent).toBeUndefined();
  });

  test('a check of a property is copied to all triggers but quizzes', async () => {
    const check = { actionType: 'checkproperty', property: 'scoreA', propertyType: 'number' } as const;
    // Earlier tests left actions on both triggers; without this the positions below would be off.
    await server.run(() => GameTypeEventActions.remove({ gameTypeEventId: { in: ['chain', 'quiz'] } }));
    await callAs(server, 'adminA', addGameTypeEventAction, { ...place, ...check, genericProperties: { value: '+5' } });
    const [added] = await actionsOf('chain');
    // The quiz is skipped without an error, and the copy for the other trigger is still made.
    await callAs(server, 'adminA', duplicateGameTypeEventAction, 'typeA', added?._id ?? '', ['quiz', 'chain']);
    expect(await actionsOf('quiz')).toEqual([]);
    // The number type turns '+5' into 5. The copy follows the original at position 1 with its
    // property and type.
    expect(await actionsOf('chain')).toMatchObject([{ genericProperties: { value: 5 } }, { ...check, seq: 1 }]);
  });

  test('nothing is added that names what the game no longer has; a copy of what is stored keeps it', async () => {
    await server.run(() => GameTypeEventActions.remove({ gameTypeEventId: { in: ['chain', 'quiz'] } }));
    // Its target exists, so the last case below can be refused for its second option alone.
    const choice = { key: { en: 'Left' }, targetEventId: 'quiz' };
    const gone: Partial<Action>[] = [
      { actionType: 'changeproperty', property: 'gone' },
      { actionType: 'fireblank', targetEventId: 'gone' },
      { actionType: 'fireblank', targetEventId: 'triggerB' },
      { actionType: 'askphoto', genericProperties: { errorEventId: 'gone' } },
      { actionType: 'choicepicker', genericProperties: { options: [choice, { ...choice, targetEventId: 'gone' }] } },
    ];
    for (const one of gone) {
      // The case is spread last, so its own genericProperties replace the empty ones.
      const add = callAs(server, 'adminA', addGameTypeEventAction, {
        ...place,
        genericProperties: {},
        ...one,
      } as never);
      // The case is given as the message, to tell which one failed.
      await expect(add, JSON.stringify(one)).rejects.toMatchObject({ code: 302 });
    }
    const settings = { errorMessageSetting: 'blank', errorEventId: 'gone' } as const;
    // Adding this through the operation would be refused, as the cases above show, so it is put
    // into the store directly.
    await inAcme(() =>
      GameTypeEventActions.insert(action('wrong', ['chain', 0, null], 'askphoto', settings, { gameTypeId: 'typeA' })),
    );
    await callAs(server, 'adminA', duplicateGameTypeEventAction, 'typeA', 'wrong', ['chain', 'quiz']);
    // The original stands at index 0, its copy at 1, with the missing target still in its
    // settings.
    expect((await actionsOf('chain'))[1]?.genericProperties).toMatchObject(settings);
    // The answers of a quiz fire nothing when they are wrong: it couldn't be saved with such a setting.
    expect((await actionsOf('quiz'))[0]?.genericProperties).not.toHaveProperty('errorEventId');
  });

  test('an action that only another version knows is copied like any other', async () => {
    const place = { gameTypeId: 'typeA' };
    await server.run(() => GameTypeEventActions.remove({ gameTypeEventId: 'chain' }));
    // The cast lets a kind through that the types don't know.
    await inAcme(() =>
      GameTypeEventActions.insert(action('rain', ['chain', 0, null], 'changeweather' as never, {}, place)),
    );
    await callAs(server, 'adminA', duplicateGameTypeEventAction, 'typeA', 'rain', ['chain']);
    expect((await actionsOf('chain')).map(({ actionType }) => actionType)).toEqual(['changeweather', 'changeweather']);
  });

  test('the copy of a question counts in a quiz for what that quiz is about', async () => {
    const five = { operator: 'sum', value: 5 } as const;
    // The question counts for score and coins. The quiz knows coins alone, so score must be gone
    // from the copy.
    const settings = { quizModePropertiesWithValues: { score: five, coins: five } };
    await server.run(() => GameTypeEventActions.remove({ gameTypeEventId: { in: ['chain', 'quiz'] } }));
    await inAcme(() =>
      GameTypeEventActions.insert(action('ask', ['chain', 0, null], 'askphoto', settings, { gameTypeId: 'typeA' })),
    );
    await callAs(server, 'adminA', duplicateGameTypeEventAction, 'typeA', 'ask', ['quiz']);
    const [copy] = await actionsOf('quiz');
    expect(copy?.genericProperties.quizModePropertiesWithValues).toEqual({ coins: five });
  });

  test.each([
    [updateGameAction, { level: 'location', _id: 'locationA' }],
    [updateGroupGameAction, { level: 'group', _id: 'groupA' }],
  ] as const)('a copy takes the form alone, its value in the type of the property', async (update, home) => {
    // The form brings no property type, so the copy needs one of its own for '+5' to become the
    // number 5.
    await server.run(() =>
      changeAction(home, 'questionA', copy => {
        copy.propertyType = 'number';
      }),
    );
    const form = { genericProperties: { value: '+5' } };
    expect(await callAs(server, 'colleagueA', update, home._id, 'questionA', form)).toBe(1);
    const copy = await server.run(() => findAction(home, 'questionA'));
    expect(copy).toMatchObject({ genericProperties: { value: 5 }, version: 1 });
  });
});
