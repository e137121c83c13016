/*
 * Checks that `followAlerts` passes on an alert once, although it can arrive by two ways: as an
 * event on the stream or as the answer to a call for missed alerts. A scripted server plays both
 * by hand, and `heard` collects the ids in the order they were handled. The helpers wait for
 * things to settle, so that a test can look at `heard` right after them.
 */
import { expect, test } from 'vitest';
import { ScriptedServer, settled } from '#platform/client/scripted-server.ts';
import { memoryStorage } from '#platform/client/storage.ts';
import { followAlerts } from './follow-alerts.ts';

/** A phone whose server knows this missed alert. */
function play() {
  const server = new ScriptedServer();
  // One client and one storage serve all starts within a test, so what an earlier start remembered
  // is there for the next.
  const client = server.client({ storage: memoryStorage() });
  const heard: string[] = [];
  return {
    server,
    client,
    heard,
    start: (isStranded = false) => followAlerts(client, 'team', ({ id }) => heard.push(id), isStranded),
    async ring(id: string, openDirect = false) {
      const payload = { id, teamId: 'team', openDirect };
      server.line.say({ kind: 'event', stream: 'Alerts', event: 'team', payload });
      await settled();
    },
    /** Answers the last question for a missed alert, and gives the id that the phone named. */
    async answerMissed(id: string | null) {
      const question = server.line.last('call');
      // A null id stays null, which answers that nothing was missed.
      const value = id && { id, teamId: 'team', openDirect: true };
      server.line.say({ kind: 'answer', id: question.id, value });
      await settled();
      return question.args[1];
    },
    async reconnect() {
      server.line.break();
      client.connection.reconnect();
      await settled();
    },
  };
}

test('each alert is handled once, whichever way and however often it comes', async () => {
  const { start, ring, answerMissed, reconnect, heard } = play();
  await settled();
  start();
  await settled();
  await ring('opens', true);
  await ring('opens', true);
  // The server had looked for missed alerts before the stream brought this one.
  await answerMissed('opens');
  await ring('tells');
  expect(heard).toEqual(['opens', 'tells']);

  await reconnect();
  // The phone names 'opens' although 'tells' came later: 'tells' was rung without `openDirect`.
  expect(await answerMissed('missed')).toBe('opens');
  expect(heard).toEqual(['opens', 'tells', 'missed']);
});

// The second start shares the client with the first, which has handled 'opens' already. Being
// stranded lets it through once more, but the ring after the answer adds no third entry.
test('what a page opened while it was loaded anew opens again for who is stranded', async () => {
  const { start, ring, answerMissed, heard } = play();
  await settled();
  const stop = start();
  await settled();
  await answerMissed(null);
  await ring('opens', true);
  stop();
  start(true);
  await settled();
  await answerMissed('opens');
  await ring('opens', true);
  expect(heard).toEqual(['opens', 'opens']);
});

test('a screen that has gone hears nothing more, and the next one hears once', async () => {
  const { start, ring, answerMissed, reconnect, heard, server } = play();
  await settled();
  // Stops before the answer comes, so each 'late' reaches a follower that has ended and must not
  // be heard.
  for (let visits = 0; visits < 3; visits++) {
    const stop = start();
    await settled();
    stop();
    await answerMissed('late');
  }
  expect(heard).toEqual([]);
  start();
  await reconnect();
  // The phone asks the question that waited for its answer, and a new one.
  expect(server.line.heard('call')).toHaveLength(2);
  await answerMissed('missed');
  await ring('tells');
  expect(heard).toEqual(['missed', 'tells']);
});
