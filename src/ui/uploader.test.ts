import { beforeEach, expect, test, vi } from 'vitest';
import { provideLive } from '#platform/shared/collection.ts';
import { Failure } from '#platform/shared/failures.ts';
import { provideCaller } from '#platform/shared/operation.ts';
import { notices } from './notices.ts';
import { uploader, uploadHost } from './uploader.ts';

/** Where the sender is, and what the server says to each operation. */
const page = { name: 'play.inbox.item', params: { _id: 'g1', _eventId: 't1', _team: 'fox' } };
const user = { roles: [{ role: 'group' }] };
const answers: Record<string, unknown> = {};
const said: unknown[][] = [];
const visited: unknown[] = [];
let sending: () => Promise<string>;

const answer = async (name: string, args: unknown[]) => {
  said.push([name, ...args]);
  if (answers[name] instanceof Error) throw answers[name];
  return answers[name];
};

vi.stubGlobal('FileReader', class {});
vi.mock('./navigation.ts', () => ({ currentPage: () => page, goTo: (...to: unknown[]) => visited.push(to) }));
vi.mock('#platform/client/page.ts', () => ({
  pageClient: () => ({ user }),
  clientState: { get: () => 'fox' },
}));
vi.mock('#platform/client/upload.ts', () => ({
  Upload: class {
    send = () => sending();
  },
}));
provideCaller((operation, args) => answer(operation.operationName, args));
const teams = ['fox', 'owl', 'elk'].map(_id => ({ _id, teamName: _id, groupId: 'g1' }));
provideLive(
  () => ({ find: () => teams, findOne: (id: string) => teams.find(({ _id }) => _id === id), count: () => 3 }) as never,
);

const image = { url: 'https://files/user-generated/photos/a.jpg' };
const photo = new File(['…'], 'a.jpg');
let shown: string[];
let sender: ReturnType<typeof uploader>;

beforeEach(() => {
  sending = async () => image.url;
  Object.assign(answers, {
    insertUpload: { _id: 'u1', image },
    handleEventTriggered: { result: {} },
    createMessage: { messageId: 'm1' },
  });
  user.roles = [{ role: 'group' }];
  said.length = 0;
  visited.length = 0;
  shown = [];
  sender = uploader(uploadHost(({ message }) => shown.push(message)));
});

const operations = () => said.map(([name]) => name);

test('a photo answers its assignment, and its sender is back on the map unless something opened', async () => {
  await sender.startPhotoUploadCallback()(photo, 't1');
  expect(said).toEqual([
    [
      'insertUpload',
      expect.objectContaining({ path: 'user-generated/photos/a.jpg', baseUrl: 'https://files/' }),
      'g1',
      'fox',
    ],
    ['handleEventTriggered', 'g1', 'fox', 't1', { photoId: 'u1' }],
  ]);
  expect(visited).toEqual([['play.home', { _id: 'g1' }]]);
  answers.handleEventTriggered = { result: { openDirect: true } };
  await sender.startPhotoUploadCallback()(photo, 't1');
  expect(visited.length).toBe(1);
  expect(shown).toEqual([]);
});

test("a host's picture for the whole game reaches each team, with a word for each", async () => {
  user.roles = [{ role: 'gameleader' }];
  await sender.startPhotoUploadCallback()(photo, null, 'game');
  expect(said.filter(([name]) => name === 'createMessage').map(([, , from, to]) => [from, to])).toEqual(
    teams.map(({ _id: teamId }) => ['host', { teamId, groupId: 'g1' }]),
  );
  expect(shown).toEqual(['Photo sent', 'Photo sent', 'Photo sent']);
  expect(notices.map(({ message }) => message)).toEqual([
    'Photo sent to fox',
    'Photo sent to owl',
    'Photo sent to elk',
  ]);
});

test("a host's picture goes to the team whose conversation was open when it was chosen", async () => {
  user.roles = [{ role: 'gameleader' }];
  sending = async () => {
    page.params._team = 'owl';
    return image.url;
  };
  await sender.startPhotoUploadCallback()(photo);
  page.params._team = 'fox';
  expect(said.at(-1)).toEqual([
    'createMessage',
    expect.anything(),
    'host',
    { teamId: 'fox', groupId: 'g1' },
    'HostToTeam',
  ]);
});

const photoError = 'Your photo wasn’t sent. Please try again.';
const videoError = 'Your video wasn’t sent. Please try again.';

test.each<[string, string, () => unknown, string[], string]>([
  ['an empty photo', 'nothing', () => sender.startPhotoUploadCallback()(new File([], 'a.jpg')), [], photoError],
  [
    'a picture for the chat',
    'createMessage',
    () => sender.startPhotoUploadCallback()(photo),
    ['insertUpload', 'createMessage'],
    photoError,
  ],
  [
    'an answer by video',
    'handleEventTriggered',
    () => sender.startVideoUploadCallback()(photo, 't1'),
    ['insertUpload', 'handleEventTriggered'],
    videoError,
  ],
])('%s that fails says so', async (_what, failing, send, done, message) => {
  answers[failing] = new Failure(403, 'No');
  await send();
  expect(operations()).toEqual(done);
  expect(shown).toEqual([message]);
});

test('a cancelled upload leaves nothing behind', async () => {
  sending = async () => {
    throw new Failure('Aborted', 'The upload was cancelled');
  };
  await sender.startPhotoUploadCallback()(photo, 't1');
  expect([operations(), shown]).toEqual([[], ['Sending stopped. Nothing was sent.']]);
});
