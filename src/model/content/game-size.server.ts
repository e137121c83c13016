/*
 * Answers makeRoom: it locks the size first, then adds the stored letters of all three kinds of
 * parts to the growth and refuses a sum above the allowance.
 */
import { serverRunning } from '#platform/server/running.ts';
import { GameTypeEventActions } from './actions.ts';
import { lockSize, makeRoom, refuseLetters } from './game-size.ts';
import { GameTypeProperties } from './properties.ts';
import { GameTypeEvents } from './triggers.ts';

makeRoom.serve(async (gameTypeId, letters) => {
  await lockSize(gameTypeId);
  const { store } = serverRunning().server;
  let all = letters;
  for (const parts of [GameTypeEventActions, GameTypeEvents, GameTypeProperties]) {
    all += await store.letters(parts, { gameTypeId } as never);
  }
  refuseLetters(all);
});
