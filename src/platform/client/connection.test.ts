/*
 * Drives clients against a scripted server to check how a connection is lost, found dead and
 * mended. Each test gets a new server and a clock that stands still until it is moved, so waits of
 * minutes pass at once and have exact bounds. A typical test lets a client settle, changes the
 * server, the line, the clock or the device, moves the time, and compares the status with the
 * number of lines opened. Stubs for the device must be in place before the client is created, as
 * the connection looks for a window only in its constructor.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { serverNow } from '#platform/shared/clock.ts';
import { outdated } from '#platform/shared/protocol.ts';
import { Line, ScriptedServer, settled } from './scripted-server.ts';
import { memoryStorage } from './storage.ts';

let server: ScriptedServer;
beforeEach(() => {
  // The connection stamps what it hears by `Date` and its tries by `performance`, so both are
  // faked. Microtasks stay real, because frames are flushed in one and must leave without the time
  // being moved.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] });
  server = new ScriptedServer();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('waits grow while the server is away, can be cut short, and end when it is back', async () => {
  server.isUp = false;
  const { connection } = server.client();
  const waits: number[] = [];
  for (let i = 0; i < 8; i++) {
    await settled();
    expect(connection.status).toBe('waiting');
    const wait = (connection.nextTry?.getTime() ?? 0) - Date.now();
    waits.push(wait);
    await vi.advanceTimersByTimeAsync(wait);
  }
  // A wait lies between half and the whole of its step. The first step is 500 ms, so 250 to 500;
  // the eighth loss is past the end of the list and keeps its last step of 15,000, so at least
  // 7500.
  expect(waits[0]).toBeLessThanOrEqual(500);
  expect(waits[7]).toBeGreaterThanOrEqual(7500);
  server.isUp = true;
  await settled();
  connection.reconnect();
  expect(connection.status).toBe('connecting');
  await settled();
  expect(connection.status).toBe('connected');
});

test('a line that went dead is noticed, while a living one is left alone', async () => {
  const { connection } = server.client();
  await settled();
  await vi.advanceTimersByTimeAsync(120_000);
  expect(server.connections.length).toBe(1);
  const dead = server.line;
  dead.say = () => {};
  // 15 s of silence and 15 s for the answer make 30 s until the line is given up. It had lasted
  // over 10 s, so the tries count from zero and the next one starts within 500 ms.
  await vi.advanceTimersByTimeAsync(31_000);
  await vi.advanceTimersByTimeAsync(1000);
  await settled();
  expect([server.connections.length, connection.status]).toEqual([2, 'connected']);
});

test('a long message gets the time that a thin line takes for it', async () => {
  const client = server.client();
  await settled();
  server.line.say = () => {};
  // At 8 characters a millisecond this takes 50 s to arrive. The checks at 30 s and 45 s come
  // before that and only ask again; the one at 60 s gives the line up.
  void client.callByName('test.import', 'x'.repeat(400_000));
  await vi.advanceTimersByTimeAsync(50_000);
  expect([server.connections.length, client.connection.status]).toEqual([1, 'connected']);
  await vi.advanceTimersByTimeAsync(40_000);
  expect(server.connections.length).toBe(2);
});

test('a try that hangs gives way to a new one as soon as the server answers a plain request', async () => {
  const answers = vi.fn(() => Promise.reject(new TypeError('Failed to fetch')));
  vi.stubGlobal('fetch', answers);
  server.isHanging = true;
  const { connection } = server.client();
  await settled();
  // Plain requests begin 15 s into the try and repeat every 5 s; while they fail, the hanging try
  // is kept.
  await vi.advanceTimersByTimeAsync(180_000);
  expect([server.connections.length, connection.status]).toEqual([0, 'connecting']);
  server.isHanging = false;
  // The mock was inferred from a function that only rejects, so its promise resolves to `never`
  // and a response needs the cast.
  answers.mockResolvedValue(new Response() as never);
  await vi.advanceTimersByTimeAsync(15_100);
  await settled();
  expect([server.connections.length, connection.status]).toEqual([1, 'connected']);
  // Who presses the button for a new try needn't wait for the next one.
  server.isHanging = true;
  server.line.break();
  await vi.advanceTimersByTimeAsync(500);
  server.isHanging = false;
  // This try is younger than 15 s, so `reconnect` first sends a plain request beside it and
  // replaces it after eight times the way measured, here next to nothing.
  connection.reconnect();
  await vi.advanceTimersByTimeAsync(10);
  await settled();
  expect([server.connections.length, connection.status]).toEqual([2, 'connected']);
  // The button also helps when a line has opened and then gone dead.
  const saying = vi.spyOn(Line.prototype, 'say').mockReturnValue();
  server.line.break();
  // The line before was lost too soon to reset the tries, so this wait is 500 to 1000 ms. The new
  // line opens and counts as the third, but stays `connecting` without a greeting.
  await vi.advanceTimersByTimeAsync(1000);
  expect([server.connections.length, connection.status]).toEqual([3, 'connecting']);
  saying.mockRestore();
  connection.reconnect();
  await vi.advanceTimersByTimeAsync(10);
  await settled();
  expect([server.connections.length, connection.status]).toEqual([4, 'connected']);
  // After a long wait a press begins a new try at once.
  answers.mockRejectedValue(new TypeError('Failed to fetch'));
  server.isHanging = true;
  server.line.break();
  // The try starts after at most 2 s and is then at least 18 s old, past its 15 s. `reconnect`
  // drops it without asking, so the failing requests don't matter.
  await vi.advanceTimersByTimeAsync(20_000);
  server.isHanging = false;
  connection.reconnect();
  await settled();
  expect([server.connections.length, connection.status]).toEqual([5, 'connected']);
});

test('a phone that comes back to the network connects at once', async () => {
  const device = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  vi.stubGlobal('window', device);
  vi.stubGlobal('document', device);
  vi.stubGlobal('navigator', { onLine: false });
  server.isUp = false;
  const { connection } = server.client();
  await settled();
  expect(connection.status).toBe('offline');
  server.isUp = true;
  // No time is moved here: the event itself has to start the try, not the timer of the next one.
  device.dispatchEvent(new Event('online'));
  await settled();
  expect(connection.status).toBe('connected');
  connection.close();
  device.dispatchEvent(new Event('online'));
  await settled();
  expect([connection.status, server.connections.length]).toEqual(['offline', 1]);
});

test('a phone whose clock is set goes on by the time of the server, over the same line', async () => {
  // The clock is watched by an interval wherever there is a window, so this test fakes intervals
  // too.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] });
  const device = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  vi.stubGlobal('window', device);
  vi.stubGlobal('document', device);
  const { connection } = server.client();
  await settled();
  const right = Date.now();
  server.now = () => right;
  vi.setSystemTime(right + 300_000);
  await vi.advanceTimersByTimeAsync(1000);
  await settled();
  expect([serverNow(), server.connections.length]).toEqual([right, 1]);
  connection.close();
});

test('what still arrives when the network has gone does not pass for a living line', async () => {
  const device = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  const network = { onLine: true };
  vi.stubGlobal('window', device);
  vi.stubGlobal('document', device);
  vi.stubGlobal('navigator', network);
  const { connection } = server.client();
  await settled();
  const { line } = server;
  // Keeps a way to deliver one late message after the line has been silenced.
  const say = line.say.bind(line);
  line.say = () => {};
  network.onLine = false;
  device.dispatchEvent(new Event('offline'));
  say({ kind: 'pong' });
  server.isUp = false;
  // With the device offline, a message buys only 1 s of quiet and 5 s for an answer, so the line
  // is lost at 6 s instead of 30.
  await vi.advanceTimersByTimeAsync(7000);
  expect(connection.status).toBe('offline');
});

test('a call that the server can not take fails, and does not keep the phone from connecting again', async () => {
  const client = server.client();
  await settled();
  const call = client.callByName('import', 'a huge game');
  await settled();
  // This code counts as a refusal, so the call is rejected instead of being sent again over the
  // next line.
  server.line.break(1009);
  await expect(call).rejects.toMatchObject({ code: 'connection-lost' });
  client.connection.reconnect();
  await settled();
  expect([client.connection.status, server.line.heard('call')]).toEqual(['connected', []]);
});

test('a message that the replica can not take in leads to a new connection, not to wrong data', async () => {
  const fault = vi.spyOn(console, 'error').mockReturnValue();
  const { connection } = server.client();
  await settled();
  server.line.say({ kind: 'change', query: 'unknown', changes: [] });
  await settled();
  expect(connection.status).toBe('waiting');
  expect(fault).toHaveBeenCalledOnce();
});

test('a dead line is noticed as soon as ever when the clock was set back', async () => {
  server.client();
  await settled();
  const { line } = server;
  line.say = () => {};
  // The deadline for what was sent is kept by `performance`; by `Date` it would now lie an hour
  // ahead.
  vi.setSystemTime(Date.now() - 3_600_000);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(server.line).not.toBe(line);
});

test('a phone that finds its network, and is told the time by it, connects as soon as any other', async () => {
  const answers = vi.fn(() => {
    vi.setSystemTime(Date.now() - 3_600_000);
    return Promise.reject(new TypeError('Failed to fetch'));
  });
  vi.stubGlobal('fetch', answers);
  server.isHanging = true;
  const { connection } = server.client();
  await vi.advanceTimersByTimeAsync(16_000);
  server.isHanging = false;
  answers.mockResolvedValue(new Response() as never);
  // The second request is due 5 s after the first, at 20 s, however far the first one set the
  // clock back.
  await vi.advanceTimersByTimeAsync(6000);
  await settled();
  expect([answers.mock.calls.length > 1, connection.status]).toEqual([true, 'connected']);
});

test('a page that the server no longer understands is loaded anew once, and its calls go on in the next one', async () => {
  const [storage, tab, reload] = [memoryStorage(), memoryStorage(), vi.fn()];
  storage.setItem('login', '{"userId":"ann","token":"t1"}');
  server.userOf = token => (token ? 'ann' : null);
  const old = server.client({ storage, tab, reload });
  await settled();
  server.line.break();
  void old.callByName('test.first', 1);
  // The logout waits behind the unanswered first call, which is why the next page still greets
  // with the token `t1`.
  old.logout();
  void old.callByName('test.last');
  await vi.advanceTimersByTimeAsync(500);
  server.line.break(outdated);
  expect(reload).toHaveBeenCalledOnce();
  old.close();

  const { connection } = server.client({ storage, tab, reload });
  await settled();
  const { line } = server;
  const requests = () => line.received.flatMap(frame => ('operation' in frame ? frame.operation : frame.kind));
  expect([line.last('hello').token, requests().at(-1)]).toEqual(['t1', 'test.first']);
  line.say({ kind: 'answer', id: line.last('call').id, value: null });
  await settled();
  expect(requests().slice(-2)).toEqual(['logout', 'test.last']);
  // The browser has the same old page still, so it isn't loaded a second time.
  line.break(outdated);
  expect([reload.mock.calls.length, connection.status]).toEqual([1, 'waiting']);
});

test('a page whose files have gone gives way once for each build, whatever the servers send in its place, and whenever asked', () => {
  const [tab, reload] = [memoryStorage(), vi.fn()];
  // Each round has a new client, so only `tab` can remember the builds. The second `old` is the
  // one that doesn't reload.
  for (const build of ['old', 'new', 'old', undefined]) server.client({ tab, reload }).loadAnew(build);
  expect(reload).toHaveBeenCalledTimes(3);
});

test('a call that takes very long does not keep anybody signed in', async () => {
  const client = server.client();
  await settled();
  void client.callByName('test.slow');
  client.logout();
  // The unanswered call holds the logout back for more than 9 s, but no longer than 10.
  await vi.advanceTimersByTimeAsync(9000);
  expect(server.line.heard('logout')).toEqual([]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(server.line.heard('logout')).toHaveLength(1);
});
