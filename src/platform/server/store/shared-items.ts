import { freeze } from 'immer';
import { isSame } from '#platform/shared/changes.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { LastUsed } from '../last-used.ts';

/** Ids of records that are remembered, some dozens of megabytes, and variants of each: open and closed, visible and hidden. */
const mostIds = 10_000;
const mostVariants = 4;

const known = new LastUsed<readonly object[]>(mostIds / 2);
/** Records that more than one document holds. */
const shared = new WeakSet<object>();

function sharedItem(item: unknown): unknown {
  if (!isRecord(item) || typeof item._id !== 'string' || shared.has(item)) return item;
  const variants = known.get(item._id) ?? [];
  const alike = variants.find(variant => variant === item || isSame(variant, item));
  if (alike === item) return item;
  if (alike) {
    shared.add(alike);
    return alike;
  }
  known.set(item._id, [freeze(item, true), ...variants].slice(0, mostVariants));
  return item;
}

/**
 * The same list with records that other documents hold already. Hundreds of teams have the same triggers: these are in
 * memory once, and so is what is known of each, such as its text. What stands in the same place of `before` stays.
 */
export function withSharedItems<T>(list: T, before?: unknown): T {
  if (!Array.isArray(list)) return list;
  const items = list.map((item, i) => (Array.isArray(before) && before[i] === item ? item : sharedItem(item)));
  return items.every((item, i) => item === list[i]) ? list : (Object.freeze(items) as T);
}

/** How much of a list isn't shared with other documents, from 0 to 1. */
export function ownPartOf(list: unknown): number {
  if (!Array.isArray(list) || !list.length) return 1;
  return list.filter(item => !shared.has(item)).length / list.length;
}
