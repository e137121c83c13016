import { setTimeout } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import '../all.server.ts';
import { makeWorld } from '../testing/world.server.ts';
import { GameTypeEventActions } from './actions.ts';
import { elementsOfType } from './elements.ts';
import { GameTypeProperties, type Property } from './properties.ts';
import { addGameTypeProperty, removeGameTypeProperty, updateGameTypeProperty } from './property-operations.ts';
import { action } from './sample-game.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

const add = (name: string, more: Partial<Property> = {}) =>
  callAs(server, 'adminA', addGameTypeProperty, {
    propertyType: 'number',
    propertyAppliesTo: 'player',
    ...more,
    gameTypeId: 'typeA',
    propertyName: { en: name },
  });
const change = (id: string, changes: Parameters<typeof updateGameTypeProperty>[1]) =>
  callAs(server, 'adminA', updateGameTypeProperty, id, changes);
const remove = (id: string) => callAs(server, 'adminA', removeGameTypeProperty, id);
const read = (id: string) => server.run(() => GameTypeProperties.findOne(id));
const reason = (text: string) => expect.objectContaining({ reason: expect.stringContaining(text) });
const store = (one: ReturnType<typeof action>) =>
  server.run(() => GameTypeEventActions.insert({ ...one, gameTypeId: 'typeA', _groupId: ['acme', 'TrovelRoot'] }));

test('a starting value keeps the type of its property, whatever a later form sends', async () => {
  const open = await add('Open', { propertyType: 'boolean', genericProperties: { propertyDefault: 'false' } });
  expect((await read(open))?.genericProperties).toEqual({ propertyDefault: false });
  const form = { propertyType: 'string', genericProperties: { propertyDefault: 'true' } };
  await change(open, form);
  expect(await read(open)).toMatchObject({
    propertyType: 'boolean',
    genericProperties: { propertyDefault: true },
    version: 2,
  });
});

test('a name is short and belongs to one property of the game', async () => {
  const coins = await add('Twelve chars');
  await expect(add('Thirteen char')).rejects.toEqual(reason('longer than 12 characters'));
  await expect(add('Score')).rejects.toEqual(reason('A property with the same name already exists'));
  await expect(change(coins, { propertyName: { en: 'Score' } })).rejects.toEqual(reason('same name'));
  await change(coins, { propertyName: { en: 'Twelve chars' }, propertyAlert: true });
});

test('a game has its properties as they were made, until somebody puts them in order', async () => {
  const made: string[] = [];
  for (const name of ['Oak', 'Elm', 'Ash', 'Fir', 'Yew']) {
    made.push(await add(name));
    await setTimeout(2);
  }
  const { properties } = await server.run(() => elementsOfType('typeA'));
  expect(properties.map(({ _id }) => _id).filter(id => made.includes(id))).toEqual(made);
});

test('the ranking has three columns at most, and one as long as actions show it', async () => {
  const [first = '', second = ''] = [
    await add('One', { propertyShowHighscore: true }),
    await add('Two', { propertyShowHighscore: true }),
    await add('Three', { propertyShowHighscore: true }),
  ];
  await expect(add('Four', { propertyShowHighscore: true })).rejects.toEqual(reason('only add 3 properties'));
  await expect(change('scoreA', { propertyShowHighscore: true })).rejects.toEqual(reason('only add 3 properties'));
  await change(first, { propertyShowHighscore: true });

  await store(action('show', ['triggerA', 1, null], 'changeshowhighscores', { visible: true }));
  await change(first, { propertyShowHighscore: false });
  await remove(second);
  const last = (await server.run(() => GameTypeProperties.findOne({ propertyShowHighscore: true })))?._id ?? '';
  await expect(change(last, { propertyShowHighscore: false })).rejects.toEqual(reason('under the Trigger Bridge.'));
  await expect(remove(last)).rejects.toEqual(reason('under the Trigger Bridge.'));
});

test('a property that an action changes stays, and the author reads where', async () => {
  await store(action('pay', ['triggerA', 2, null], 'changeproperty', {}, { property: 'scoreA' }));
  await expect(remove('scoreA')).rejects.toEqual(reason('under “Bridge”, by the action “Change a property”'));
});
