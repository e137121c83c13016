/*
 * Runs clients against a scripted server to check signing in and out and how long client state
 * lives. Clients that share one storage stand for reloads, tabs or several accounts in one
 * browser. The tests put the server's frames on the line by hand and let pending work settle
 * between them, so that they can look at the states in between. A sign-in goes through `letIn`,
 * which must follow the client's login request, because it answers the id found there.
 */
import { autorun } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ServerFrame } from '#platform/shared/protocol.ts';
import { Users } from '#platform/shared/users.ts';
import { ScriptedServer, settled } from './scripted-server.ts';
import { stateKey } from './state.ts';
import { memoryStorage } from './storage.ts';

let server: ScriptedServer;
let storage: ReturnType<typeof memoryStorage>;
beforeEach(() => {
  server = new ScriptedServer();
  storage = memoryStorage();
  // The user is read from the token: "ann-token" belongs to "ann", and no token to nobody.
  server.userOf = token => token?.split('-')[0] ?? null;
});

const account = (_id: string): ServerFrame => ({
  kind: 'result',
  query: `user-${_id}`,
  collection: 'users',
  documents: [{ version: 1, document: { _id } }],
});

/** Answers the client's last login as the server does: the account follows a moment later. */
async function letIn(userId: string) {
  await settled();
  // Another client may have connected since, so the newest connection that has heard a login is
  // taken, not simply the newest one.
  const line = server.connections.findLast(one => one.heard('login').length) ?? server.line;
  const { id } = line.last('login');
  const value = { userId, token: `${userId}-token`, expires: new Date(0) };
  line.say({ kind: 'user', userId }, { kind: 'answer', id, value });
  // The account is held back until the answer has taken effect, which makes the state with a user
  // id but no account visible.
  await settled();
  line.say(account(userId));
}

/**
 * The keys cover the three lifetimes: with the login, with the device, and in memory alone where
 * `keep` is left out.
 */
const activeTeam = stateKey<string>('test.activeTeam', { keep: 'login' });
const accessCode = stateKey<string>('test.accessCode', { keep: 'login' });
const typed = stateKey<object>('test.typed', { keep: 'login' });
const hideSnow = stateKey('test.hideSnow', { keep: 'device', initial: false });
const zoom = stateKey('test.zoom', { initial: 3 });

test('a login is under way until the account is here; a reload resumes it, and hooks run once for each', async () => {
  const client = server.client({ storage });
  const states: unknown[] = [];
  autorun(() => states.push([client.userId, client.user?._id, client.loggingIn]));
  const onLogin = vi.fn();
  client.onLogin(onLogin);
  const login = client.loginWithPassword('ann', 'secret');
  await letIn('ann');
  await login;
  // The request and the wait for the account are counted apart, and the second begins before the
  // first ends. So `loggingIn` stays true without a gap, and turns false one step after the
  // account shows up.
  expect(states).toEqual([
    [null, undefined, false],
    [null, undefined, true],
    ['ann', undefined, true],
    ['ann', 'ann', true],
    ['ann', 'ann', false],
  ]);
  expect(onLogin).toHaveBeenCalledOnce();

  const worker = client.connectTo('https://worker.example');
  await settled();
  expect([server.line.last('hello').token, worker.userId]).toEqual(['ann-token', 'ann']);
  expect(worker.connection.address).toBe('wss://worker.example/live');
  // This ends the login of the worker's client alone: the reload below still finds ann's in the
  // storage.
  worker.logout();

  const reloaded = server.client({ storage });
  reloaded.onLogin(onLogin);
  await settled();
  // The stored login gives the user id at once; the login is under way until the account comes.
  expect([reloaded.userId, reloaded.loggingIn]).toEqual(['ann', true]);
  expect(server.line.last('hello').token).toBe('ann-token');
  server.line.say(account('ann'));
  await settled();
  // Two calls in all: one for the login, one for the page that resumed it.
  expect([reloaded.user?._id, reloaded.loggingIn, onLogin.mock.calls.length]).toEqual(['ann', false, 2]);
});

