import { compareStructural } from 'mobx';
import { isRecord } from '#platform/shared/filters.ts';

const decimalNumber = /^([+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?)?$/i;

function toNumber(value: unknown): number {
  if (value === undefined || value === null) return Number.NaN;
  return typeof value === 'string' && !decimalNumber.test(value.trim()) ? Number.NaN : Number(value);
}

export const stringToBoolean = (value: unknown): boolean => value === true || value === 'true';

/** A property's value in the property's type. */
export function getCastedValue(value: unknown, type: 'number'): number;
export function getCastedValue(value: unknown, type: 'boolean'): boolean;
export function getCastedValue(value: unknown, type: 'string'): string;
export function getCastedValue(value: unknown, type: string | undefined): number | boolean | string;
export function getCastedValue(value: unknown, type: string | undefined): number | boolean | string {
  if (type === 'number') return toNumber(value);
  if (type === 'boolean') return stringToBoolean(value);
  return String(value ?? '');
}

/** The elements of the first list that all others hold too, each once and in the first list's order. */
export const intersectionObjects = <T>(first: readonly T[], ...others: readonly (readonly T[])[]): T[] =>
  [...new Set(first)].filter(one => others.every(list => list.some(other => compareStructural(one, other))));

/** A copy of the list in which one element has moved. */
export function moveToArrayIndex<T>(list: readonly T[], from: number, to: number): T[] {
  const moved = [...list];
  moved.splice(to, 0, ...moved.splice(from, 1));
  return moved;
}

export const byId = <T extends { _id: string }>(all: readonly T[]) => new Map(all.map(one => [one._id, one]));

/** Appends the element to the list, unless the list holds it. */
export function pushUnique<T>(list: T[], element: T): void {
  if (!list.includes(element)) list.push(element);
}

/** Whether an editor has unsaved changes: pairs of the saved and the current value. A text never filled is no change. */
export const isStateDifferent = (pairs: readonly (readonly [unknown, unknown])[]): boolean =>
  pairs.some(([saved, current]) => !compareStructural(saved ?? {}, current ?? {}));

interface Ranked {
  properties: readonly { value?: unknown }[];
}

/** Puts teams in the order of the ranking, highest first, by their properties from the first to the last. */
export const sortArrayByProps = <T extends Ranked>(items: T[]): T[] =>
  items.sort((a, b) => {
    for (let i = 0; i < b.properties.length; i++) {
      const order = compareScores(a.properties[i]?.value || null, b.properties[i]?.value || null);
      if (order) return order;
    }
    return 0;
  });

// A value that isn't set weighs as much as 0, so debts rank below it; a text that spells no number decides nothing.
function compareScores(a: unknown, b: unknown): number {
  if (typeof a === 'string' && typeof b === 'string') return Number(a < b) - Number(a > b);
  return Number(b) - Number(a) || 0;
}

/** A copy of a record or list, at every depth, in which each single value is what `change` makes of it. */
export function withEach<Value>(value: Value, change: (one: unknown) => unknown): Value {
  if (Array.isArray(value)) return value.map(one => withEach(one, change)) as Value;
  if (!isRecord(value) || value instanceof Blob) return change(value) as Value;
  return Object.fromEntries(Object.entries(value).map(([name, one]) => [name, withEach(one, change)])) as Value;
}

/** Leaves out whatever is empty, at every depth: the store does so, too. */
export function filled(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(filled);
  if (!isRecord(value) || value instanceof Blob) return value ?? '';
  const entries = Object.entries(value).map(([name, entry]) => [name, filled(entry)] as const);
  const isFilled = (entry: unknown) => (isRecord(entry) ? Object.keys(entry).length > 0 : entry !== '');
  return Object.fromEntries(entries.filter(([, entry]) => isFilled(entry)));
}
