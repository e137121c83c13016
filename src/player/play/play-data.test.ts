import { beforeAll, expect, test, vi } from 'vitest';
import { createPageClient } from '#platform/client/page.ts';
import { ScriptedServer, settled } from '#platform/client/scripted-server.ts';
import { memoryStorage } from '#platform/client/storage.ts';
import { activeTeam } from '#ui/client-state.ts';
import { PlayData } from './play-data.ts';

vi.mock('#ui/navigation.ts', () => ({ currentPage: () => ({ params: { _id: 'group' } }) }));

const server = new ScriptedServer();
const play = new PlayData();

const game = { genericProperties: { gameTypeTheme: 'gone' } };
const group = { _id: 'group', groupMainMode: true, events: [{ _id: 'placed' }], game };
const team = { _id: 'team', groupId: 'group', events: [{ _id: 'own' }], othersVisible: { visible: true } };
const device = { _id: 'device', teamId: 'team', deviceId: 'phone', main: false };

/** Lets the server send these records from now on. */
async function receive(collection: string, ...records: { _id: string; [field: string]: unknown }[]) {
  const documents = records.map(document => ({ version: Date.now(), document }));
  server.line.say({ kind: 'result', query: collection, collection, documents });
  await settled();
}

beforeAll(async () => {
  const storage = memoryStorage();
  storage.setItem('deviceId', 'phone');
  vi.stubGlobal('location', { origin: 'http://server' });
  vi.stubGlobal('localStorage', storage);
  const client = createPageClient({ storage, WebSocket: server.WebSocket });
  client.state.set(activeTeam, 'team');
  await settled();
  await receive('Groups', group);
  await receive('Teams', team, { _id: 'others' }, { _id: 'lost' });
  await receive('Tracks', { _id: '1', team: 'team' }, { _id: '2', team: 'others' });
});

test('triggers that teams placed are on the map of every team that has triggers', async () => {
  expect(play.team.events.map(({ _id }) => _id)).toEqual(['own', 'placed']);
  await receive('Teams', { ...team, events: [] });
  expect(play.team.events).toEqual([]);
});

test('other teams show where they are known to be, as long as this one may see them', async () => {
  await receive('Teams', team, { _id: 'others' }, { _id: 'lost' });
  expect(play.otherTeams.map(({ _id, lastTrack }) => [_id, lastTrack._id])).toEqual([['others', '2']]);
  await receive('Teams', { ...team, othersVisible: { visible: false } }, { _id: 'others' });
  expect(play.otherTeams).toEqual([]);
});

test('a phone is the main device unless its record in a group with main devices says otherwise', async () => {
  expect(play.userDevice).toEqual({ main: true });
  await receive('Devices', device);
  expect([play.userDevice, play.mainTrack?._id]).toEqual([device, '1']);
  expect(play.subscriptions).toContainEqual(['Devices', 'team', 'phone']);
  await receive('Devices', { ...device, main: true });
  expect([play.userDevice.main, play.mainTrack]).toEqual([true, undefined]);
  await receive('Devices', device);
  await receive('Groups', { ...group, groupMainMode: false });
  expect(play.userDevice).toEqual({ main: true });
  expect(play.subscriptions.map(([name]) => name)).not.toContain('Devices');
});

test('a theme that is gone gives way to the fallback theme, and a page outlives its records', async () => {
  const uiVersion = 'new';
  await receive('Themes', { _id: 'old', name: 'Default', uiVersion, newTheme: { background: '#123456' } });
  expect(play.theme).toMatchObject({ _id: 'old', background: '#123456' });
  await receive('Themes', { _id: 'gone', name: 'Sea', uiVersion, newTheme: { background: '#0000ff' } });
  expect(play.theme).toMatchObject({ _id: 'gone', background: '#0000ff' });
  await receive('Teams');
  expect([play.foundTeam, play.team._id]).toEqual([undefined, 'team']);
});