test('a refused login changes nothing; a kept login that no longer holds signs out', async () => {
  storage.setItem('login', '{"userId":"ann","token":"old"}');
  server.userOf = () => null;
  const client = server.client({ storage });
  const onLogout = vi.fn();
  client.onLogout(onLogout);
  await settled();
  // The client starts out as ann from the storage. When the server knows no user for the token,
  // she is signed out like anybody else, which removes the stored login and calls the hook.
  expect([client.userId, client.loggingIn, storage.getItem('login')]).toEqual([null, false, null]);
  expect(onLogout).toHaveBeenCalledOnce();
  const login = client.loginWithToken('wrong');
  await settled();
  server.line.say({ kind: 'refusal', id: server.line.last('login').id, code: 403, reason: 'No' });
  await expect(login).rejects.toMatchObject({ code: 403 });
  expect([client.userId, client.loggingIn]).toEqual([null, false]);
});

test('signing out counts at once; the server hears of it when it has answered all before', async () => {
  const client = server.client({ storage });
  const login = client.loginWithPassword('ann', 'secret');
  await letIn('ann');
  await login;
  server.line.say({ kind: 'ready', id: server.line.last('subscribe').id, queries: ['user-ann'] });
  await settled();
  const held = () => client.live(Users).count();
  // This call is still unanswered when ann signs out, so the logout has to wait behind it.
  const waiting = client.callByName('test.last');
  client.logout();
  void client.loginWithPassword('bob', 'secret');
  // Nothing has been awaited since `logout`, so this holds before the server can have heard of it.
  expect([client.userId, held(), storage.getItem('login')]).toEqual([null, 0, null]);
  await settled();
  // Should the line break now, the call that ann made before she left is still hers.
  server.line.break();
  client.connection.reconnect();
  await settled();
  const { line } = server;
  const requests = () => line.received.map(({ kind }) => kind).filter(kind => kind !== 'subscribe');
  // The new connection still signs in with ann's token, as the server has not confirmed the
  // logout. Her call is made again under it, while the logout and bob's login wait.
  expect([requests(), line.last('hello').token]).toEqual([['hello', 'call'], 'ann-token']);
  line.say(account('ann'), { kind: 'ready', id: line.last('subscribe').id, queries: ['user-ann'] });
  line.say({ kind: 'answer', id: line.last('call').id, value: 1 });
  await settled();
  // Ann's account has come over the line once more, yet nobody is signed in here and no account
  // shows. The answer to her call lets the logout out; bob's login is not sent until that is
  // answered, too.
  expect([await waiting, client.userId, held(), requests()]).toEqual([1, null, 0, ['hello', 'call', 'logout']]);
  line.say({ kind: 'user', userId: null }, { kind: 'answer', id: line.last('logout').id, value: null });
  await letIn('bob');
  await settled();
  expect([client.userId, client.user?._id]).toEqual(['bob', 'bob']);
});

