import { beforeEach, describe, expect, test, vi } from 'vitest';
import { globals } from '#core/globals.ts';
import { isPageHeld } from '#platform/client/held-page.ts';
import { provideLive } from '#platform/shared/collection.ts';
import { Failure } from '#platform/shared/failures.ts';
import { eventually } from '#tests/support/eventually.ts';
import { Uploader } from '#ui/uploads/uploader.ts';
import { tell } from './notices.ts';
import { PhotoCapture } from './photo-capture.ts';

/** The page that the players see, and the answers of the storage and the server. */
const page = { name: 'play.assignments_new.item_new', params: { _id: 'g1', _eventId: 'mill' } };
const user = { roles: [{ role: 'group' }] };
const answers: Record<string, unknown> = {};
let store: () => Promise<string>;
const said: unknown[][] = [];
const visited: unknown[] = [];
const told: string[] = [];

// A browser that lets pages keep nothing.
const locks: { request(...args: unknown[]): Promise<unknown> } = {
  request: () => Promise.reject(new Error('The request was denied.')),
};
vi.stubGlobal('navigator', { locks });
vi.mock('#ui/navigation.ts', () => ({ currentPage: () => page, goTo: (...to: unknown[]) => visited.push(to) }));
vi.mock('#ui/notices.ts', () => ({ noticeLater: (message: string) => told.push(message) }));
vi.mock('#platform/client/page.ts', () => ({
  pageClient: () => ({
    user,
    userId: 'u1',
    connection: { status: 'connected' },
    async callOnce(id: string, { operationName }: { operationName: string }, ...args: unknown[]) {
      said.push([id, operationName, ...args]);
      if (answers[operationName] instanceof Error) throw answers[operationName];
      return answers[operationName];
    },
  }),
  clientState: { get: () => 'fox' },
}));
vi.mock('#platform/client/upload.ts', () => ({
  Upload: class {
    send = () => store();
    abort() {}
  },
}));
let kept: unknown[] = [];
let keeps: boolean | Promise<boolean> = true;
vi.mock('#ui/uploads/kept-sendings.ts', () => ({
  keepSending: async () => keeps,
  forgetSending() {},
  keptSendings: async () => kept,
}));
const teams = ['fox', 'owl'].map(_id => ({ _id, groupId: 'g1' }));
provideLive(() => ({ find: () => teams, findOne: () => undefined, count: () => 2 }) as never);
vi.spyOn(console, 'warn').mockReturnValue();

const image = { url: 'https://files/user-generated/photos/a.gif' };
const photo = new File(['GIF89a'], 'a.gif', { type: 'image/gif' });
const question = { eventId: 'mill', actionId: 'shot' };
const lost = new Failure('connection-lost', 'The file could not be stored');
const failed = 'Your photo wasn’t sent. Please try again.';
let uploader: Uploader;

beforeEach(() => {
  store = async () => image.url;
  Object.assign(answers, { insertUpload: { _id: 'photo1', image }, handleEventTriggered: { result: {} } });
  user.roles = [{ role: 'group' }];
  for (const list of [said, visited, told]) list.length = 0;
  uploader = new Uploader(tell);
});

test('a photo that did not arrive waits for another try, whose calls are the same ones', async () => {
  answers.handleEventTriggered = new Failure(500, 'Something went wrong');
  expect(await uploader.startPhotoUpload(photo, question)).toBe(false);
  expect(told).toEqual([failed]);
  expect(uploader.processingUpload).toMatchObject({ type: 'photo', uploading: false });
  expect(uploader.isAnswering('mill')).toBe(false);

  answers.handleEventTriggered = { result: {} };
  store = () => Promise.reject(new Error('It is stored already.'));
  const first = said.splice(0);
  uploader.tryAgain();
  await eventually(() => expect(uploader.processingUpload).toBeUndefined());
  expect(said).toEqual(first);
  expect(said[1]?.slice(1, 6)).toEqual([
    'handleEventTriggered',
    'g1',
    'fox',
    'mill',
    { actionId: 'shot', photoId: 'photo1', givenAt: expect.any(Number) },
  ]);
  expect(visited).toEqual([['play.home_new', { _id: 'g1' }]]);
});

test.each([
  ['holds its page until it is sent or given up, where the phone keeps nothing', false],
  ['leaves its page free once the phone keeps it', true],
  ['holds its page no longer where the phone never says whether it keeps it', new Promise<boolean>(() => {})],
])('a photo %s', async (_whose, isKept) => {
  keeps = isKept;
  store = () => Promise.reject(lost);
  const sent = uploader.startPhotoUpload(photo, question);
  expect(isPageHeld()).toBe(true);
  await sent;
  expect(isPageHeld()).toBe(isKept !== true);
  uploader.cancelUpload();
  await eventually(() => expect(isPageHeld()).toBe(false));
  keeps = true;
});

