/*
 * Drives a running server through real WebSockets and checks which frames come back, in which
 * message and in which order. The publications, operations, stream and login method registered at
 * the top are the server side of the tests; `connect` is a bare client that keeps messages as they
 * arrived, so that a test can see what came together. Handlers run in the same process as the
 * tests, which therefore steer and watch them through module variables such as `passing`, `open`,
 * `isBroken` and `busy`. All tests but the last share one server and its stored documents, so they
 * depend on their order and on using different ids.
 */
import { performance } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import { autorun } from 'mobx';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { z } from 'zod';
import { createNodeClient } from '#platform/client/client-node.ts';
import { id, orNothing, text } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { collection } from '#platform/shared/collection.ts';
import { derivedId } from '#platform/shared/derived-ids.ts';
import type { Document } from '#platform/shared/documents.ts';
import { Failure } from '#platform/shared/failures.ts';
import { operation } from '#platform/shared/operation.ts';
import {
  type ClientFrame,
  type LoginAnswer,
  oldestVersion,
  outdated,
  protocolVersion,
  type ServerFrame,
} from '#platform/shared/protocol.ts';
import { argument, optional, publications } from '#platform/shared/publications.ts';
import { stage } from '#platform/shared/server-work.ts';
import { Users } from '#platform/shared/users.ts';
import { read, write } from '#platform/shared/wire.ts';
import { eventually } from '#tests/support/eventually.ts';
import { loginMethod } from './accounts/login-methods.ts';
import { takeMuchFrom } from './calls.ts';
import { publication } from './publications.ts';
import type { Server } from './server.ts';
import { stream } from './streams.ts';
import { testServer } from './testing.ts';

interface Note extends Document {
  room: string;
  text: string;
  secret?: string;
}
const Notes = collection<Note>('test notes', { indexes: ['room'] });
/**
 * Nothing inserts into this collection: its documents exist only as what the publication of a room
 * makes from that room's notes.
 */
const Counts = collection<Document & { count: number }>('test counts', { unstored: true });

const tested = publications({
  'test room': { room: argument<string>(), other: optional<string>() },
  'test latest': {},
  'test gate': {},
  'test own room': {},
  'test hour': {},
});

// Two sources under one subscription. `secret` is stored with notes but not among the fields, so a
// subscriber must never see it. The second source reads only ids, because `make` needs just their
// number: an empty room gives a document with count 0, and one more note turns it into a change of
// `count` to 1.
publication(tested['test room'], { room: text(), other: orNothing(id) }, (_reader, { room }) => [
  Notes.query({ room }, { fields: ['text', 'room'] }),
  {
    collection: Counts,
    key: room,
    from: Notes.query({ room }, { fields: ['_id'] }),
    make: notes => [{ _id: room, count: notes.length } as Document],
  },
]);
publication(tested['test latest'], {}, () => [Notes.query({}, { fields: ['text'], sort: { text: -1 }, limit: 2 })]);
interface Gate extends Document {
  size: number;
}
const Gates = collection<Gate>('test gates');
/**
 * The sizes that the gate's publication saw, one for each time it was asked, and -1 when there was
 * no gate. `passing` holds the functions that let the waiting runs go on.
 */
const asked: number[] = [];
const passing: (() => void)[] = [];
// The gate is read through `watch`, so its changes make the server ask again. The first two runs
// stop after their read, which gives the test time to change the gate while an answer is still
// being worked out. From the third on, `asked.length` is at least 3 and nothing waits, since
// nobody would release it.
publication(tested['test gate'], {}, async ({ watch }) => {
  const [gate] = (await watch(Gates.query({ _id: 'gate' }, { fields: 'all' }))) as Gate[];
  asked.push(gate?.size ?? -1);
  if (asked.length < 3) await new Promise<void>(goOn => passing.push(goOn));
  return [];
});
let hours = 0;
// The answer is over as soon as it is given, so a listener causes another asking. The rising
// number puts a different room into each answer, which shows from outside which asking a result
// belongs to.
publication(tested['test hour'], {}, ({ holdsUntil }) => {
  holdsUntil(serverNow());
  return [Notes.query({ room: `hour ${++hours}` }, { fields: ['room'] })];
});
/**
 * Two words choose the two ways to fail: a `Failure`, whose code and reason the client may read,
 * and an ordinary error, whose message must stay on the server.
 */