test('client state lives as long as it was declared to', async () => {
  const client = server.client({ storage });
  client.state.set(accessCode, 'ABC234');
  const login = client.loginWithPassword('ann', 'secret');
  await letIn('ann');
  await login;
  client.state.set(activeTeam, 't1');
  client.state.set(hideSnow, true);
  client.state.set(zoom, 5);
  const kept = (of = client) => [accessCode, activeTeam, hideSnow, zoom].map(key => of.state.get(key as never));
  expect(kept()).toEqual(['ABC234', 't1', true, 5]);
  // A new client on the same storage finds all but `zoom`, which is back at its initial 3.
  expect(kept(server.client({ storage }))).toEqual(['ABC234', 't1', true, 3]);
  // Two tabs keep what each of them sets, and one takes over what the other has changed when it asks for it.
  const tab = server.client({ storage });
  await settled();
  client.state.set(activeTeam, 't2');
  tab.state.set(accessCode, 'XYZ234');
  expect(kept(tab).slice(0, 2)).toEqual(['XYZ234', 't1']);
  tab.state.follow(activeTeam);
  expect(kept(tab).slice(0, 2)).toEqual(['XYZ234', 't2']);
  // The tabs wrote different keys, and neither write has undone the other.
  expect(kept(server.client({ storage })).slice(0, 2)).toEqual(['XYZ234', 't2']);
  const draft = { name: 'Fox', icon: undefined };
  tab.state.set(typed, draft);
  tab.state.follow(typed);
  // Following a key that no other tab has changed must leave the very same object, not a copy read
  // back from the storage.
  expect(tab.state.get(typed)).toBe(draft);

  client.logout();
  // Signing out forgets what was kept with the login; the device's setting stays.
  expect(kept(server.client({ storage }))).toEqual([undefined, undefined, true, 3]);
});

test('two accounts in one browser keep what is theirs, until each of them signs out', async () => {
  // Entries as a page of the version before has left them.
  const before = { [activeTeam.name]: { value: 't1', userId: 'ann' }, [accessCode.name]: { value: 'X', userId: null } };
  storage.setItem('login-state', JSON.stringify(before));
  const signIn = async (name: string) => {
    const client = server.client({ storage });
    const login = client.loginWithPassword(name, 'secret');
    await letIn(name);
    await login;
    return client;
  };
  const kept = ({ state }: typeof ann) => [accessCode, activeTeam].map(key => state.get(key));
  const ann = await signIn('ann');
  // Bob's client will open a newer connection, so ann's is remembered here to end her login later.
  const annsLine = server.line;
  // Whoever signs in first takes over the entries that were set before.
  expect(kept(ann)).toEqual(['X', 't1']);
  const bob = await signIn('bob');
  expect(kept(bob)).toEqual([undefined, undefined]);
  bob.state.set(activeTeam, 't2');
  ann.state.set(accessCode, 'Y');
  ann.state.follow(activeTeam);
  // Both accounts have a value under the same key: bob's "t2" doesn't reach ann, even when she
  // follows it.
  expect(kept(ann)).toEqual(['Y', 't1']);

  // Ann's login ends without her doing: her entries show until somebody signs in, and are there again when she does.
  annsLine.say({ kind: 'user', userId: null });
  await settled();
  bob.logout();
  expect([ann.userId, kept(ann), kept(server.client({ storage }))]).toEqual([null, ['Y', 't1'], ['Y', 't1']]);
  // Bob's own "t2" went when he signed out, and ann's entries stay hidden from him.
  expect(kept(await signIn('bob'))).toEqual([undefined, undefined]);
  expect(kept(await signIn('ann'))).toEqual(['Y', 't1']);
});

test('an equal value re-renders nothing, and a full or forbidden storage breaks nothing', () => {
  const forbidden = () => {
    throw new Error('QuotaExceededError');
  };
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const client = server.client({ storage: { getItem: forbidden, setItem: forbidden, removeItem: forbidden } });
  const languages = stateKey<unknown>('test.languages', { keep: 'device' });
  let renders = 0;
  autorun(() => {
    client.state.get(languages);
    renders++;
  });
  client.state.set(languages, ['de', { at: new Date(1) }]);
  // An equal value made of new objects, a date among them, counts as no change. The two renders
  // are the first run and the first `set`.
  client.state.set(languages, ['de', { at: new Date(1) }]);
  client.state.set(activeTeam, 't1');
  client.state.follow(activeTeam);
  expect(client.state.get(activeTeam)).toBe('t1');
  expect([renders, client.state.get(languages)]).toEqual([2, ['de', { at: new Date(1) }]]);
  expect(warn).toHaveBeenCalledTimes(2);
  // The name is already declared for the device, so declaring it again for memory throws.
  expect(() => stateKey('test.languages')).toThrow('memory');
});
