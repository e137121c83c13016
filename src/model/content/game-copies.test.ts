/*
 * Copies, exports and imports game types as different users would, and compares what the store
 * holds before and after. All tests share one server and the world that is made in it once. A test
 * mostly stores the sample game under the id "game", runs operations on it and reads the elements
 * back; some work on typeA of the world instead. Before each test the game types with Harbour in
 * their English name are removed and the icon is put back, whereas a change to typeA stays until
 * the test itself undoes it.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { startLogin } from '#platform/server/accounts/logins.ts';
import type { Server } from '#platform/server/server.ts';
import { storage } from '#platform/server/storage/storage.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { requestUpload } from '#platform/shared/upload-directives.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import {
  ARItems,
  BillingTags,
  Games,
  GameTypeEventActions,
  GameTypeEvents,
  GameTypeProperties,
  GameTypes,
  Icons,
} from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { addGameTypeEventAction, updateGameTypeEventAction } from './action-operations.ts';
import { duplicateEventsListForGameType, duplicateGameType, importGameType } from './copying-operations.ts';
import { elementsOfType } from './elements.ts';
import { removeGameType, updateGameType } from './game-type-operations.ts';
import { action, gameType, sampleGame, trigger } from './sample-game.ts';

let server: Server;
/**
 * The partitions of an element that belongs to a customer: the customer's own and that of the
 * staff. Copies must have the same pair, while an import by root ends in TrovelRoot alone.
 */
const shared = { _groupId: ['acme', 'TrovelRoot'] };
/**
 * Is public on purpose: the tests expect that neither a copy nor an imported game is public too.
 */
const tour = gameType({
  ...shared,
  user: 'adminA',
  gameTypePublic: true,
  genericProperties: { gameTypeTheme: 'themeA', gameTypeIconId: 'icon' },
});

/** The sample game with 300 more actions, each with a picture. */
const fullGame = () => {
  const { properties, triggers, actions } = sampleGame();
  const picture = { url: 'https://files.example/a.png' };
  // The 300 actions form one chain: tell0 has the number 1 and leads to tell1, and so on to
  // tell299, which leads to null. Odd ones hold the picture directly and even ones by language, so
  // both shapes go through a copy and an export.
  const more = Array.from({ length: 300 }, (_, i) =>
    action(`tell${i}`, ['door', i + 1, i === 299 ? null : `tell${i + 1}`], 'sendchatmessage', {
      message: { en: `Line ${i}` },
      image: i % 2 ? picture : { en: picture },
    }),
  );
  // Hangs the long chain behind an action of the sample. The object is changed in place, so the
  // list returned below contains the change.
  const pay = actions.find(({ _id }) => _id === 'pay');
  if (pay) pay.nextActions = { default: 'tell0' };
  return { properties, triggers, actions: [...actions, ...more] };
};

/**
 * The parameter brings only the elements; the game type itself is the same tour each time. One
 * transaction holds all of it, so a failing insert leaves no half of a game for the next test.
 */
async function storeGame({ properties, triggers, actions }: ReturnType<typeof sampleGame>): Promise<void> {
  await server.transaction(async () => {
    await GameTypes.insert(tour);
    for (const one of properties) await GameTypeProperties.insert({ ...one, ...shared });
    for (const one of triggers) await GameTypeEvents.insert({ ...one, ...shared });
    for (const one of actions) await GameTypeEventActions.insert({ ...one, ...shared });
  });
}

const stored = (gameTypeId: string) => server.run(() => elementsOfType(gameTypeId));

