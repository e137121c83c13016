import { isRecord } from './filters.ts';

/**
 * How a stored value is read. Records of earlier versions, of imports and of other programs may hold anything: whoever
 * reads a document finds there what its type says, and nothing of it has to be looked at again.
 */
export interface Shape<T = unknown> {
  /** The value itself where it fits, else what it says in this shape; nothing when it can't be read. */
  read(value: unknown): T | undefined;
  /** Stands for a value that can't be read where the type wants one. Without it, the whole record can't be read. */
  readonly none?: T;
}

type Scalar = string | number | boolean;
const isScalar = (value: unknown): value is Scalar => ['string', 'number', 'boolean'].includes(typeof value);

export const scalar: Shape<Scalar> = { read: value => (isScalar(value) ? value : undefined), none: '' };

export function oneOf<const T extends string>(...values: readonly T[]): Shape<T> {
  const known = new Set<unknown>(values);
  return { read: value => (known.has(value) ? (value as T) : undefined) };
}

/** Forms and older files hold flags as texts, too, and some programs as 0 and 1. */
export const flag: Shape<boolean> = {
  read: value => (typeof value === 'boolean' ? value : flags.get(value)),
  none: false,
};
const flags = new Map<unknown, boolean>([
  ['true', true],
  ['false', false],
  [1, true],
  [0, false],
]);

/** A value that comes as it is stored: whoever reads it looks at it. */
export const asStored: Shape<never> = { read: value => value as never };

/** A flag isn't read as a text: "false" would count as true. */
export const text: Shape<string> = {
  read: value => (typeof value === 'string' ? value : typeof value === 'number' ? String(value) : undefined),
  none: '',
};

export const number: Shape<number> = {
  read(value) {
    const read = value instanceof Date || (typeof value === 'string' && value.trim()) ? Number(value) : value;
    return typeof read === 'number' && Number.isFinite(read) ? read : undefined;
  },
  none: 0,
};

const latestMs = 8.64e15;

/** A time since the epoch. One that lies beyond all dates can't be read. */
const timeIn = (unitMs: number): Shape<number> => ({
  read(value) {
    const read = number.read(value);
    return read !== undefined && Math.abs(read) * unitMs <= latestMs ? read : undefined;
  },
  none: 0,
});
export const milliseconds = timeIn(1);
export const seconds = timeIn(1000);

export const date: Shape<Date> = {
  read(value) {
    if (value instanceof Date) return value;
    const read = new Date(typeof value === 'number' || typeof value === 'string' ? value : Number.NaN);
    return Number.isNaN(read.getTime()) ? undefined : read;
  },
  none: new Date(0),
};

/** A web address, whole or as a path on this server: `new URL` can read it. */
export const address: Shape<string> = {
  read: value => (typeof value === 'string' && URL.canParse(value, 'https://here.example') ? value : undefined),
  none: '',
};

/** A value that may also be null. */
export const orNull = <T>({ read, none }: Shape<T>): Shape<T | null> => ({
  read: value => (value === null ? null : read(value)),
  none,
});

/** Reads each record once, for as long as it lives: whoever looks again finds the same one. */
export function onceEach<T>(read: Shape<T>['read']): Shape<T>['read'] {
  const known = new WeakMap<object, T | undefined>();
  return value => {
    // A record that may still change is read anew.
    if (typeof value !== 'object' || value === null || !Object.isFrozen(value)) return read(value);
    if (!known.has(value)) known.set(value, read(value));
    return known.get(value);
  };
}

/** A list of such values. Items that can't be read are left out. */
export function listOf<T>(shape: Shape<T>): Shape<T[]> {
  const read = onceEach(shape.read);
  return {
    read: onceEach(value => {
      if (!Array.isArray(value)) return undefined;
      if (value.every(item => item !== undefined && read(item) === item)) return value;
      return Object.freeze(value.map(item => read(item)).filter(item => item !== undefined)) as T[];
    }),
    none: Object.freeze([]) as unknown as T[],
  };
}

/** A record with any keys. */
export const eachOf = <T>({ read }: Shape<T>): Shape<Record<string, T>> => ({
  read: value => (isRecord(value) ? withFields(value, () => read) : undefined),
  none: Object.freeze({}),
});

/** The shapes of the fields that each record of the type has. */
type Needed<T> = { [Name in keyof T as undefined extends T[Name] ? never : Name]?: Shape<T[Name]> };
/** The shapes of other fields: they may be missing, and one that can't be read is left out of the record. */
type Others<T> = { [Name in keyof T]?: Shape<Exclude<T[Name], undefined>> };

/**
 * A record of which these fields are read in their shapes. It is always whole: a needed field that is missing or can't
 * be read gets its shape's `none`, and where there is no such value the record itself can't be read. All other fields
 * come as they are.
 */
export function record<T extends object>(needed: Needed<T>, others: Others<T> = {} as Others<T>): Shape<T> {
  const readers = new Map(Object.entries(others as Record<string, Shape>).map(([name, { read }]) => [name, read]));
  const nothing = new Map<string, unknown>();
  for (const [name, { read, none }] of Object.entries(needed as Record<string, Shape>)) {
    readers.set(name, none === undefined ? read : value => read(value) ?? none);
    nothing.set(name, none);
  }
  const readerOf = (name: string) => readers.get(name);
  return {
    read: value => (isRecord(value) ? (completed(withFields(value, readerOf), nothing) as T | undefined) : undefined),
    none: (completed({}, nothing) ?? Object.freeze({})) as T,
  };
}

/** The record with the `none` of each field that it lacks; nothing when one has no such value. */
function completed(read: Record<string, unknown>, nothing: ReadonlyMap<string, unknown>) {
  let whole: Record<string, unknown> | undefined;
  for (const [name, none] of nothing) {
    if (Object.hasOwn(read, name)) continue;
    if (none === undefined) return undefined;
    whole ??= { ...read };
    whole[name] = none;
  }
  return whole ? Object.freeze(whole) : read;
}

/** The record with its fields as they are read: the same one where they all fit. */
function withFields<T>(
  stored: Record<string, unknown>,
  readerOf: (name: string) => Shape<T>['read'] | undefined,
): Record<string, T> {
  let changed: Record<string, unknown> | undefined;
  for (const name in stored) {
    const read = readerOf(name);
    if (!read) continue;
    const value = read(stored[name]);
    if (value === stored[name]) continue;
    changed ??= { ...stored };
    if (value === undefined) delete changed[name];
    else changed[name] = value;
  }
  return (changed ? Object.freeze(changed) : stored) as Record<string, T>;
}
