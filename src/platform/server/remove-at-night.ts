import type { Collection } from '#platform/shared/collection.ts';
import type { Document, Filter } from '#platform/shared/documents.ts';
import { repeatingJob } from './jobs.ts';
import { partsOf } from './portions.ts';
import { everyNight } from './rhythms.ts';

/** Documents that are removed in one transaction: on the embedded store everybody waits for it. */
const removedAtOnce = 50;

/**
 * Removes expired documents at night, some at a time, by an index: whoever adds one more never looks through all that
 * came before.
 */
export function removeAtNight<T extends Document>(expired: Collection<T>, whatIsOver: () => Filter<T>): void {
  repeatingJob(
    `remove old ${expired.name}`,
    everyNight,
    async () => {
      const ids = (await expired.find(whatIsOver(), { fields: ['_id'] })).map(({ _id }) => _id);
      for (const some of partsOf(ids, removedAtOnce))
        await expired.remove({ _id: { in: some } } as unknown as Filter<T>);
    },
    { outside: 'database' },
  );
}