/** The elements with names in place of their ids, as far as these belong to the game type itself. */
async function shapeOf(gameTypeId: string): Promise<unknown> {
  const { properties, triggers, actions } = await stored(gameTypeId);
  // Two games that differ in nothing but their ids get the same names here, which makes a copy
  // comparable with its source.
  const names = new Map([[gameTypeId, 'the game']]);
  for (const { _id, propertyName } of properties) names.set(_id, `property ${propertyName.en}`);
  for (const { _id, eventName } of triggers) names.set(_id, `trigger ${eventName.en}`);
  // Needs the names of the triggers, so it comes after them: the action with seq 1 of the trigger
  // planted becomes "trigger planted 1".
  for (const { _id, gameTypeEventId, seq } of actions) names.set(_id, `${names.get(gameTypeEventId)} ${seq}`);
  // Replaces ids at any depth. An id that belongs to another game type has no name and stays as it
  // is, so a copy that still points to an element of its source differs from the source, where the
  // same reference has a name.
  const named = (value: unknown): unknown => {
    if (typeof value === 'string') return names.get(value) ?? value;
    if (Array.isArray(value)) return value.map(named);
    if (typeof value !== 'object' || value === null) return value;
    // Keys can be ids as well. A Date has no entries and would end as an empty object, so times
    // don't count in the comparison.
    return Object.fromEntries(Object.entries(value).map(([key, one]) => [names.get(key) ?? key, named(one)]));
  };
  // Texts of the sample repeat ids of the source.
  const plain = [...properties, ...triggers, ...actions].map(({ _groupId, ...element }) => ({
    ...element,
    ...('eventName' in element && { eventName: 'its name' }),
    ...('propertyName' in element && { propertyName: 'its name' }),
  }));
  // New ids sort differently from those of the source, so the order is taken from the names that
  // have replaced them.
  return (plain.map(named) as { _id: string }[]).toSorted((a, b) => (a._id < b._id ? -1 : 1));
}

beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());
beforeEach(async () => {
  await server.transaction(async () => {
    await GameTypes.remove({ 'gameTypeName.en': { contains: 'Harbour' } });
    await Icons.remove({});
    // Lists the source alone, so that the id of a copy must be added by the copying.
    await Icons.insert({ _id: 'icon', url: 'https://files.example/icon.png', gameTypeIds: ['game'] });
  });
});

