/** Waits for work, successful or not, but no longer than this. */
export const atMost = (ms: number, work: Promise<unknown>): Promise<void> =>
  new Promise(resolve => {
    const limit = setTimeout(resolve, ms);
    const done = () => {
      clearTimeout(limit);
      resolve();
    };
    work.then(done, done);
  });
