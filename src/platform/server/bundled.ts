import { setTimeout as sleep } from 'node:timers/promises';

/** After work that took so long comes a pause of four times as much: short while little is going on, long under load. */
const restsFor = 4;

/**
 * Work that many ask for: it begins at once, and once more for all who ask while it runs or rests. It deals with its own
 * failures.
 */
export function bundled(work: () => Promise<unknown>): () => void {
  let isWanted = false;
  let isRunning = false;
  const run = async () => {
    isRunning = true;
    while (isWanted) {
      isWanted = false;
      const start = performance.now();
      await work();
      await sleep(restsFor * (performance.now() - start), undefined, { ref: false });
    }
    isRunning = false;
  };
  return () => {
    isWanted = true;
    if (!isRunning) void run();
  };
}
