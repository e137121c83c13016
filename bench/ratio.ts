/**
 * How much longer one piece of work takes than another, by their medians. They take turns, so that what else the machine
 * does hits both, and begin when the code is warm.
 */
export async function ratio(work: () => Promise<unknown>, bare: () => Promise<unknown>, runs = 1000): Promise<number> {
  const times = [work, bare].map(one => ({ one, taken: [] as number[] }));
  for (let i = 0; i < runs * 2; i++) {
    for (const { one, taken } of times) {
      const start = performance.now();
      await one();
      if (i >= runs) taken.push(performance.now() - start);
    }
  }
  const [first = 0, second = 1] = times.map(({ taken }) => taken.toSorted((a, b) => a - b)[runs >> 1]);
  return first / second;
}
