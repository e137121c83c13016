import { autorun, observable, runInAction } from 'mobx';
import { expect, test } from 'vitest';
import { ScriptedServer, settled } from './scripted-server.ts';
import type { Wanted } from './subscriptions.ts';

test('a list that is evaluated again keeps what is equal, starts what is new and stops the rest', async () => {
  const server = new ScriptedServer();
  const client = server.client();
  const group = observable.box<string | undefined>(undefined);
  const list = client.subscribeAll(() => {
    const id = group.get();
    return [['Icons'], ['Themes', id ?? null, { part: 1 }], ...(id ? ([['Messages', id]] as Wanted[]) : [])];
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
  expect(line.heard('unsubscribe')).toEqual([{ kind: 'unsubscribe', id: themes }]);
  expect([named('Icons').length, named('Themes').length]).toEqual([1, 2]);
  // One that was refused no longer counts.
  line.say({ kind: 'ended', id: idOf('Messages'), code: 403, reason: 'Not yours' });
  line.say({ kind: 'ready', id: idOf('Themes'), queries: [] });
  await settled();
  expect(readiness).toEqual([false, true, false, true]);
  list.stop();
  runInAction(() => group.set('g2'));
  await settled();
  expect(line.heard('unsubscribe').length).toBe(4);
});

test('two who want the same share one subscription, and the next page takes it over', async () => {
  const server = new ScriptedServer();
  const client = server.client();
  const first = client.subscribe('Teams', 'g', { a: 1 });
  const second = client.subscribe('Teams', 'g', { a: 1 });
  await settled();
  const wanted = () => server.line.heard('subscribe').filter(frame => frame.publication === 'Teams');
  expect(wanted().length).toBe(1);
  first.stop();
  first.stop();
  await settled();
  second.stop();
  const third = client.subscribe('Teams', 'g', { a: 1 });
  await settled();
  expect([wanted().length, server.line.heard('unsubscribe').length]).toEqual([1, 0]);
  third.stop();
  await settled();
  expect(server.line.heard('unsubscribe').length).toBe(1);
});

test('what was refused is asked for again when somebody else signs in', async () => {
  const server = new ScriptedServer();
  const client = server.client();
  const subscription = client.subscribe('Billing');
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
