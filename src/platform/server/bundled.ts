import { setTimeout as sleep } from 'node:timers/promises';

/**
 * Work that many ask for: it begins at once after a pause, and once more for all who ask while it runs or soon after.
 * It deals with its own failures.
 */
export function bundled(work: () => Promise<unknown>, pauseMs: number): () => void {
  let isWanted = false;
  let isRunning = false;
  const run = async () => {
    isRunning = true;
    while (isWanted) {
      isWanted = false;
      await Promise.all([work(), sleep(pauseMs, undefined, { ref: false })]);
    }
    isRunning = false;
  };
  return () => {
    isWanted = true;
    if (!isRunning) void run();
  };
}
