/*
 * Checks on a running test server which documents publications hand to whom, and with which
 * fields. One world is filled before the first test and shared by the rest: records go straight
 * into the collections, messages through the operation that people call. Reads go through small
 * helpers that turn a publication's answer into one flat list. Until the last test, which marks
 * the messages as read, nothing changes the data, so the order of the tests doesn't matter up to
 * there.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import type { Document } from '#platform/shared/documents.ts';
import '../all.server.ts';
import { Answers, Devices, LiveLogItems, Messages, Teams, Uploads } from '../registry.ts';
import { people, type Who } from '../testing/people.ts';
import { makeWorld } from '../testing/world.server.ts';
import { createMessage } from './message-operations.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  const owned = { groupId: 'groupA', teamId: 'teamA' };
  const phones = ['one', 'two'].map(deviceId => ({ ...owned, deviceId, created: 1 }));
  const step = { eventId: 'triggerA', validateStepResult: {}, chainIndex: 0, createdAt: new Date() };
  await server.run(async () => {
    // Of the two teams teamA alone gets a main phone, so game leaders who read both must find
    // `currentMain` in teamA and not in teamA2.
    await Teams.update('teamA', team => void Object.assign(team, { currentMain: { deviceId: 'one' } }));
    for (const phone of phones) await Devices.insert(phone);
    await Answers.insert({ ...owned, actionId: 'questionA', answer: 'water', _groupId: 'acme' });
    await LiveLogItems.insert({ ...owned, ...step, _groupId: 'acme' });
    await Uploads.insert({ ...owned, fileInfo: { url: '/a.jpg' }, created: 1, lastUpdated: 1, _groupId: 'acme' });
  });
  const team = { teamId: 'teamA', groupId: 'groupA' };
  await callAs(server, people.host, createMessage, { message: 'Hello' }, 'host', team);
  // The same player writes to the host once for each team. With the host's message above, that
  // leaves one unread message for teamA, and for the host one from each team, 2 in all.
  await callAs(server, people.player, createMessage, { message: 'Hi' }, team, 'host', 'TeamToHost');
  await callAs(
    server,
    people.player,
    createMessage,
    { message: 'Hi' },
    { ...team, teamId: 'teamA2' },
    'host',
    'TeamToHost',
  );
});
afterAll(() => server.close());

const read = async (who: Who, publication: string, ...args: unknown[]): Promise<Document[]> =>
  Object.values(await readAs(server, people[who], publication, ...args)).flat();
/** The ids of the documents that somebody sees, and of one of them the fields. */
const seen = async (who: Who, ...args: [publication: string, ...unknown[]]) => {
  // The ids are sorted in a list of their own, so the fields come from the document that was
  // delivered last, not from the one with the highest id. Without documents both lists are empty.
  const documents = await read(who, ...args);
  return { ids: documents.map(({ _id }) => _id).sort(), fields: Object.keys(documents.at(-1) ?? {}) };
};

const secrets = ['teamPIN', 'teamAccessCode', 'email'];
const everybody = Object.keys(people) as Who[];

test.each<[publication: string, args: unknown[], ids: string[], fields: string[]]>([
  ['Teams', ['teamA', null, null, null, 'acme'], ['teamA'], ['events', 'eventSteps', 'properties', 'currentMain']],
  ['Teams', ['groupA'], ['teamA', 'teamA2'], ['properties']],
  ['Teams', ['teamA', ['teamPIN', 'fields', 'teamAccessCode']], ['teamA'], ['events']],
  ['TeamsList', ['acme'], ['teamA', 'teamA2'], ['teamName']],
  ['TeamsList', [true, 'acme'], ['teamA', 'teamA2'], ['teamName']],
  ['TeamsList', [false], ['teamA', 'teamA2'], ['teamName', 'teamPlayerCount', 'properties', 'created']],
])(
  'players see of their own group’s teams what play needs, without codes and addresses: %s %j',
  async (name, args, ids, fields) => {
    const found = await seen('player', name, ...args);
    expect(found.ids).toEqual(ids);
    // The expected fields are a minimum, and others may come along. That is why the secrets need a
    // check of their own, above all in the row that asks for the codes by name.
    expect(found.fields).toEqual(expect.arrayContaining(fields));
    const documents = await read('player', name, ...args);
    expect(documents[0]).toHaveProperty('fields', { hasEmail: true });
    // The JSON text shows a name at any depth, also inside `fields`. With its quotes it matches a
    // whole key or text, not a part of a longer one.
    for (const secret of secrets) expect(JSON.stringify(documents)).not.toContain(`"${secret}"`);
  },
);

