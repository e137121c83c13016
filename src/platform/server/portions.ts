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
