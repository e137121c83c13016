import { text } from '#platform/shared/arguments.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import { argument, publications } from '#platform/shared/publications.ts';

/** A small subject for tests of the platform as a whole: one counter, and a row for each time that it rose. */
export const Counters = collection<Document & { count: number }>('counters');
export const Rises = collection<Document & { by: string }>('rises', { indexes: ['by'] });

export async function raise(by: string): Promise<number | undefined> {
  await Rises.insert({ by });
  return Counters.update('one', counter => {
    counter.count++;
    return counter.count;
  });
}

export const { counter, 'rises of': risesOf } = publications({ counter: {}, 'rises of': { by: argument<string>() } });

export const rise = operation('rise', [text()], (_call, by) => raise(by));
export const riseSlowly = serverOperation('rise slowly', [text()], answers<void>());
