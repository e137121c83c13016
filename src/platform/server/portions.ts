import { setImmediate as othersTurn } from 'node:timers/promises';
import { isRecord } from '#platform/shared/filters.ts';
import { write } from '#platform/shared/wire.ts';

/** Milliseconds of long work before others go on: a call takes several turns, and other long work may come between. */
const portionMs = 5;

/** Does long work one item after another, and lets others go on in between. */
export async function inPortions<T>(items: Iterable<T>, work: (item: T) => void): Promise<void> {
  let began = performance.now();
  for (const item of items) {
    work(item);
    if (performance.now() - began < portionMs) continue;
    await othersTurn();
    began = performance.now();
  }
}

type Compare<T> = (a: T, b: T) => number;

/** Gives a long list in order, and lets others go on while it is sorted. */
export async function sortedInPortions<T>(items: readonly T[], compare: Compare<T>): Promise<T[]> {
  let sorted: T[][] = [];
  await inPortions(partsOf(items, 1000), part => sorted.push(part.sort(compare)));
  while (sorted.length > 1) {
    const longer: T[][] = [];
    for (const [first = [], second = []] of partsOf(sorted, 2)) {
      const both: T[] = [];
      await inPortions(merged(first, second, compare), item => both.push(item));
      longer.push(both);
    }
    sorted = longer;
  }
  return sorted[0] ?? [];
}

/** The items of two sorted lists in order; of equal ones those of the first come first. */
function* merged<T>(first: readonly T[], second: readonly T[], compare: Compare<T>): Iterable<T> {
  let next = 0;
  for (const item of first) {
    for (; next < second.length && compare(item, second[next] as T) > 0; next++) yield second[next] as T;
    yield item;
  }
  yield* second.slice(next);
}

export function* partsOf<T>(items: readonly T[], size: number): Iterable<T[]> {
  for (let i = 0; i < items.length; i += size) yield items.slice(i, i + size);
}

const isLong = (value: unknown): value is unknown[] => Array.isArray(value) && value.length > 100;

/** Like `write`, with long lists in portions, also those in the fields of a record. */
export async function writeInPortions(value: unknown): Promise<string> {
  if (isLong(value)) {
    const parts: string[] = [];
    await inPortions(partsOf(value, 20), part => parts.push(write(part).slice(1, -1)));
    return `[${parts.join()}]`;
  }
  if (!isRecord(value) || !Object.values(value).some(isLong)) return write(value);
  const fields: string[] = [];
  for (const [key, item] of Object.entries(value)) {
    if (item === undefined) continue;
    const name = write({ [key]: null }).slice(1, -'null}'.length);
    fields.push(name + (await writeInPortions(item)));
  }
  return `{${fields.join()}}`;
}