const addNote = operation('test addNote', [text(), text()], async (_call, room, words) => {
  if (words === 'bad') throw new Failure(422, 'No such words');
  if (words === 'fault') throw new Error('inner matter');
  return Notes.insert({ room, text: words, secret: 's' });
});
/**
 * The pause makes the check of who may hear an event truly asynchronous, so the tests would notice
 * an event that is sent, or a call that is answered, without waiting for it. Without a user,
 * `private` is refused.
 */
const bells = stream('test bells', async (user, event) => {
  await sleep(10);
  return event === 'private' ? user?.username === 'ringer' : true;
});
const ring = operation('test ring', [text()], async (_call, event) => {
  await bells.emit(event, { at: new Date(1) });
});
let open = () => {};
/**
 * Stays open until the test calls `open`, which each run replaces with its own resolver.
 * `letNextStart` has to come before the wait: otherwise the calls behind this one would be held up
 * as long as it is.
 */
const wait = operation('test wait', [], async call => {
  call.server?.letNextStart();
  await new Promise<void>(resolve => {
    open = resolve;
  });
  return 'waited';
});

// The pause makes this answer slower than a login or a call by itself. If the server didn't wait
// for it, the frames would arrive in separate messages and the test of their order would fail. Who
// isn't signed in gets the street.
publication(tested['test own room'], {}, async ({ user }) => {
  await sleep(20);
  return [Notes.query({ room: user?.group ?? 'street' }, { fields: ['text'] })];
});
// What the client sends is taken as the user's id: the argument `ann` signs in the user whose
// `_id` is `ann`.
loginMethod('test', z.string(), async name => name);
/**
 * First moves the caller out of the old room, then changes the notes there. The caller should get
 * the new room's result and no change of the cellar, although both follow from the same call.
 */
const moveOn = operation('test moveOn', [text()], async (call, room) => {
  await Users.update(call.userId ?? '', user => {
    user.group = room;
  });
  await Notes.updateMany({ room: 'cellar' }, note => {
    note.text = 'for those who stayed';
  });
});

/**
 * While true, `addTwo` fails between its stages: the first note is committed by then and stays,
 * the second was never begun.
 */
let isBroken = false;
const addTwo = operation(
  'test addTwo',
  [text()],
  async (_call, room) => {
    const first = await stage(() => Notes.insert({ room, text: 'first' }));
    if (isBroken) throw new Failure('database-away', 'The line broke');
    return [first, await stage(() => Notes.insert({ room, text: 'second' }))];
  },
  { stages: true },
);

/** Milliseconds for which the thread has been busy, as far as a test says. */
let busy = 0;
/**
 * Returns when each stage ended. `busy` rises by 1010 only after the time is noted, so any rest
 * that the server takes for the first stage's load falls between the two times.
 */
const writeMuch = operation(
  'test writeMuch',
  [],
  async () => {
    const ends: number[] = [];
    for (const text of ['one', 'two']) {
      await stage(async () => void (await Notes.insert({ room: 'mill', text })));
      ends.push(performance.now());
      busy += 1010;
    }
    return ends;
  },
  { stages: true },
);

