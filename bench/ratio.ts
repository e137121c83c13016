/**
 * How much longer one piece of work takes than another, by their medians. They take turns, so that other work of the
 * machine hits both. A server runs for days, so the clock starts when the engine has done compiling: that takes
 * thousands of calls.
 */
export async function ratio(work: () => Promise<unknown>, bare: () => Promise<unknown>, runs = 1000): Promise<number> {
  const times = [work, bare].map(one => ({ one, taken: [] as number[] }));
  const warmUp = 5 * runs;
  for (let i = 0; i < warmUp + runs; i++) {
    for (const { one, taken } of times) {
      const start = performance.now();
      await one();
      if (i >= warmUp) taken.push(performance.now() - start);
    }
  }
  const [first = 0, second = 1] = times.map(({ taken }) => taken.toSorted((a, b) => a - b)[runs >> 1]);
  return first / second;
}
