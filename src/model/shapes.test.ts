import { expect, test } from 'vitest';
import './all.server.ts';
import { withEach } from '#core/values.ts';
import { testServer } from '#platform/server/testing.ts';
import { allCollections, inShape } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { sampleGame } from './content/sample-game.ts';
import { makeExample } from './example/example-customer.server.ts';
import { Games, GameTypeEventActions, Groups, Teams } from './registry.ts';
import { makeWorld } from './testing/world.server.ts';

test('a flag that another program has stored as a text is read as a flag, in a game and in all copies of it', () => {
  const { actions, triggers } = sampleGame();
  const [action] = actions.map(one => ({ ...one, genericProperties: { retryAllowed: 'false', sourceType: 'later' } }));
  const [trigger] = triggers.map(one => ({
    ...one,
    genericProperties: { eventActive: 'true', eventVisible: 'false' },
  }));
  const group = { _id: 'group', locked: 'false', game: { gameName: {}, actions: [action], events: [trigger] } };
  const step = { eventId: 'safe', step: 0, timer: { status: 'RUNNING', visible: 'false' } };
  const team = { _id: 'team', groupId: 'group', events: [trigger], eventSteps: [step] };
  const asFlags = { genericProperties: { eventActive: true, eventVisible: false } };
  expect(inShape(Groups, group)).toMatchObject({
    locked: false,
    // A word stays: another version may know it.
    game: { actions: [{ genericProperties: { retryAllowed: false, sourceType: 'later' } }], events: [asFlags] },
  });
  expect(inShape(Teams, team)).toMatchObject({ events: [asFlags], eventSteps: [{ timer: { visible: false } }] });
});

test('who asks for some fields of the records in a list gets all of the records', () => {
  for (const collection of allCollections()) {
    for (const list of collection.options.inParts ?? []) {
      const document = { _id: 'a', [list]: [{}] };
      expect(inShape(collection, document), `${collection.name} ${list}`).toMatchObject({ [list]: [{}] });
    }
  }
});

test('what the system stores is read as it stands, and nothing else that may be stored stops the reader', async () => {
  const server = await testServer();
  await makeWorld(server);
  await server.run(async () => {
    await makeExample();
    const { actions } = sampleGame();
    await GameTypeEventActions.insertMany(actions);
    // A game keeps actions that only another version knows: a chain goes on after such a one.
    const unknown = { ...actions[0], _id: 'unknown', actionType: 'changeweather' };
    await Games.updateMany({}, game => {
      game.actions.push(unknown as never);
      for (const trigger of game.events.slice(0, 1)) Object.assign(trigger, { eventType: 'oracle' });
    });
  });
  let seen = 0;
  for (const collection of allCollections().filter(({ options }) => options.shape)) {
    const found = await server.run(() => server.store.findVersioned(collection, {}));
    for (const { document } of found) {
      seen++;
      expect(inShape(collection, document)).toBe(document);
      for (const wrong of [null, 7, 'http://[', true, {}, [null], { en: {} }]) {
        const damaged: Document = { ...withEach(document, () => wrong), _id: document._id };
        const read = inShape(collection, damaged);
        expect(collection.options.shape?.read(damaged), `${collection.name} with ${wrong}`).toBeDefined();
        expect(inShape(collection, read)).toEqual(read);
      }
    }
  }
  expect(seen).toBeGreaterThan(60);
  await server.close();
});