/** A client that shows every message as it came. */
async function connect(server: Server, token?: string) {
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/live`);
  const messages: ServerFrame[][] = [];
  // Replaced by whoever waits in `until`. There is only one such place, so one client can't wait
  // for two things at the same time: the second wait would take the first one's wake-up.
  let wake = () => {};
  socket.on('message', data => {
    messages.push(read(String(data)) as ServerFrame[]);
    wake();
  });
  await new Promise((resolve, reject) => socket.on('open', resolve).on('error', reject));
  const send = (...frames: ClientFrame[]) => socket.send(write(frames));
  send({ kind: 'hello', version: 1, token });
  // Gives the whole message that holds the wanted frame, not the frame alone, so that tests can
  // check what came with it. That message and those before it are dropped: of A, B and C with the
  // frame in B, it returns B and leaves C for the next wait. It has no time limit of its own; a
  // frame that never comes ends in the test's timeout.
  const until = async (wanted: (frame: ServerFrame) => boolean): Promise<ServerFrame[]> => {
    for (;;) {
      const found = messages.find(message => message.some(wanted));
      if (found) return messages.splice(0, messages.indexOf(found) + 1).at(-1) as ServerFrame[];
      await new Promise<void>(resolve => {
        wake = resolve;
      });
    }
  };
  await until(frame => frame.kind === 'welcome');
  let calls = 0;
  const call = async (name: { operationName: string }, ...args: unknown[]) => {
    // Each connection counts from 1, so without the random part two clients would use the same
    // ids, by which the server recognises a call that comes again.
    const callId = `call${++calls}${Math.random()}`;
    send({ kind: 'call', id: callId, operation: name.operationName, args });
    // Answers and refusals both carry the call's id, so this also returns for a call that fails.
    return until(frame => 'id' in frame && frame.id === callId);
  };
  return { socket, send, until, call, messages };
}

let server: Server;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

test('a subscriber gets the result, then only what changed; a call is answered together with its changes', async () => {
  const client = await connect(server);
  client.send({ kind: 'subscribe', id: 's', publication: 'test room', args: ['hall'] });
  await client.until(frame => frame.kind === 'ready');
  // All three frames must be in one message and in this order. Had the changes come in a message
  // of their own, `until` would have dropped them and `notes` would be the answer.
  const [notes, count, answer] = await client.call(addNote, 'hall', 'hello');
  const put = { text: 'hello', room: 'hall' };
  expect(notes).toMatchObject({ kind: 'change', changes: [{ put }] });
  expect(notes).not.toHaveProperty('changes.0.put.secret');
  expect(count).toMatchObject({ kind: 'change', changes: [{ id: 'hall', changes: [{ at: ['count'], put: 1 }] }] });
  const _id = (answer as { value: string }).value;
  await server.run(() =>
    Notes.update(_id, note => {
      note.text = 'changed';
    }),
  );
  const [changed] = await client.until(frame => frame.kind === 'change');
  expect(changed).toMatchObject({ changes: [{ id: _id, changes: [{ at: ['text'], put: 'changed' }] }] });
  // The note still exists but no longer fits the filter, which for a subscriber of the hall is the
  // same as a removal.
  await server.run(() =>
    Notes.update(_id, note => {
      note.room = 'garden';
    }),
  );
  expect((await client.until(frame => frame.kind === 'change'))[0]).toMatchObject({
    changes: [{ id: _id, gone: true }],
  });
  client.socket.close();
});

test('who is signed in, and an answer, come together with what publications say by then', async () => {
  await server.run(async () => {
    await Users.insert({ _id: 'ann', group: 'cellar' });
    for (const room of ['street', 'cellar', 'attic']) await Notes.insert({ room, text: `in the ${room}` });
  });
  const subscribe: ClientFrame = { kind: 'subscribe', id: 's', publication: 'test own room', args: [] };
  const kinds = (frames: ServerFrame[]) => frames.map(frame => frame.kind);
  const client = await connect(server);
  client.send(subscribe);
  await client.until(frame => frame.kind === 'ready');
  client.send({ kind: 'login', id: 'in', method: 'test', args: 'ann' });
  const signedIn = await client.until(frame => frame.kind === 'user');
  // The result for the cellar stands before `forget` and `user`, and all are in one message: a
  // page can't show the new user with the street's notes in between.
  expect(kinds(signedIn)).toEqual(['result', 'ready', 'forget', 'user', 'answer']);
  expect(write(signedIn)).toContain('in the cellar');

  const call: ClientFrame = { kind: 'call', id: 'moving', operation: moveOn.operationName, args: ['attic'] };
  client.send(call);
  const moved = await client.until(frame => frame.kind === 'answer');
  // No `change` is among the frames, although the call also rewrote the note in the cellar, which
  // this client was still subscribed to when it began.
  expect(kinds(moved)).toEqual(['result', 'ready', 'forget', 'answer']);
  expect(write(moved)).toContain('in the attic');
  client.socket.close();

  const { token } = (signedIn.at(-1) as { value: LoginAnswer }).value;
  const again = await connect(server, token);
  // The call was answered on the first connection and is sent again together with the
  // subscription. Its answer is ready at once, the publication takes 20 ms, and still the answer
  // must not come before the result.
  again.send({ ...subscribe, again: true }, { ...call, again: true });
  expect(kinds(await again.until(frame => frame.kind === 'answer'))).toEqual(['result', 'ready', 'answer']);
  again.socket.close();
});

test('a publication is asked anew after each change of what it read, also after one that came while it was asked', async () => {
  const client = await connect(server);
  const rise = (size: number) =>
    server.run(() =>
      Gates.update('gate', gate => {
        gate.size = size;
      }),
    );
  await server.run(() => Gates.insert({ _id: 'gate', size: 0 }));
  client.send({ kind: 'subscribe', id: 's', publication: 'test gate', args: [] });
  await eventually(() => expect(asked).toEqual([0]));
  // The first run has read size 0 and is still held. Its answer is out of date before it is given,
  // so the server has to ask a second time, which is held too.
  await rise(1);
  await eventually(() => expect(asked).toEqual([0, 1]));
  // Releases both held runs. Only then can the subscription become ready, and the next change
  // meets a publication that is at rest.
  for (const goOn of passing.splice(0)) goOn();
  await client.until(frame => frame.kind === 'ready');
  await rise(2);
  await eventually(() => expect(asked).toEqual([0, 1, 2]));
  client.socket.close();
});

test('a publication whose answer holds until a time is asked again then, for as long as somebody listens', async () => {
  // Only the second asking looks at this room, so a result that contains it proves that the
  // publication was asked again without any change of a document.
  await server.run(() => Notes.insert({ room: 'hour 2', text: '' }));
  const client = await connect(server);
  client.send({ kind: 'subscribe', id: 's', publication: 'test hour', args: [] });
  await client.until(frame => frame.kind === 'result' && JSON.stringify(frame).includes('hour 2'));
  client.send({ kind: 'unsubscribe', id: 's' });
  // Without a listener the count must stay at 2, even though the last answer was over long ago.
  await sleep(1200);
  expect(hours).toBe(2);
  client.socket.close();
});

test('a long result leaves in several messages, shows when it is whole, and is right whatever changes meanwhile', async () => {
  // About 2.4 million letters of text, too much for one message.
  const notes = Array.from({ length: 2000 }, (_, i) => ({ _id: `long${i}`, room: 'archive', text: 'x'.repeat(1200) }));
  await server.run(() => Notes.insertMany(notes));
  const raw = await connect(server);
  raw.send({ kind: 'subscribe', id: 's', publication: 'test room', args: ['archive'] });
  await eventually(() => expect(raw.messages.flat().at(-1)?.kind).toBe('ready'));
  expect(raw.messages.length).toBeGreaterThan(1);
  raw.socket.close();

  const phone = createNodeClient({ url: server.url });
  const shown: number[] = [];
  // Notes every count that the page would have shown, so a result that appears piece by piece
  // would leave its traces here.
  const end = autorun(() => shown.push(phone.live(Notes).count()));
  phone.subscribe(tested['test room']({ room: 'archive' }));
  // Nothing waits for the subscription, so these changes can meet a result that is still on its
  // way. They touch both of its ends: the first 20 notes go, which leaves 1980, and the last 20
  // get the text `y`.
  await server.run(async () => {
    for (const { _id } of notes.slice(0, 20)) await Notes.remove(_id);
    await Notes.updateMany({ _id: { in: notes.slice(-20).map(({ _id }) => _id) } }, note => {
      note.text = 'y';
    });
  });
  await eventually(() => {
    expect(phone.live(Notes).count({ room: 'archive' })).toBe(1980);
    expect(phone.live(Notes).count({ text: 'y' })).toBe(20);
  });
  // Counts between 0 and 1980 would mean that a part of the result was shown as if it were whole.
  expect(shown.filter(count => count > 0 && count < 1980)).toEqual([]);
  end();
  phone.close();
});

test('a limited result stays the first ones by its order', async () => {
  const client = await connect(server);
  await server.run(async () => {
    // Notes of earlier tests would otherwise take the two places. The test of stages further down
    // relies on this too: it expects nothing in the attic but its own two notes, and an earlier
    // test has put one there.
    await Notes.remove({});
    for (const _id of ['a', 'b', 'c']) await Notes.insert({ _id, room: 'x', text: _id });
  });
  client.send({ kind: 'subscribe', id: 's', publication: 'test latest', args: [] });
  const [result] = await client.until(frame => frame.kind === 'result');
  expect((result as { documents: { document: Document }[] }).documents.map(entry => entry.document._id)).toEqual([
    'c',
    'b',
  ]);
  await server.run(() => Notes.remove('c'));
  const [change] = await client.until(frame => frame.kind === 'change');
  // With c gone, b moves up and isn't mentioned, as it was sent before; a enters the first two and
  // comes as a whole document.
  expect(change).toMatchObject({
    changes: [
      { id: 'c', gone: true },
      { id: 'a', put: { text: 'a' } },
    ],
  });
  client.socket.close();
});

test('refusals say code and reason, faults keep their matter to themselves, and neither stores anything', async () => {
  const client = await connect(server);
  const before = await server.run(() => Notes.count());
  const refused = async (...args: unknown[]) => (await client.call(addNote, ...args))[0];
  expect(await refused('x', 'bad')).toMatchObject({ kind: 'refusal', code: 422, reason: 'No such words' });
  expect(await refused('x', 'fault')).toMatchObject({ code: 500, reason: 'Internal server error' });
  // An object where a text belongs, then a missing argument: both are refused before the operation
  // runs.
  expect(await refused('x', { $ne: 1 })).toMatchObject({ code: 400 });
  expect(await refused('x')).toMatchObject({ code: 400 });
  expect((await client.call({ operationName: 'nothing' }))[0]).toMatchObject({ code: 404 });
  expect(await server.run(() => Notes.count())).toBe(before);
  client.socket.close();
});

test('a call that comes again after a lost connection is answered again, not run again', async () => {
  const first = await connect(server);
  const frame: ClientFrame = { kind: 'call', id: 'once', operation: addNote.operationName, args: ['twice', 'x'] };
  first.send(frame);
  const [answer] = await first.until(message => message.kind === 'answer');
  // Cuts the line without a closing handshake, as a lost network does.
  first.socket.terminate();
  const second = await connect(server);
  second.send({ ...frame, again: true });
  expect(await second.until(message => message.kind === 'answer')).toEqual([answer]);
  // Equal answers alone could come from two runs; the single note shows that the operation ran
  // once.
  expect(await server.run(() => Notes.count({ room: 'twice' }))).toBe(1);
  second.socket.close();
});

test('a call that waits for long lets the next ones start, also when it comes again on another line', async () => {
  const call = { kind: 'call' as const, id: 'long', operation: wait.operationName, args: [] as unknown[] };
  const next = (id: string) => ({ ...call, id, operation: addNote.operationName, args: ['waiting', id] });
  const first = await connect(server);
  first.send(call, next('a'));
  await first.until(frame => frame.kind === 'answer' && frame.id === 'a');
  const second = await connect(server);
  // The long call is still running, so this line joins it instead of starting it. It said long ago
  // that the next ones may start, and that has to hold for the calls behind it on this line as
  // well.
  second.send({ ...call, again: true }, next('b'));
  await second.until(frame => frame.kind === 'answer' && frame.id === 'b');
  open();
  const [answer] = await second.until(frame => frame.kind === 'answer' && frame.id === 'long');
  expect(answer).toMatchObject({ value: 'waited' });
});

test('a page of a version that is no longer spoken is told to load anew, and a newer one to come again', async () => {
  // Each version lies one step outside the range that is spoken. 1013 is the WebSocket code for
  // trying again later.
  for (const [version, wanted] of [
    [oldestVersion - 1, outdated],
    [protocolVersion + 1, 1013],
  ]) {
    const socket = new WebSocket(`${server.url.replace('http', 'ws')}/live`);
    socket.on('open', () => socket.send(write([{ kind: 'hello', version }])));
    expect(await new Promise(resolve => socket.on('close', resolve))).toBe(wanted);
  }
});

test('one client can ask for much, and for no more than that', async () => {
  const client = await connect(server);
  // 60 messages of 50 calls make 3000. No operation has this name, so they cost little, but each
  // must be answered, up to `many59.49`.
  const calls = Array.from({ length: 60 }, (_, round) =>
    Array.from({ length: 50 }, (_, i): ClientFrame => {
      return { kind: 'call', id: `many${round}.${i}`, operation: 'nothing', args: [] };
    }),
  );
  for (const frames of calls) client.send(...frames);
  await client.until(frame => 'id' in frame && frame.id === 'many59.49');
  // Listens before the subscriptions leave, so that the end of the connection can't be missed.
  // 1008 is the WebSocket code for a broken policy.
  const closed = new Promise(resolve => client.socket.on('close', resolve));
  for (let i = 0; i < 501; i++) client.send({ kind: 'subscribe', id: `s${i}`, publication: 'test latest', args: [] });
  expect(await closed).toBe(1008);
});

test('a call of stages that comes again goes on after those that were done, and its documents have their ids', async () => {
  const client = await connect(server);
  const call: ClientFrame & { kind: 'call' } = {
    kind: 'call',
    id: 'twoSteps',
    operation: addTwo.operationName,
    args: ['attic'],
  };
  const answered = (frame: ServerFrame) => 'id' in frame && frame.id === call.id;
  isBroken = true;
  client.send(call);
  await client.until(answered);
  isBroken = false;
  client.send({ ...call, again: true });
  // An id follows from the call's id, the collection and the count of documents made so far. The
  // second run therefore has to go on counting at 1 although it skips the first insert; starting
  // at 0 again, it would give the second note the first one's id.
  const ids = [0, 1].map(count => derivedId(call.id, Notes.name, count));
  expect(await client.until(answered)).toContainEqual({ kind: 'answer', id: call.id, value: ids });
  expect((await server.run(() => Notes.find({ room: 'attic' }))).map(({ _id }) => _id).sort()).toEqual(ids.sort());
  // The result of a stage stays on the server: no call of another id is answered with it.
  const other = `${call.id}/0`;
  client.send({ ...call, id: other, again: true });
  const own = [0, 1].map(count => derivedId(other, Notes.name, count));
  const answer = await client.until(frame => 'id' in frame && frame.id === other);
  expect(answer).toContainEqual({ kind: 'answer', id: other, value: own });
  client.socket.close();
});

test('events reach those who listen and may, from the next call on', async () => {
  const client = await connect(server);
  client.send({ kind: 'listen', stream: 'test bells', event: 'private' });
  client.send({ kind: 'listen', stream: 'test bells', event: 'noon' });
  // Nothing confirms a `listen`, so the call right behind it must already find it in force. The
  // event stands before the answer in the same message.
  const [first] = await client.call(ring, 'noon');
  expect(first).toMatchObject({ kind: 'event', event: 'noon' });
  await client.call(ring, 'private');
  client.messages.length = 0;
  const [event] = await client.call(ring, 'noon');
  // Compares the whole frame: the date has to arrive as a date, not as text.
  expect(event).toEqual({ kind: 'event', stream: 'test bells', event: 'noon', payload: { at: new Date(1) } });
  client.socket.close();
});

test('whoever loses the right to hear an event hears it no more, until the right is back', async () => {
  const rename = (username: string) =>
    server.run(() => Users.update('ringer', user => void Object.assign(user, { username })));
  await server.run(() => Users.insert({ _id: 'ringer', username: 'ringer' }));
  const client = await connect(server);
  client.send({ kind: 'login', id: 'ringerIn', method: 'test', args: 'ringer' });
  await client.until(frame => frame.kind === 'user');
  client.send({ kind: 'listen', stream: 'test bells', event: 'private' });
  // Old messages are thrown away first, so that an event of an earlier ring can't count for this
  // one.
  const hears = async () => {
    client.messages.length = 0;
    return (await client.call(ring, 'private')).some(({ kind }) => kind === 'event');
  };
  expect(await hears()).toBe(true);
  await rename('nobody');
  // The right is looked at again after the user's change, at no fixed moment, so the bell is rung
  // until the outcome fits. `listen` isn't sent a second time: the same listening has to fall
  // silent and wake up again.
  await eventually(async () => expect(await hears()).toBe(false));
  await rename('ringer');
  await eventually(async () => expect(await hears()).toBe(true));
  client.socket.close();
});

test('an author’s long call rests between its stages while others have work', async () => {
  // A server of its own, because the load, the list of those present and the measurements are made
  // up here.
  const server = await testServer();
  const measured = vi.spyOn(performance, 'eventLoopUtilization');
  onTestFinished(async () => {
    measured.mockRestore();
    computed.mockRestore();
    await server.close();
  });
  // `cpuUsage` counts in microseconds and `busy` in milliseconds. Together with an event loop that
  // is never idle, this makes the thread look fully occupied without costing real time.
  const computed = vi.spyOn(process, 'cpuUsage').mockImplementation(() => ({ user: busy * 1000, system: 0 }));
  measured.mockImplementation(() => ({ active: busy, idle: 0, utilization: 1 }));
  takeMuchFrom(user => user.username === 'author');
  await server.run(() => Users.insert({ _id: 'author', username: 'author' }));
  const client = await connect(server);
  client.send({ kind: 'login', id: 'in', method: 'test', args: 'author' });
  await client.until(frame => frame.kind === 'user');
  // With nobody else present there would be no one to rest for.
  server.pace.isHere('another network');
  const [answer] = await client.call(writeMuch);
  // If the call is refused, there is no value to take apart or the times fall back to 0, and the
  // test fails rather than passes.
  const [first = 0, second = 0] = (answer as unknown as { value: number[] }).value;
  expect(second - first).toBeGreaterThan(400);
  client.socket.close();
});
