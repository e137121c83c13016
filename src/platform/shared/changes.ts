import { isRecord } from './filters.ts';

/** One step from a value to its next state: put at a path, take away from it, or exchange a run of a list's items. */
export type Change =
  { at: Path; put: unknown } | { at: Path; drop: true } | { at: Path; from: number; take: number; items: unknown[] };
export type Path = (string | number)[];

const own = (record: Record<string, unknown>, key: string) => Object.hasOwn(record, key);

function sameScalar(a: unknown, b: unknown): boolean {
  return Object.is(a, b) || (a instanceof Date && b instanceof Date && a.getTime() === b.getTime());
}

/** Whether two values are equal in every part and in the order of keys. Shared branches cost nothing. */
export function isSame(a: unknown, b: unknown): boolean {
  if (sameScalar(a, b)) return true;
  if (Array.isArray(a)) return Array.isArray(b) && a.length === b.length && a.every((item, i) => isSame(item, b[i]));
  if (!isRecord(a) || !isRecord(b)) return false;
  const keys = Object.keys(a);
  const others = Object.keys(b);
  return keys.length === others.length && keys.every((key, i) => key === others[i] && isSame(a[key], b[key]));
}

/** The steps that lead from one state of a document to the next; none when they are equal. */
export function difference(before: unknown, after: unknown): Change[] {
  const changes: Change[] = [];
  compare(before, after, [], changes);
  return changes;
}

function compare(before: unknown, after: unknown, at: Path, changes: Change[]): void {
  if (sameScalar(before, after)) return;
  if (Array.isArray(before) && Array.isArray(after)) {
    compareLists(before, after, at, changes);
  } else if (isRecord(before) && isRecord(after) && keepsOrder(before, after)) {
    compareRecords(before, after, at, changes);
  } else {
    changes.push({ at, put: after });
  }
}

function compareRecords(
  before: Record<string, unknown>,
  after: Record<string, unknown>,
  at: Path,
  changes: Change[],
): void {
  for (const key of Object.keys(before)) {
    if (!own(after, key)) changes.push({ at: [...at, key], drop: true });
  }
  for (const [key, value] of Object.entries(after)) {
    if (own(before, key)) compare(before[key], value, [...at, key], changes);
    else changes.push({ at: [...at, key], put: value });
  }
}

/** Whether dropping and adding keys one by one ends in the new order; else the whole record is sent. */
function keepsOrder(before: Record<string, unknown>, after: Record<string, unknown>): boolean {
  const kept = Object.keys(before).filter(key => own(after, key));
  return Object.keys(after).every((key, i) => (i < kept.length ? key === kept[i] : !own(before, key)));
}

const isSameItem = (a: unknown, b: unknown) =>
  isSame(a, b) || (isRecord(a) && isRecord(b) && a._id !== undefined && a._id === b._id);

/**
 * What led to a record from its last state: hundreds of teams have the same triggers, which change alike. Held by its
 * successor, each state would hold the one before, and memory all that a record has ever been.
 */
const knownSteps = new WeakMap<object, { before: WeakRef<object>; steps: readonly Change[] }>();

function stepsBetween(before: unknown, after: unknown): readonly Change[] {
  if (!isRecord(before) || !isRecord(after) || !Object.isFrozen(after) || !Object.isFrozen(before)) {
    return difference(before, after);
  }
  const known = knownSteps.get(after);
  if (known?.before.deref() === before) return known.steps;
  const steps = difference(before, after);
  knownSteps.set(after, { before: new WeakRef(before), steps });
  return steps;
}

function compareLists(before: unknown[], after: unknown[], at: Path, changes: Change[]): void {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  let end = 0;
  if (before.length === after.length) {
    start = shorter;
  } else {
    while (start < shorter && isSameItem(before[start], after[start])) start++;
    while (end < shorter - start && isSameItem(before[before.length - 1 - end], after[after.length - 1 - end])) end++;
  }
  // Items that stay are compared at their places before the exchange, so that these still hold. Most are shared.
  const compareAt = (index: number, other: number) => {
    if (before[index] === after[other]) return;
    for (const change of stepsBetween(before[index], after[other])) {
      changes.push({ ...change, at: [...at, index, ...change.at] });
    }
  };
  for (let i = 0; i < start; i++) compareAt(i, i);
  for (let i = end; i > 0; i--) compareAt(before.length - i, after.length - i);
  const take = before.length - start - end;
  const items = after.slice(start, after.length - end);
  if (take || items.length) changes.push({ at, from: start, take, items });
}

/** Gives the next state; branches that no change touches are shared with the state before. */
export function applyChanges<T>(value: T, changes: readonly Change[]): T {
  return changes.reduce<unknown>((state, change) => applyAt(state, change, 0), value) as T;
}

function applyAt(value: unknown, change: Change, depth: number): unknown {
  const key = change.at[depth];
  if (key === undefined) {
    if ('put' in change) return change.put;
    if ('items' in change && Array.isArray(value)) {
      return value.toSpliced(change.from, change.take, ...change.items);
    }
    throw new Error('A change does not fit its document.');
  }
  if (Array.isArray(value) && typeof key === 'number' && key < value.length) {
    return value.with(key, applyAt(value[key], change, depth + 1));
  }
  if (!isRecord(value) || typeof key !== 'string') throw new Error('A change does not fit its document.');
  if ('drop' in change && depth === change.at.length - 1) {
    const { [key]: _dropped, ...rest } = value;
    return rest;
  }
  return { ...value, [key]: applyAt(own(value, key) ? value[key] : undefined, change, depth + 1) };
}