describe('a duplicated game', () => {
  test('consists of copies that name each other alone, belongs to its copier, and leaves the source as it was', async () => {
    await storeGame(sampleGame());
    const before = await stored('game');
    // The language chooses the word that marks the copy: nl gives "(kopie)", even within the
    // English name.
    expect(await callAs(server, 'colleagueA', duplicateGameType, 'game', 'nl')).toBe(true);
    const copy = await server.run(() => GameTypes.findOne({ user: 'colleagueA' }));
    expect(copy).toMatchObject({ gameTypeName: { en: 'Harbour (kopie)' }, ...shared, version: 7 });
    expect(copy).not.toHaveProperty('gameTypePublic');
    expect(await shapeOf(copy?._id ?? '')).toEqual(await shapeOf('game'));
    expect(await stored('game')).toEqual(before);
    expect(await server.run(() => Icons.findOne('icon'))).toMatchObject({ gameTypeIds: ['game', copy?._id] });
    // Each copy can be saved, so none has a name that is too long or taken.
    await callAs(server, 'colleagueA', updateGameType, copy?._id ?? '', {
      gameTypeName: { en: 'Harbour of the North' },
    });
    // The source's name already has 20 characters, the most that a name may have, so it is cut to
    // make room for the mark. "Harbour of t…" is 13 and " (copy)" 7; the second copy finds that
    // name taken, and "Harbour of…" with 11 and " (copy 2)" with 9 make 20 again.
    for (const _ of [1, 2]) await callAs(server, 'colleagueA', duplicateGameType, copy?._id ?? '', 'en');
    const copies = await server.run(() => GameTypes.find({ 'gameTypeName.en': { contains: 'Harbour of' } }));
    const names = copies.map(({ gameTypeName }) => gameTypeName.en);
    expect(names.sort()).toEqual(['Harbour of the North', 'Harbour of t… (copy)', 'Harbour of… (copy 2)']);
  });

  test('has a name also when its source has none', async () => {
    await server.run(() => GameTypes.update('typeA', type => void Object.assign(type, { gameTypeName: {} })));
    for (const _ of [1, 2]) await callAs(server, 'adminA', duplicateGameType, 'typeA', 'en');
    const copies = await server.run(() => GameTypes.find({ 'gameTypeName.en': { contains: '(copy' } }));
    expect(copies.map(({ gameTypeName }) => gameTypeName.en)).toEqual(expect.arrayContaining(['(copy)', '(copy 2)']));
    // Nothing before each test restores typeA, and the next test copies it.
    await server.run(() =>
      GameTypes.update('typeA', type => void Object.assign(type, { gameTypeName: { en: 'Tour A' } })),
    );
  });

  test('takes its Locations along when the staff ask for it, into the customer’s partition', async () => {
    // Root names acme as the customer, so the copy and its Location get the partitions of acme
    // although root is their user.
    await callAs(server, 'root', duplicateGameType, 'typeA', 'en', 'acme', true, true);
    // Finds the copy by its user, which works only while no other game type of root is in the
    // store.
    const copy = await server.run(() => GameTypes.findOne({ user: 'root' }));
    const { triggers, actions } = await stored(copy?._id ?? '');
    // A Location has its own lists of triggers and actions. Both must carry the ids of the copied
    // elements, since those of typeA would lead out of the new game.
    expect(await server.run(() => Games.findOne({ gameTypeId: copy?._id ?? '' }))).toMatchObject({
      ...shared,
      gameName: { en: 'Town A (copy)' },
      user: 'root',
      events: [{ _id: triggers[0]?._id, latlng: { lat: 52, lng: 5 } }],
      actions: [{ _id: actions[0]?._id, gameTypeEventId: triggers[0]?._id }],
    });
  });

  test('triggers copied beside their sources belong to the game’s customer, whoever copies them', async () => {
    await storeGame(sampleGame());
    await callAs(server, 'root', duplicateEventsListForGameType, 'game', ['flag', 'planted']);
    const { triggers, actions } = await stored('game');
    // The triggers of the sample have short words as ids, the copies longer generated ones. Both
    // are in the same game type now, so the length tells them apart.
    const copies = triggers.filter(({ _id }) => _id.length > 10);
    expect(copies.map(({ _groupId }) => _groupId)).toEqual([shared._groupId, shared._groupId]);
    const [flag, planted] = ['flag', 'planted'].map(name => copies.find(({ eventName }) => eventName.en === name));
    // The two triggers refer to each other. Copied in one call, the flag must lead to the new
    // planted, and below, the first action of the new planted must target the new flag.
    expect(flag?.genericProperties.blankEventUponPlacement).toBe(planted?._id);
    const chain = actions.filter(({ gameTypeEventId }) => gameTypeEventId === planted?._id);
    expect(chain.map(({ targetEventId, seq }) => [seq, targetEventId])).toEqual([
      [0, flag?._id],
      [1, undefined],
    ]);
    expect(chain[0]?.nextActions.default).toBe(chain[1]?._id);
  });

  // The first two texts, of 11,000,000 and 9,500,000 letters, are too long together, while the
  // second alone is within the allowance. That is why the same additions are refused at first and
  // accepted once the longest is cut.
  test('a game with texts too long for anybody to play gets no longer, by copies or changes, only shorter', async () => {
    const says = (letters: number) => ({ message: { en: 'x'.repeat(letters) } });
    const long = (id: string, letters: number) => action(id, ['door', 0, null], 'sendchatmessage', says(letters));
    const actions = [long('longest', 11_000_000), long('long', 9_500_000), long('short', 1)];
    await storeGame({ properties: [], triggers: [trigger('door', 'latlng')], actions });
    // The version before didn't measure documents.
    await server.driver.query('UPDATE "GameTypeEventActions" SET letters = NULL');
    const change = (id: string, letters: number) =>
      callAs(server, 'adminA', updateGameTypeEventAction, id, { genericProperties: says(letters) }, 'sendchatmessage');
    const copy = () => callAs(server, 'adminA', duplicateEventsListForGameType, 'game');
    const add = () =>
      callAs(server, 'adminA', addGameTypeEventAction, {
        ...{ gameTypeId: 'game', gameTypeEventId: 'door', actionType: 'sendchatmessage' },
        genericProperties: says(5),
      });
    // Growth by a single letter, from 1 to 2, is refused like a whole copy, because the sum of all
    // parts counts and not the size of the change.
    for (const longer of [copy, add, () => change('short', 2)]) {
      await expect(longer()).rejects.toMatchObject({ code: 302, reason: expect.stringContaining('more text') });
    }
    // Makes the text 10,999,991 letters shorter. A change that shortens has to pass even while the
    // game is over the allowance, or nobody could ever bring it back within it.
    await change('longest', 9);
    await add();
    await change('short', 2);
  });

  test('that is broken off leaves nothing behind', async () => {
    await storeGame(fullGame());
    // Fails when the triggers of the copy are to be stored, and goes on failing until it is
    // restored.
    const insertTrigger = vi.spyOn(GameTypeEvents, 'insertMany').mockRejectedValue(new Error('The server ends.'));
    await expect(callAs(server, 'adminA', duplicateGameType, 'game', 'en')).rejects.toThrow();
    insertTrigger.mockRestore();
    // Counts in all game types, since the id of the broken copy isn't known. The source has 300
    // such actions, so whatever remained of the copy would come on top.
    const count = () => server.run(() => GameTypeEventActions.count({ actionType: 'sendchatmessage' }));
    // The clearing may end after the call has failed, so the count is tried until it fits.
    await eventually(async () => expect(await count()).toBe(300));
  });

  test('triggers are copied until the game is full, also side by side', async () => {
    const door = trigger('door', 'latlng');
    // One copy of 400 triggers makes 800, which is still accepted. A further one would bring at
    // least 1,200.
    await storeGame({
      properties: [],
      triggers: Array.from({ length: 400 }, (_, i) => ({ ...door, _id: `t${i}` })),
      actions: [],
    });
    const copy = () => callAs(server, 'adminA', duplicateEventsListForGameType, 'game');
    // If the three calls counted side by side, each would find 400 triggers and see room for its
    // own copy. They have to wait for one another.
    const copies = await Promise.allSettled([copy(), copy(), copy()]);
    // Which of the three comes first is open, so only the sorted outcomes are compared.
    expect(copies.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected', 'rejected']);
    await expect(copy()).rejects.toMatchObject({ code: 302 });
    expect((await stored('game')).triggers).toHaveLength(800);
  });
});

describe('an exported game', () => {
  // Signs in as one user and can name another in the path, which lets a test ask for the export
  // under a foreign name.
  const download = async (userId: string, as = userId) => {
    const { token } = await server.transaction(() => startLogin(userId));
    const answer = await fetch(`${server.url}/admin/export/game/${as}`, { headers: { cookie: `login=${token}` } });
    return { status: answer.status, text: await answer.text() };
  };

  test('is imported as it was, in the importer’s partition', async () => {
    await storeGame(fullGame());
    const before = await stored('game');
    const { text } = await download('root');
    // The import brings the same ids back, so the source has to go first.
    await callAs(server, 'adminA', removeGameType, 'game');
    expect((await stored('game')).actions).toEqual([]);

    // The size is in bytes, which are more than the letters where a text has others than ASCII.
    const file = { id: 'sent', name: 'game.json', type: 'application/json', size: Buffer.byteLength(text) };
    const { url, headers, address } = await callAs(server, 'root', requestUpload, 'uploadGame', file);
    await fetch(new URL(url, server.url), { method: 'PUT', headers, body: text });
    // The uploaded file can't be fetched from its address by just anybody, yet the import below
    // reads it from there.
    expect((await fetch(new URL(address, server.url))).status).toBe(404);
    await callAs(server, 'root', importGameType, address);
    const after = await stored('game');
    // The partitions are meant to differ after an import, so both sides get 0 in their place. The
    // way through JSON also drops fields that are undefined.
    const unbound = (elements: typeof after) =>
      JSON.parse(JSON.stringify(elements, (key, v) => (key === '_groupId' ? 0 : v)));
    expect(unbound(after)).toEqual(unbound(before));
    // Six actions of the sample and the 300 added ones.
    expect(after.actions).toHaveLength(306);
    expect(after.actions[0]?._groupId).toBe('TrovelRoot');
    // An undefined field counts as a missing one in toEqual, so this says that the game is no
    // longer public.
    expect(await server.run(() => GameTypes.findOne('game'))).toEqual({
      ...tour,
      _groupId: 'TrovelRoot',
      user: 'root',
      gameTypePublic: undefined,
    });
    // Takes the text itself, where the call above took the address of an upload. The game is in
    // the store again by now, so this is refused.
    await expect(callAs(server, 'root', importGameType, text)).rejects.toMatchObject({ code: 302 });
  });

  test('brings the files that players see and hear to another installation, and names those that are lost', async () => {
    const files = ['a.png', 'b.png', 'c.png', 'd.png', 'river.mp3', 'room.jpg', 'icon.png'];
    // The content of each file is its own name, by which the end of the test recognises it on the
    // other server.
    await server.run(() => Promise.all(files.map(name => storage().put(`content/${name}`, name))));
    const file = (name: string) => `/files/content/${name}`;
    const game = sampleGame();
    const [first] = game.actions;
    if (!first) throw new Error('The sample has actions.');
    // Refers to files in several shapes: one picture, a list by language, a room, and pages with
    // picture and sound. The file gone.png is never stored, so its loss must be reported.
    first.genericProperties = {
      ...first.genericProperties,
      image: { url: file('a.png'), path: 'content/a.png', baseUrl: '/files/' },
      images: { pl: [{ url: file('b.png') }, { url: file('gone.png') }] },
      vr: { vrType: 'equirectangular', vrUrl: file('room.jpg') },
      pages: [{ page: 1, image: { url: file('c.png') }, sound: { pl: { url: file('river.mp3') } } }],
    };
    // Of the two items that are named below, only the statue gets stored; the other must be
    // reported by its name.
    const overlay = { augmentationType: 'image', augmentationUrl: file('a.png') };
    Object.assign(first.genericProperties, {
      ar: {
        pl: { ...overlay, arItemId: 'statue', arItemName: 'Statue' },
        en: { ...overlay, arItemId: 'lost', arItemName: 'Lost' },
      },
    });
    const now = new Date();
    const statue = {
      name: 'Statue',
      type: 'image-tracking',
      status: 'COMPLETED',
      trackerImage: file('d.png'),
    } as const;
    await server.run(() =>
      ARItems.insert({ ...statue, _id: 'statue', _groupId: 'acme', createdAt: now, lastUpdated: now }),
    );
    await storeGame(game);
    await server.run(() => Icons.update('icon', icon => Object.assign(icon, { url: file('icon.png') })));
    // The other installation doesn't know this tag, so the imported game must not keep a reference
    // to it.
    await server.run(() => BillingTags.insert({ _id: 'tag', name: 'Schools', _groupId: 'acme' }));
    await server.run(() =>
      GameTypes.update('game', type => void Object.assign(type.genericProperties, { gameTypeBillingTag: 'tag' })),
    );
    const { text } = await download('root');

    // The second server has to fetch the files from the first, which runs on the same machine, and
    // the setting allows such addresses.
    const other = await testServer({ settings: { public: {}, private: { ALLOW_PRIVATE_ADDRESSES: true } } });
    onTestFinished(() => other.close());
    await makeWorld(other);
    expect(await callAs(other, 'root', importGameType, text)).toEqual([server.url + file('gone.png'), 'Lost']);
    const brought = await other.run(() => GameTypeEventActions.findOne(first._id));
    // The pictures in this list include the one that is gone, so the list is left out here. Its
    // other file, b.png, is still checked at the end.
    const { images, ...others } = first.genericProperties;
    expect(brought?.genericProperties).toMatchObject(others);
    expect(await other.run(() => ARItems.findOne('statue'))).toMatchObject({ ...statue, _groupId: 'TrovelRoot' });
    const settings = (await other.run(() => GameTypes.findOne('game')))?.genericProperties;
    expect(settings).not.toHaveProperty('gameTypeBillingTag');
    expect(await other.run(() => Icons.findOne('icon'))).toMatchObject({ url: file('icon.png') });
    for (const name of files) expect(await (await fetch(other.url + file(name))).text()).toBe(name);
  });

  test('is given to the signed-in staff alone', async () => {
    await storeGame(sampleGame());
    // The first asks under its own name, the second with its own login under the name of root; the
    // path alone must not give any rights. Below, root is named without any login.
    expect([await download('adminA'), await download('adminA', 'root')]).toMatchObject([
      { status: 403 },
      { status: 403 },
    ]);
    expect((await fetch(`${server.url}/admin/export/game/root`)).status).toBe(403);
  });

  // Each row has a way to damage the exported text and a part of the reason expected. The last
  // replaces an id wherever it occurs, so the file stays consistent in itself and collides only
  // with a trigger that the world has already.
  test.each<[string, (text: string) => string, string]>([
    ['breaks off', text => text.slice(0, -50), 'Invalid import file - it is no JSON'],
    ['has a damaged action', text => text.replace('"askphoto"', '"asknothing"'), 'is no kind of action'],
    [
      'holds a part of another game',
      text => text.replaceAll('"planted"', '"triggerA"'),
      'Import impossible - triggerA belongs to another GameType already',
    ],
  ])('that %s changes nothing and says what is wrong', async (_, damage, reason) => {
    await storeGame(sampleGame());
    const { text } = await download('root');
    // Without this the ids of the game itself would be taken, and the damage would not be the only
    // reason to refuse.
    await callAs(server, 'adminA', removeGameType, 'game');
    await expect(callAs(server, 'root', importGameType, damage(text))).rejects.toMatchObject({
      reason: expect.stringContaining(reason),
    });
    // The fault may lie in a single part, but neither the game type nor any of its properties may
    // have been stored by then.
    expect(await server.run(() => GameTypes.findOne('game'))).toBeUndefined();
    expect((await stored('game')).properties).toEqual([]);
  });
});
