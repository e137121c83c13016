/**
 * Records one after another, by their ids, however many there are. `find` gives the first ones after an id: one that stays
 * as it is, because the work on it fails, doesn't come again.
 */
export async function* oneByOne<T extends { _id: string }>(
  find: (later: { gt: string }) => Promise<readonly T[]>,
): AsyncGenerator<T> {
  for (let after = ''; ; ) {
    const some = await find({ gt: after });
    yield* some;
    const last = some.at(-1);
    if (!last) return;
    after = last._id;
  }
}
