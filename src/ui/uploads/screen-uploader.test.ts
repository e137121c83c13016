import { beforeEach, expect, test, vi } from 'vitest';
import { provideLive } from '#platform/shared/collection.ts';
import { Failure } from '#platform/shared/failures.ts';
import { notices } from '../notices.ts';
import { uploader } from './screen-uploader.ts';

const page = { name: 'gameleaderMessagesToTeam', params: { _id: 'g1', _team: 'fox' } };
const image = { url: 'https://files/user-generated/photos/a.jpg' };
const photo = new File([Uint8Array.of(0xff, 0xd8, 0xff)], 'a.jpg');
const said: unknown[][] = [];
let sending: () => Promise<string>;
let gone: string | undefined;

vi.stubGlobal('navigator', {});
vi.mock('../navigation.ts', () => ({ currentPage: () => page }));
vi.mock('#platform/client/page.ts', () => ({
  pageClient: () => ({
    user: { roles: [{ role: 'gameleader' }] },
    userId: 'host',
    connection: { status: 'connected' },
    async callOnce(_id: string, { operationName }: { operationName: string }, ...args: unknown[]) {
      said.push([operationName, ...args]);
      if (args.includes(gone)) throw new Failure(404, 'No such team');
      return { _id: 'u1', image };
    },
  }),
  clientState: { get: () => undefined },
}));
vi.mock('#platform/client/upload.ts', () => ({
  Upload: class {
    send = () => sending();
  },
}));
const teams = ['fox', 'owl', 'elk'].map(_id => ({ _id, teamName: _id, groupId: 'g1' }));
provideLive(
  () => ({ find: () => teams, findOne: (id: string) => teams.find(({ _id }) => _id === id), count: () => 3 }) as never,
);
vi.spyOn(console, 'warn').mockReturnValue();

const failed = /^Your photo wasn’t sent/;
const shown: string[] = [];
const sender = uploader({ showUploadNotification: ({ message }) => shown.push(message) });

beforeEach(() => {
  sending = async () => image.url;
  for (const list of [said, shown]) list.length = 0;
});

test("a host's picture for the whole game reaches all teams at once, with a word for each", async () => {
  await sender.startPhotoUploadCallback()(photo, null, 'game');
  const steps = ['insertUpload', 'createMessage'].flatMap(step => teams.map(() => step));
  expect(said.map(([name]) => name)).toEqual(steps);
  expect(said.filter(([name]) => name === 'createMessage').map(([, , from, to]) => [from, to])).toEqual(
    teams.map(({ _id: teamId }) => ['host', { teamId, groupId: 'g1' }]),
  );
  expect(shown).toEqual(['Photo sent']);
  expect(notices.map(({ message }) => message)).toEqual(teams.map(({ teamName }) => `Photo sent to ${teamName}`));
});

test('a picture for the whole game reaches the other teams when one of them can’t get it', async () => {
  gone = 'owl';
  await sender.startPhotoUploadCallback()(photo, null, 'game');
  gone = undefined;
  const told = ['Photo sent to fox', 'The message did not reach owl', 'Photo sent to elk'];
  expect(notices.slice(-3).map(({ message }) => message)).toEqual(told);
});

test('a picture for a game without teams has reached nobody', async () => {
  const all = teams.splice(0);
  await sender.startPhotoUploadCallback()(photo, null, 'game');
  teams.push(...all);
  expect(shown).toEqual([expect.stringMatching(failed)]);
});

test("a host's picture goes to the team whose conversation was open when it was chosen", async () => {
  sending = async () => {
    page.params._team = 'owl';
    return image.url;
  };
  await sender.startPhotoUploadCallback()(photo);
  page.params._team = 'fox';
  const to = { teamId: 'fox', groupId: 'g1' };
  expect(said.at(-1)).toEqual(['createMessage', expect.anything(), 'host', to, 'HostToTeam']);
});

test.each([
  ['is empty', new File([], 'a.jpg'), failed],
  ['is lost on its way', photo, failed],
  ['is none', new File(['%PDF'], 'a.jpg'), /format can’t be used/],
])('a picture that %s says so and waits for nobody', async (_what, file, why) => {
  sending = () => Promise.reject(new Failure('connection-lost', 'The file could not be stored'));
  await sender.startPhotoUploadCallback()(file);
  expect([said, shown, sender.processingUpload]).toEqual([[], [expect.stringMatching(why)], undefined]);
});
