import { isRecord } from '#platform/shared/filters.ts';

/** The value itself, frozen with all that it holds. */
export function frozen<T>(value: T): T {
  if (typeof value === 'object' && value !== null && !Object.isFrozen(value)) {
    Object.freeze(value);
    for (const part of Object.values(value)) frozen(part);
  }
  return value;
}

/**
 * The next value with every branch that equals the known one taken from there, so that what is equal is identical.
 * Both are frozen, and so is what comes back.
 */
export function reuse<T>(known: unknown, next: T): T {
  if (Object.is(known, next)) return next;
  if (next instanceof Date) {
    return known instanceof Date && known.getTime() === next.getTime() ? (known as T) : next;
  }
  if (Array.isArray(next) && Array.isArray(known)) return reuseItems(known, next) as T;
  if (isRecord(next) && isRecord(known)) return reuseFields(known, next) as T;
  return next;
}

const idOf = (item: unknown) => (isRecord(item) ? item._id : undefined);

function reuseItems(known: readonly unknown[], next: readonly unknown[]): readonly unknown[] {
  // Behind an item that came or went, the others stand at a distance from their former places.
  const shift = known.length - next.length;
  const items = next.map((item, i) => {
    const stays = item === known[i] || (idOf(item) !== undefined && idOf(item) === idOf(known[i]));
    return reuse(known[stays ? i : i + shift], item);
  });
  if (!shift && items.every((item, i) => Object.is(item, known[i]))) return known;
  return items.every((item, i) => Object.is(item, next[i])) ? next : Object.freeze(items);
}

function reuseFields(known: Record<string, unknown>, next: Record<string, unknown>): Record<string, unknown> {
  const keys = Object.keys(next);
  const before = Object.keys(known);
  const values = keys.map(key => reuse(Object.hasOwn(known, key) ? known[key] : undefined, next[key]));
  const isKnown = keys.length === before.length && keys.every((key, i) => key === before[i]);
  if (isKnown && values.every((value, i) => Object.is(value, known[keys[i] as string]))) return known;
  if (values.every((value, i) => Object.is(value, next[keys[i] as string]))) return next;
  return Object.freeze(Object.fromEntries(keys.map((key, i) => [key, values[i]])));
}

/** What one query says of a value, and the version of the document from which it comes. */
export interface Told<T = unknown> {
  version: number;
  value: T;
}

/**
 * One value from what several queries say of it. Records are joined field by field, because each query may bring other
 * fields, and so are those of the same id in lists; where they disagree, the newest counts.
 */
export function merge<T>(told: readonly Told<T>[]): T | undefined {
  const [first, ...others] = told;
  if (!first || others.every(({ value }) => Object.is(value, first.value))) return first?.value;
  const newest = others.reduce((best, one) => (one.version > best.version ? one : best), first);
  if (Array.isArray(newest.value)) return mergeItems(newest.value, told) as T;
  if (!isRecord(newest.value)) return newest.value;
  const records = told.filter((one): one is Told<T & Record<string, unknown>> => isRecord(one.value));
  const keys = new Set(records.flatMap(({ value }) => Object.keys(value)));
  const fields = [...keys].map(key => {
    const holders = records.filter(({ value }) => Object.hasOwn(value, key));
    return [key, merge(holders.map(({ version, value }) => ({ version, value: value[key] })))];
  });
  return Object.freeze(Object.fromEntries(fields)) as T;
}

/** Lists by the ids of their items; one in which these don't tell all items apart counts as a whole. */
function mergeItems(newest: readonly unknown[], told: readonly Told[]): readonly unknown[] {
  const known = told.flatMap(({ version, value }) => {
    if (!Array.isArray(value)) return [];
    const byId = new Map(value.map(item => [idOf(item), item]));
    return byId.size === value.length && !byId.has(undefined) ? [{ version, byId, value }] : [];
  });
  if (!known.some(({ value }) => value === newest)) return newest;
  const items = newest.map(item => {
    const id = idOf(item);
    return merge(known.flatMap(({ version, byId }) => (byId.has(id) ? [{ version, value: byId.get(id) }] : [])));
  });
  return Object.freeze(items);
}