test('a ranking of tens of thousands of teams loads the values of their scores alone', async () => {
  const [team] = await read('player', 'TeamsList', false, 'values');
  const properties = [{ _id: 'scoreA', value: 0 }];
  expect(team).toEqual({ _id: 'teamA', teamName: 'teamA', created: expect.any(Number), properties });
});

// `detailed` and `plain` are what teamA and teamA2 get beyond the base fields. The third row asks
// for details of teamA alone, so teamA2 gets none, and the unknown field name is passed over.
test.each<[args: unknown[], detailed: string[], plain: string[]]>([
  [[null, null, null, 'acme'], [], []],
  [[{ teamPIN: 1, fields: 1 }], ['teamPIN', 'fields'], ['teamPIN', 'fields']],
  [[['events', 'nonsense'], 'teamA'], ['events'], []],
  [
    [null, null, true],
    ['eventSteps', 'reviewSteps'],
    ['eventSteps', 'reviewSteps'],
  ],
])('game leaders see their teams with the fields that a page asks for: %j', async (args, ofTeamA, ofOther) => {
  const base = ['_id', 'groupId', 'teamName', 'teamLanguage', 'teamPlayerCount', 'created'];
  for (const who of ['host', 'leader'] as const) {
    const documents = await read(who, 'Teams', 'groupA', ...args);
    // Should a team arrive in several documents, their keys are united and repeated ones dropped.
    const fieldsOf = (id: string) =>
      [...new Set(documents.filter(({ _id }) => _id === id).flatMap(Object.keys))].sort();
    expect(fieldsOf('teamA2')).toEqual([...base, ...ofOther].sort());
    expect(fieldsOf('teamA')).toEqual([...base, 'currentMain', ...ofTeamA].sort());
  }
});

/**
 * The row that uses this list wraps it once more, because `args` are spread: the publication gets
 * both ids as one argument.
 */
const team = ['teamA', 'teamA2'];
test.each<[publication: string, args: unknown[], readers: Who[]]>([
  ['Teams', ['groupA'], ['player', 'host', 'leader']],
  ['Teams', ['teamA'], ['player', 'host', 'leader']],
  ['OpenReviews', ['groupA', 'acme'], ['host', 'leader']],
  ['Answers', ['groupA'], ['host', 'leader']],
  ['LiveLogItems', ['groupA', 'all', 'acme'], ['host', 'leader']],
  ['LiveLogItems', ['groupA', 'teamA', 'acme'], ['host', 'leader']],
  ['Uploads', ['groupA'], ['host', 'leader']],
  ['Messages', ['groupA'], ['host', 'leader']],
  ['Messages', ['groupA', 'teamA', 'acme'], ['player', 'host', 'leader']],
  ['Devices', [team], ['host', 'leader']],
  ['Devices', ['teamA', 'one'], ['player', 'host', 'leader']],
  ['unread-message-count', ['teamA'], ['player', 'host', 'leader']],
  ['unread-message-count', ['groupA', true, true], ['host', 'leader']],
])('%s %j reaches its own people alone', async (name, args, readers) => {
  // Whoever gets nothing becomes an empty list and vanishes in `flat()`. So each row needs a
  // record in the world that its readers can get, or they would look shut out.
  const reached = await Promise.all(everybody.map(async who => ((await read(who, name, ...args)).length ? who : [])));
  expect(reached.flat().sort()).toEqual([...readers].sort());
});

test('a phone gets its own record alone', async () => {
  expect(await read('player', 'Devices', 'teamA', 'two')).toMatchObject([{ deviceId: 'two' }]);
});

test('unread messages are counted for a team, and for the host by team and in all', async () => {
  const count = (...args: unknown[]) => read('host', 'unread-message-count', ...args);
  expect(await count('teamA')).toEqual([{ _id: 'teamA', count: 1 }]);
  expect(await count('teamA', false, true, 'acme')).toEqual([{ _id: 'host-teamA', count: 1 }]);
  expect(await count('groupA', true, true)).toEqual([{ _id: 'host-groupA', count: 2 }]);
  // The last argument splits the host's 2 into 1 for each team. Comparing sets leaves their order
  // open.
  const each = await count('groupA', true, true, 'acme', true);
  expect(new Set(each)).toEqual(new Set(['host-teamA', 'host-teamA2'].map(_id => ({ _id, count: 1 }))));
  // This marks the messages of both directions, and it lasts for tests added below. The count must
  // then come as a record with 0, not as an empty answer.
  await server.run(() => Messages.updateMany({}, message => void Object.assign(message, { readStatus: 'read' })));
  expect(await count('groupA', true, true)).toEqual([{ _id: 'host-groupA', count: 0 }]);
});
