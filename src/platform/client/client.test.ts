/*
 * Plays the server by hand against a real client: a test calls operations, reads from `line` the
 * frames that the client sent, and says what a server would reply. What `teams` shows is the
 * server's documents with the provisional changes of unanswered calls on top. The operations
 * differ in how their provisional run goes: some succeed, one fails halfway, one never ends, and
 * one has no body to run. Frames and documents are read after `settled`, as the client does much
 * of its work after a call has returned.
 */
import { autorun } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { z } from 'zod';
import { argument, publications } from '#platform/shared/publications.ts';
import '#platform/shared/running-node.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import type { ServerFrame } from '#platform/shared/protocol.ts';
import { newId } from '#platform/shared/running.ts';
// Clients load the provisional runs with the first call that needs them; here they are there already.
import './provisional.ts';
import { ScriptedServer, settled } from './scripted-server.ts';

interface Team extends Document {
  teamName?: string;
  score?: number;
  log?: readonly string[];
}

const Teams = collection<Team>('TestTeams');
/**
 * Inserts with a score of 0 and then raises it to 1, so that a provisional run has two steps. A
 * reader that saw them apart would meet the 0.
 */
const addTeam = operation('test.addTeam', [z.string()], async (_call, teamName) => {
  const _id = await Teams.insert({ teamName, score: 0 });
  const bonus = await Teams.update(_id, team => {
    team.score = (team.score ?? 0) + 1;
    return { team, next: newId('TestTeams') };
  });
  return bonus?.team._id;
});
const addPoints = operation('test.addPoints', [z.string(), z.number()], async (_call, id, points) => {
  await Teams.update(id, team => {
    team.score = (team.score ?? 0) + points;
  });
});
/**
 * Removes the team before it fails: if the changes of a failed run were kept, the team would be
 * missing.
 */
const halfDone = operation('test.halfDone', [z.string()], async (_call, id) => {
  await Teams.remove(id);
  throw new Error('The replica lacks what this needs.');
});
const slow = operation('test.slow', [], () => new Promise<void>(() => {}));
const pay = serverOperation('test.pay', [], answers<string>(), { sendOnce: true });

const result = (query: string, ...documents: Team[]): ServerFrame => ({
  kind: 'result',
  query,
  collection: 'TestTeams',
  documents: documents.map(document => ({ version: 1, document })),
});

let server: ScriptedServer;
beforeEach(() => {
  // Only these are faked, so promises go on by themselves, while the wait before a new connection
  // passes when a test moves the clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  server = new ScriptedServer();
});
afterEach(() => void vi.useRealTimers());

/**
 * `line` is the connection of this moment. After a break the new one has to be read from
 * `server.line` again.
 */
async function connected() {
  const client = server.client();
  await settled();
  return { client, line: server.line, teams: client.live(Teams) };
}

test('a provisional insert shows at once, with the id that the server will give it, and stays through the answer', async () => {
  const { client, line, teams } = await connected();
  const seen: unknown[] = [];
  autorun(() => seen.push(teams.find().map(team => [team.teamName, team.score])));
  const answer = client.call(addTeam, 'Owls');
  await settled();
  const { id } = line.last('call');
  const [team] = teams.find();
  line.say(result('q', team as Team), { kind: 'answer', id, value: team?._id });
  expect(await answer).toBe(team?._id);
  expect(teams.find()).toEqual([{ _id: team?._id, teamName: 'Owls', score: 1 }]);
  // All changes of the provisional run show in one step, and the server's equal answer re-renders nothing.
  expect(seen).toEqual([[], [['Owls', 1]]]);
});

test('a refusal takes the provisional changes back and tells the caller why', async () => {
  const { client, line, teams } = await connected();
  const answer = client.call(addTeam, 'Owls');
  await settled();
  expect(teams.count()).toBe(1);
  line.say({ kind: 'refusal', id: line.last('call').id, code: 403, reason: 'Not yours' });
  await expect(answer).rejects.toMatchObject({ code: 403, message: 'Not yours [403]' });
  expect(teams.count()).toBe(0);
});

// The server's value is the ground and the open calls are added to it: 10 + 5 + 7 = 22, and after
// the server's 100 it is 112. Once the first call is answered, its 5 is within the server's 105
// and only the 7 is added: 112 again.
test('updates of unanswered calls are applied again, in order, over what comes from the server', async () => {
  const { client, line, teams } = await connected();
  line.say(result('q', { _id: 'a', score: 10 }));
  void client.call(addPoints, 'a', 5);
  void client.call(addPoints, 'a', 7);
  await settled();
  expect(teams.findOne('a')?.score).toBe(22);
  line.say({ kind: 'change', query: 'q', changes: [{ id: 'a', version: 2, changes: [{ at: ['score'], put: 100 }] }] });
  await settled();
  expect(teams.findOne('a')?.score).toBe(112);
  const [first] = line.heard('call');
  // The change and the answer are said together. With the change alone, the 5 would count twice:
  // 105 + 5 + 7 = 117.
  line.say(
    { kind: 'change', query: 'q', changes: [{ id: 'a', version: 3, changes: [{ at: ['score'], put: 105 }] }] },
    { kind: 'answer', id: first?.id ?? '', value: null },
  );
  await settled();
  expect(teams.findOne('a')?.score).toBe(112);
});

