import { freeze } from 'immer';
import { isSame } from '#platform/shared/changes.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { LastUsed } from '../last-used.ts';
import { writeItem } from './documents-written.ts';

/** Ids of records that are remembered, and variants of each: open and closed, visible and hidden. */
const mostIds = 10_000;
const mostVariants = 4;

/** Records that documents in memory hold: those that no document holds any more leave. */
const known = new LastUsed<readonly WeakRef<object>[]>(mostIds / 2);

/** What stands for a record that was looked for. */
const found = new WeakMap<object, object>();

function sharedItem(item: unknown): unknown {
  if (!isRecord(item) || typeof item._id !== 'string') return item;
  const shared = found.get(item) ?? sharedVariant(item._id, item);
  found.set(item, shared);
  return shared;
}

function sharedVariant(id: string, item: object): object {
  const variants = (known.get(id) ?? []).flatMap(variant => variant.deref() ?? []);
  const same = variants.find(variant => isSame(variant, item));
  if (same) return same;
  known.set(
    id,
    [freeze(item, true), ...variants].slice(0, mostVariants).map(variant => new WeakRef(variant)),
  );
  return item;
}

/**
 * The same list with records that other documents hold already. Hundreds of teams have the same triggers: these are in
 * memory once, and so is what is known of each, such as its text. What stands in the same place of `before` stays.
 */
export function withSharedItems<T>(list: T, before?: unknown): T {
  if (!Array.isArray(list)) return list;
  const items = list.map((item, i) => (Array.isArray(before) && before[i] === item ? item : sharedItem(item)));
  return items.every((item, i) => item === list[i]) ? list : (freeze(items, true) as T);
}

/** A heavy list of a document, and the length of its text. */
export interface HeavyList {
  readonly list: readonly unknown[];
  readonly letters: number;
}

/** The letters of all records that aren't `counted` yet; from now on they are. */
export function lettersBeside(counted: WeakSet<object>, lists: readonly HeavyList[]): number {
  let sum = 0;
  for (const { list, letters } of lists) {
    const fresh = list.filter(item => !isRecord(item) || !counted.has(item));
    for (const item of fresh) if (isRecord(item)) counted.add(item);
    if (fresh.length === list.length) sum += letters;
    else for (const item of fresh) sum += writeItem(item).length;
  }
  return sum;
}
