import { logFault } from './log.ts';

/** Does the work for each, one after the other. Where it fails, the others still get theirs; the first failure is told then. */
export async function eachAlone<T>(items: Iterable<T> | AsyncIterable<T>, work: (item: T) => unknown): Promise<void> {
  const failures: unknown[] = [];
  for await (const item of items) {
    try {
      await work(item);
    } catch (error) {
      if (failures.length) logFault('Another one failed', error);
      failures.push(error);
    }
  }
  if (failures.length) throw failures[0];
}
