import type { Collection } from '#platform/shared/collection.ts';
import type { Document, Filter } from '#platform/shared/documents.ts';

/**
 * Documents one after another, by their ids, however many there are: `limit` of them are read at a time. One that stays as
 * it is, because the work on it fails, doesn't come again.
 */
export async function* oneByOne<T extends Document, F extends keyof T & string = keyof T & string>(
  collection: Collection<T>,
  filter: Filter<T>,
  options: { fields?: readonly (F | `${F}.${string}`)[]; limit: number },
): AsyncGenerator<Pick<T, F | '_id'>> {
  for (let after = ''; ; ) {
    const later = { ...filter, _id: { gt: after } } as Filter<T>;
    const some: readonly Pick<T, F | '_id'>[] = await collection.find(later, { ...options, sort: { _id: 1 } });
    yield* some;
    const last = some.at(-1);
    if (!last) return;
    after = last._id;
  }
}
