/*
 * Plays through a trigger whose answer is lost with the connection, and checks what happens once
 * the server is back, depending on how long it was away.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { signedInPage } from '#platform/client/scripted-page.ts';
import { type ScriptedServer, settled } from '#platform/client/scripted-server.ts';
import { ask } from '#ui/kit/dialogs.tsx';
import { fire, isFiring } from './fire.ts';

// Replaces the dialog, so each case sets the game leader's answer beforehand.
vi.mock('#ui/kit/dialogs.tsx', () => ({ ask: vi.fn() }));

let server: ScriptedServer;
beforeEach(async () => {
  // Date moves along with the timeouts, so code that compares times sees the minutes pass as well.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  ({ server } = await signedInPage());
});
afterEach(() => void vi.useRealTimers());

const minute = 60_000;

// The last case lasts 1500 minutes, or 25 hours: the trigger lapses without a question, even
// though the answer would have been yes.
test.each([
  ['a moment', minute, false, 0, true],
  ['some minutes, and is still wanted', 3 * minute, true, 1, true],
  ['some minutes, and is no longer wanted', 3 * minute, false, 1, false],
  ['a day', 1500 * minute, true, 0, false],
])('a trigger whose answer was lost for %s', async (_what, time, isWanted, questions, isSentAgain) => {
  // The reset clears the calls of the case before, so the count of questions starts at zero.
  vi.mocked(ask).mockReset().mockResolvedValue(isWanted);
  fire({ groupId: 'park', triggerId: 'gong', triggerName: 'Gong' });
  await settled();
  const { id } = server.line.last('call');
  server.isUp = false;
  server.line.break();
  await vi.advanceTimersByTimeAsync(time);
  expect([isFiring('park', 'gong', 'foxes'), isFiring('town', 'gong')]).toEqual([true, false]);
  server.isUp = true;
  await vi.advanceTimersByTimeAsync(minute / 2);
  for (let i = 0; i < 5; i++) await settled();
  expect(ask).toHaveBeenCalledTimes(questions);
  // Under the same id it counts once, whether or not the server had it before.
  expect(server.line.heard('call').map(call => call.id)).toEqual(isSentAgain ? [id] : []);
  expect(isFiring('park', 'gong', 'foxes')).toBe(isSentAgain);
});
