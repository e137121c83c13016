import { setTimeout as sleep } from 'node:timers/promises';

/** The pause after work is so many times as long as the work took: short while little is going on, longer under load. */
const usualRest = { times: 4, longestMs: 50 };

/**
 * Work that many ask for: it begins at once, and once more for all who ask while it runs or rests. It deals with its own
 * failures.
 */
export function bundled(work: () => Promise<unknown>, { times, longestMs } = usualRest): () => void {
  let isWanted = false;
  let isRunning = false;
  const run = async () => {
    isRunning = true;
    while (isWanted) {
      isWanted = false;
      const start = performance.now();
      await work();
      const rest = Math.min(times * (performance.now() - start), longestMs);
      await sleep(rest, undefined, { ref: false });
    }
    isRunning = false;
  };
  return () => {
    isWanted = true;
    if (!isRunning) void run();
  };
}