test('a provisional run that fails or never ends changes nothing and stops neither its call nor the next run', async () => {
  const { client, line, teams } = await connected();
  line.say(result('q', { _id: 'a', score: 1 }));
  await settled();
  const failing = client.call(halfDone, 'a');
  const waiting = client.call(slow);
  void client.call(addPoints, 'a', 1);
  await settled();
  // The removal by the failed run doesn't show, and neither does the new point yet: its run comes
  // after that of `slow`, which is still open. The answer to `slow` lets it go on, and the score
  // becomes 2.
  expect(teams.findOne('a')?.score).toBe(1);
  // Answers the first two calls alone. `addPoints` stays unanswered, so the 2 at the end is still
  // a provisional one.
  line.say(
    ...line
      .heard('call')
      .slice(0, 2)
      .map(({ id }) => ({ kind: 'answer', id, value: 'done' }) as const),
  );
  expect(await Promise.all([failing, waiting])).toEqual(['done', 'done']);
  await settled();
  expect(teams.findOne('a')?.score).toBe(2);
});

test('after a lost connection: the login, subscriptions and streams, then the calls in their order', async () => {
  server.userOf = token => (token ? 'ann' : null);
  const { client, line, teams } = await connected();
  const login = client.loginWithPassword('ann', 'secret');
  await settled();
  line.say(
    { kind: 'user', userId: 'ann' },
    { kind: 'result', query: 'u', collection: 'users', documents: [{ version: 1, document: { _id: 'ann' } }] },
    { kind: 'answer', id: line.last('login').id, value: { userId: 'ann', token: 't1', expires: new Date() } },
  );
  await login;
  expect(client.user).toEqual({ _id: 'ann' });

  const subscription = client.subscribe(
    publications({ Teams: { groupId: argument<string>() } }).Teams({ groupId: 'g' }),
  );
  const alerts: unknown[] = [];
  client.stream('Alerts').on('a', alert => alerts.push(alert));
  await settled();
  line.say(result('q', { _id: 'a', score: 1 }), { kind: 'ready', id: line.last('subscribe').id, queries: ['q'] });
  const sent = client.call(addPoints, 'a', 1);
  const paid = client.call(pay);
  await settled();
  const reconnects = vi.fn();
  client.onReconnect(reconnects);
  line.break();
  // A call that is sent once can't be repeated when its answer is lost, as the server may have
  // carried it out. It fails at the break, and is missing among the frames of the next connection.
  await expect(paid).rejects.toMatchObject({ code: 'connection-lost' });
  void client.callByName('test.unknown', { made: new Date(5), gone: undefined });
  await settled();
  // The documents stay while the connection is away.
  expect([client.connection.status, teams.findOne('a')?.score, subscription.ready]).toEqual(['waiting', 2, true]);

  await vi.advanceTimersByTimeAsync(500);
  await settled();
  const next = server.line;
  expect(next).not.toBe(line);
  const [first, second] = line.heard('call');
  const [account, teamsOfGroup] = line.heard('subscribe');
  // The order matters: the greeting signs the user in before anything is asked for, and the calls
  // come last, oldest first. `again` marks the subscription that was ready and the call that had
  // been sent. The call made while the line was down leaves for the first time, so it has no mark.
  expect(next.received.filter(frame => frame.kind !== 'ping')).toEqual([
    { kind: 'hello', version: 1, token: 't1' },
    account,
    { ...teamsOfGroup, again: true },
    { kind: 'listen', stream: 'Alerts', event: 'a' },
    { ...first, again: true },
    { kind: 'call', id: expect.any(String), operation: 'test.unknown', args: [{ made: new Date(5) }] },
  ]);
  expect(second?.operation).toBe('test.pay');
  expect(reconnects).toHaveBeenCalledOnce();
  // The subscription comes back with another query, which holds "b" alone. Until it is ready, "a"
  // from the old query stays beside it.
  next.say(
    result('other', { _id: 'b' }),
    { kind: 'answer', id: first?.id ?? '', value: null },
    { kind: 'event', stream: 'Alerts', event: 'a', payload: 'now' },
  );
  await sent;
  expect(alerts).toEqual(['now']);
  expect(teams.find().map(({ _id }) => _id)).toEqual(['a', 'b']);
  // The old data go when the subscription has its new ones.
  next.say({ kind: 'ready', id: next.last('subscribe').id, queries: ['other'] });
  await settled();
  expect(teams.find()).toEqual([{ _id: 'b' }]);
});
