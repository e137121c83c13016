import { autorun, observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { collection } from '#platform/shared/collection.ts';
import { argument, optional, publications } from '#platform/shared/publications.ts';
import { ScriptedServer, settled } from './scripted-server.ts';

const Teams = collection('subscribed teams');
const published = publications({
  Icons: {},
  Themes: { themeId: optional<string>(), part: optional<number>() },
  Messages: { groupId: argument<string>() },
  Teams: { groupId: argument<string>(), fields: optional<string[]>() },
  Billing: {},
});

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

test('a list that is evaluated again keeps what is equal, starts what is new and stops the rest', async () => {
  const server = new ScriptedServer();
  const client = server.client();
  const group = observable.box<string | undefined>(undefined);
  const list = client.subscribeAll(() => {
    const id = group.get();
    return [
      published.Icons(),
      published.Themes({ themeId: id, part: 1 }),
      ...(id ? [published.Messages({ groupId: id })] : []),
    ];
  });
  await settled();
  const { line } = server;
  const readiness: boolean[] = [];
  autorun(() => readiness.push(list.ready));
  const named = (publication: string) => line.heard('subscribe').filter(frame => frame.publication === publication);
  const idOf = (publication: string) => named(publication).at(-1)?.id ?? '';
  line.say({ kind: 'ready', id: idOf('Icons'), queries: [] });
  line.say({ kind: 'ready', id: idOf('Themes'), queries: [] });
  await settled();
  expect(readiness).toEqual([false, true]);

  const themes = idOf('Themes');
  runInAction(() => group.set('g1'));
  await settled();
  expect(readiness).toEqual([false, true, false]);
  vi.advanceTimersByTime(1000);
  await settled();
  expect(line.heard('unsubscribe')).toEqual([{ kind: 'unsubscribe', id: themes }]);
  expect([named('Icons').length, named('Themes').length]).toEqual([1, 2]);
  // A list is ready without the subscription that was refused.
  line.say({ kind: 'ended', id: idOf('Messages'), code: 403, reason: 'Not yours' });
  line.say({ kind: 'ready', id: idOf('Themes'), queries: [] });
  await settled();
  expect(readiness).toEqual([false, true, false, true]);
  list.stop();
  runInAction(() => group.set('g2'));
  await settled();
  vi.advanceTimersByTime(1000);
  await settled();
  expect(line.heard('unsubscribe').length).toBe(4);
});

test('two who want the same share one subscription; what nobody wants leaves the screens at once and the server later', async () => {
  const server = new ScriptedServer();
  const client = server.client();
  const teams = client.live(Teams);
  const first = client.subscribe(published.Teams({ groupId: 'g', fields: ['a'] }));
  const second = client.subscribe(published.Teams({ groupId: 'g', fields: ['a'] }));
  await settled();
  const { line } = server;
  const frames = () => [line.heard('subscribe').length, line.heard('unsubscribe').length];
  const before = frames();
  line.say(
    { kind: 'result', query: 'q', collection: Teams.name, documents: [{ version: 1, document: { _id: 'a' } }] },
    { kind: 'ready', id: line.last('subscribe').id, queries: ['q'] },
  );
  await settled();
  first.stop();
  first.stop();
  await settled();
  expect(teams.count()).toBe(1);
  second.stop();
  await settled();
  expect(teams.count()).toBe(0);
  vi.advanceTimersByTime(900);
  // The next page wants the documents again, and finds those that came meanwhile.
  line.say({ kind: 'change', query: 'q', changes: [{ id: 'b', version: 2, put: { _id: 'b' } }] });
  await settled();
  const third = client.subscribe(published.Teams({ groupId: 'g', fields: ['a'] }));
  expect([third.ready, teams.count()]).toEqual([true, 2]);
  vi.advanceTimersByTime(900);
  await settled();
  expect(frames()).toEqual(before);
  third.stop();
  await settled();
  vi.advanceTimersByTime(1000);
  await settled();
  expect([teams.count(), frames()]).toEqual([0, [before[0], 1]]);
});

test('what was refused is asked for again when somebody else signs in', async () => {
  const server = new ScriptedServer();
  const client = server.client();
  const subscription = client.subscribe(published.Billing());
  await settled();
  const { id } = server.line.last('subscribe');
  server.line.say({ kind: 'ended', id, code: 403, reason: 'Sign in' });
  await settled();
  expect([subscription.ready, subscription.failure?.reason]).toEqual([true, 'Sign in']);
  server.line.say({ kind: 'user', userId: 'ann' });
  await settled();
  expect([subscription.ready, server.line.heard('subscribe').at(-1)?.id]).toEqual([false, id]);
  server.line.say({ kind: 'ready', id, queries: [] });
  await settled();
  expect([subscription.ready, subscription.failure]).toEqual([true, undefined]);
});

test('the console names a subscription that the server does not know or understand, with what it was asked', async () => {
  const said = vi.spyOn(console, 'error').mockImplementation(() => {});
  const server = new ScriptedServer();
  server.client().subscribe(published.Themes({ part: 2 }));
  await settled();
  const { id, args } = server.line.last('subscribe');
  expect(args).toEqual([null, 2]);
  for (const [code, reason] of [
    [403, 'Sign in'],
    [404, 'Not found'],
    [400, 'Invalid argument 2'],
  ] as const) {
    server.line.say({ kind: 'ended', id, code, reason });
  }
  await settled();
  expect(said.mock.calls).toEqual([
    ['The server refused ["Themes",null,2]:', 'Not found'],
    ['The server refused ["Themes",null,2]:', 'Invalid argument 2'],
  ]);
});