test.each([
  ['the storage', 400],
  ['the storage', 429],
  ['the server', 403],
])('a photo that %s refuses (%i) waits for another try, or until it is given up', async (who, code) => {
  const refusal = new Failure(code, 'Not now');
  if (who === 'the server') answers.insertUpload = refusal;
  else store = () => Promise.reject(refusal);
  await uploader.startPhotoUpload(photo, question);
  expect(uploader.processingUpload).toMatchObject({ type: 'photo', uploading: false });
  uploader.cancelUpload();
  expect([uploader.processingUpload, told]).toEqual([undefined, [failed]]);
});

test('another photo takes the place of the one that waits', async () => {
  store = () => Promise.reject(lost);
  await uploader.startPhotoUpload(photo, question);
  store = async () => image.url;
  await uploader.startPhotoUpload(photo, question);
  expect([uploader.processingUpload, told]).toEqual([undefined, [failed]]);
});

test.each([
  ['a photo whose tab is closed goes on from the one that shows', 1],
  ['a photo that another tab has sent isn’t sent again', 0],
])('%s', async (_what, left) => {
  const sending = { id: 's1', userId: 'u1', type: 'photo', groupId: 'g1', teamIds: ['fox'], file: photo };
  kept = [sending];
  let close = () => {};
  const denied = locks.request;
  locks.request = (_name, _options, run) =>
    new Promise(ended => {
      close = () => ended((run as (lock: object) => unknown)({}));
    });
  await uploader.resume(new AbortController().signal);
  expect(said).toEqual([]);
  kept = kept.slice(0, left);
  close();
  locks.request = denied;
  await new Promise(resolve => setTimeout(resolve, 50));
  await eventually(() => expect(said.filter(([, name]) => name === 'insertUpload')).toHaveLength(left));
  kept = [];
});

test('of two photos on their way the one that showed is cancelled, and nothing when it has arrived', async () => {
  const arrive: (() => void)[] = [];
  store = () => new Promise(stored => arrive.push(() => stored(image.url)));
  const first = uploader.startPhotoUpload(photo, question);
  await eventually(() => expect(arrive).toHaveLength(1));
  const shown = uploader.processingUpload?.id;
  const second = uploader.startPhotoUpload(photo, { eventId: 'bridge', actionId: 'shot' });
  await eventually(() => expect(arrive).toHaveLength(2));
  arrive[0]?.();
  expect(await first).toBe(true);
  uploader.cancelUpload(shown);
  expect(uploader.isAnswering('bridge')).toBe(true);
  uploader.cancelUpload();
  arrive[1]?.();
  expect(await second).toBe(false);
});

test.each([
  [415, /screenshot/],
  [413, /too large/],
])('what can never be sent (%i) offers no other try, and says what helps', async (code, message) => {
  store = () => Promise.reject(new Failure(code, 'Not taken'));
  expect(await uploader.startPhotoUpload(photo, question)).toBe(false);
  expect(uploader.processingUpload).toBeUndefined();
  expect(told).toEqual([expect.stringMatching(message)]);
});

test.each([
  ['opened something', { openDirect: true }, 'mill'],
  ['came when its player had moved on', {}, 'bridge'],
])('the page stays after an answer that %s', async (_what, result, open) => {
  answers.handleEventTriggered = { result };
  page.params._eventId = open;
  expect(await uploader.startPhotoUpload(photo, question)).toBe(true);
  page.params._eventId = 'mill';
  expect(visited).toEqual([]);
});

test.each([
  ['too late', { code: globals.QUESTION_EXPIRED }, ['Too late: your team has gone on already.']],
  ['before the next try is open', { code: globals.WAIT_FOR_RETRY_TIMEOUT }, [failed]],
  ['after another one', { code: globals.APPROVAL_REQUIRED }, ['Being checked']],
  ['in time, and is told of by the engine', { code: globals.APPROVAL_REQUIRED, display: true }, []],
])('a photo that arrives %s', async (_when, result, message) => {
  answers.handleEventTriggered = { result };
  await uploader.startPhotoUpload(photo, question);
  expect(told).toEqual(message);
});

test("a game leader's photo for the whole game is a message to each team, and never an answer", async () => {
  user.roles = [{ role: 'gameleader' }];
  await uploader.startPhotoUpload(photo, question, 'game');
  const picture = { message: '🖼', image };
  expect(said.filter(([, name]) => name !== 'insertUpload').map(([, ...call]) => call)).toEqual(
    teams.map(({ _id: teamId }) => ['createMessage', picture, 'host', { teamId, groupId: 'g1' }, 'HostToTeam']),
  );
  expect(told).toEqual(['Photo sent']);
});

describe('no photo', () => {
  test.each([
    [20, 'Allow this app to use your camera and photos in your phone’s settings.'],
    ['Selection cancelled.', 'No photo was taken.'],
    ['no image selected', 'No photo was taken.'],
    ['The camera is broken', failed],
  ])('because of %j', (failure, message) => {
    PhotoCapture.errorCallback(failure);
    expect(told).toEqual([message]);
  });

  test('in an empty file', async () => {
    expect(await uploader.startPhotoUpload(new File([], 'a.jpg'))).toBe(false);
    expect([told, said]).toEqual([['Sending stopped. Nothing was sent.'], []]);
  });
});
