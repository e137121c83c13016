import { text } from '#platform/shared/arguments.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { operation } from '#platform/shared/operation.ts';

/** A small subject for tests of the platform as a whole: one counter, and a row for each time that it rose. */
export const Counters = collection<Document & { count: number }>('counters');
export const Rises = collection<Document & { by: string }>('rises', { indexes: ['by'] });

export const rise = operation('rise', [text()], async (_call, by) => {
  await Rises.insert({ by });
  return Counters.update('one', counter => {
    counter.count++;
    return counter.count;
  });
});
