import type { Condition, Document, Fields, Filter, FindOptions, Scalar } from './documents.ts';

/** The value at a dotted path, which never leads through a list. */
export function valueAt(record: unknown, path: string): unknown {
  let value = record;
  for (const key of path.split('.')) {
    if (!isRecord(value) || !Object.hasOwn(value, key)) return undefined;
    value = value[key];
  }
  return value;
}

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date);

/** Texts stand in the order of their code points, as the store sorts them. */
function compareTexts(a: string, b: string): number {
  const shorter = Math.min(a.length, b.length);
  for (let i = 0; i < shorter; i++) {
    const x = a.charCodeAt(i);
    const y = b.charCodeAt(i);
    if (x !== y) {
      // Halves of a pair stand for code points beyond all single units.
      const surrogates = Number(isSurrogate(x)) - Number(isSurrogate(y));
      return surrogates || x - y;
    }
  }
  return a.length - b.length;
}

const isSurrogate = (unit: number) => unit >= 0xd800 && unit <= 0xdfff;

// Absent and null first, then false, true, numbers, dates, texts; lists and records weigh nothing.
function rank(value: unknown): number {
  if (value === false) return 1;
  if (value === true) return 2;
  if (typeof value === 'number') return 3;
  if (value instanceof Date) return 4;
  if (typeof value === 'string') return 5;
  return 0;
}

/** The order of any two values: the same on the server and in every replica. */
export function compareValues(a: unknown, b: unknown): number {
  const byRank = rank(a) - rank(b);
  if (byRank) return byRank;
  if (typeof a === 'string') return compareTexts(a, b as string);
  if (typeof a === 'number' || a instanceof Date) return Number(a) - Number(b);
  return 0;
}

const equals = (value: unknown, wanted: Scalar): boolean =>
  wanted === null
    ? value === undefined || value === null
    : rank(value) === rank(wanted) && rank(value) > 0 && compareValues(value, wanted) === 0;

const comparable = (value: unknown, limit: Scalar) => rank(value) > 2 && rank(value) === rank(limit);

const tests: Record<string, (value: unknown, wanted: never) => boolean> = {
  in: (value, wanted: readonly Scalar[]) => wanted.some(one => equals(value, one)),
  not: (value, wanted: Scalar) => !equals(value, wanted),
  gt: (value, limit: Scalar) => comparable(value, limit) && compareValues(value, limit) > 0,
  gte: (value, limit: Scalar) => comparable(value, limit) && compareValues(value, limit) >= 0,
  lt: (value, limit: Scalar) => comparable(value, limit) && compareValues(value, limit) < 0,
  lte: (value, limit: Scalar) => comparable(value, limit) && compareValues(value, limit) <= 0,
  contains: (value, part: string) => typeof value === 'string' && value.includes(part),
  has: (value, wanted: Exclude<Scalar, null>) =>
    Array.isArray(value) ? value.some(one => equals(one, wanted)) : equals(value, wanted),
  first: (value, wanted: Exclude<Scalar, null>) => equals(Array.isArray(value) ? value[0] : value, wanted),
};

/** Refuses what a filter can't mean: an undefined value above all would silently match too much. */
export function checkFilter(filter: Filter<Document>): void {
  for (const [path, condition] of Object.entries(filter as Record<string, unknown>)) {
    if (path === 'or' || path === 'and') {
      for (const branch of condition as Filter<Document>[]) checkFilter(branch);
    } else if (condition === undefined) {
      throw new Error(`A filter asks for ${path} without a value.`);
    } else if (isRecord(condition)) {
      const unknown = Object.keys(condition).find(test => !Object.hasOwn(tests, test) || condition[test] === undefined);
      if (unknown || !Object.keys(condition).length) throw new Error(`A filter can't test ${path} by ${unknown}.`);
    } else if (Array.isArray(condition)) {
      throw new Error(`A filter compares ${path} with a list: use "in" or "has".`);
    }
  }
}

export function matches<T>(record: T, filter: Filter<T>): boolean {
  return Object.entries(filter as Record<string, unknown>).every(([path, condition]) => {
    if (path === 'or') return (condition as Filter<T>[]).some(branch => matches(record, branch));
    if (path === 'and') return (condition as Filter<T>[]).every(branch => matches(record, branch));
    const value = valueAt(record, path);
    if (!isRecord(condition)) return equals(value, condition as Scalar);
    return Object.entries(condition as Exclude<Condition, Scalar>).every(([test, wanted]) =>
      tests[test]?.(value, wanted as never),
    );
  });
}

/** The order that a sort asks for; equal documents stand by their id. */
export function order<T extends Document>(sort: FindOptions<T>['sort'] = {}): (a: T, b: T) => number {
  const weights = Object.entries(sort as Record<string, 1 | -1>);
  return (a, b) => {
    for (const [path, direction] of weights) {
      const difference = compareValues(valueAt(a, path), valueAt(b, path));
      if (difference) return difference * direction;
    }
    return compareTexts(a._id, b._id);
  };
}

interface Branches {
  [key: string]: Branches | true;
}

// Without a prototype, which a path could lead to.
const noBranches = (): Branches => Object.create(null);

function branchesOf(paths: readonly string[]): Branches {
  const root = noBranches();
  for (const path of paths) {
    const keys = path.split('.');
    const last = keys.pop() as string;
    let branch: Branches | true = root;
    for (const key of keys) {
      if (branch[key] === true) {
        branch = true;
        break;
      }
      branch[key] ??= noBranches();
      branch = branch[key] as Branches;
    }
    if (branch !== true) branch[last] = true;
  }
  return root;
}

function select(record: Record<string, unknown>, branches: Branches, keep: boolean): Record<string, unknown> {
  const selected: [string, unknown][] = [];
  for (const [key, value] of Object.entries(record)) {
    const branch = Object.hasOwn(branches, key) ? branches[key] : undefined;
    const ofItems = Array.isArray(value) && branches[`${key}[]`];
    if (ofItems && ofItems !== true) {
      // Who asks for fields of records gets no other items.
      const items = keep ? value.filter(isRecord) : value;
      selected.push([key, items.map(item => (isRecord(item) ? select(item, ofItems, keep) : item))]);
      continue;
    }
    if (branch === undefined || branch === true) {
      if ((branch === true) === keep) selected.push([key, value]);
    } else if (isRecord(value)) {
      selected.push([key, select(value, branch, keep)]);
    } else if (!keep) {
      selected.push([key, value]);
    }
  }
  return Object.fromEntries(selected);
}

/** Makes the function that hands out these fields of a document; untouched branches are shared, not copied. */
export function selection(fields: Fields = 'all'): <T extends Document>(document: T) => T {
  if (fields === 'all') return document => document;
  const keep = !('without' in fields);
  const branches = branchesOf('without' in fields ? fields.without : ['_id', ...fields]);
  return <T extends Document>(document: T) =>
    select(document as unknown as Record<string, unknown>, branches, keep) as unknown as T;
}
