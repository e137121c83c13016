/**
 * How values are written to the store and to the wire: JSON that keeps dates as dates. A key that begins with "$" is
 * written with a second one, so that no text from outside can pose as a date.
 */
type Json = unknown;

// Texts that PostgreSQL refuses or that can't be encoded: U+0000 and halves of a surrogate pair.
const clean = (text: string) => {
  const formed = text.isWellFormed() ? text : text.toWellFormed();
  return formed.includes('\u0000') ? formed.replaceAll('\u0000', '') : formed;
};

/** Records that are known to be clean: frozen, they stay so. Hundreds of teams have the same triggers. */
const cleanRecords = new WeakSet<object>();

/**
 * The value as it will be read back: without undefined fields, with well-formed texts. What needs no change is shared,
 * and branches of `known`, an earlier result, aren't looked at again. New parts are frozen.
 */
export function cleaned<T>(value: T, known?: unknown): T {
  if (value === known) return value;
  if (Array.isArray(value)) {
    const before = Array.isArray(known) ? known : undefined;
    const items = value.map((item, i) => cleaned(item ?? null, before?.[i]));
    if (before?.length === items.length && items.every((item, i) => item === before[i])) return before as T;
    return items.every((item, i) => item === value[i]) ? Object.freeze(value) : (Object.freeze(items) as T);
  }
  if (typeof value !== 'object' || value === null || value instanceof Date) return scalar(value) as T;
  if (cleanRecords.has(value)) return value;
  const before = typeof known === 'object' && known !== null ? (known as Record<string, unknown>) : {};
  let same = true;
  const entries: [string, unknown][] = [];
  for (const [key, item] of Object.entries(value)) {
    const entry = [clean(key), item === undefined ? undefined : cleaned(item, before[key])] as [string, unknown];
    same &&= item !== undefined && entry[0] === key && entry[1] === item;
    if (item !== undefined) entries.push(entry);
  }
  const result = Object.freeze(same ? value : Object.fromEntries(entries));
  if ('_id' in result) cleanRecords.add(result);
  return result as T;
}

/** Refuses what can't be stored and gives texts their stored form. */
function scalar(value: unknown): unknown {
  if (typeof value === 'string') return clean(value);
  if (typeof value === 'number' && !Number.isFinite(value)) throw new RangeError(`${value} can not be stored.`);
  if (value instanceof Date && Number.isNaN(value.getTime()))
    throw new RangeError('An invalid date can not be stored.');
  if (!['number', 'boolean', 'object'].includes(typeof value)) {
    throw new TypeError(`A ${typeof value} can not be stored.`);
  }
  return value;
}

/** The name under which a field is written. */
export const nameOf = (key: string): string => clean(key.startsWith('$') ? `$${key}` : key);

/** The value as plain JSON can hold it. A part that needs no other form is shared: most records are plain. */
function toJson(value: unknown): Json {
  if (typeof value !== 'object' || value === null) return scalar(value);
  if (value instanceof Date) return { $date: (scalar(value) as Date).getTime() };
  let written: Json | undefined;
  if (Array.isArray(value)) {
    for (let i = 0; i < value.length; i++) {
      const item = toJson(value[i] ?? null);
      if (item !== value[i]) written ??= value.slice();
      if (written) (written as Json[])[i] = item;
    }
    return written ?? value;
  }
  const record = value as Record<string, unknown>;
  const before: string[] = [];
  for (const key in record) {
    const item = record[key] === undefined ? undefined : toJson(record[key]);
    const name = nameOf(key);
    if (!written && (item !== record[key] || name !== key)) {
      written = {};
      for (const plain of before) put(written as Record<string, Json>, plain, record[plain]);
    }
    // JSON itself leaves a missing field out.
    if (written) put(written as Record<string, Json>, name, item);
    else before.push(key);
  }
  return written ?? value;
}

/** The date of a written time. Another program may have written one that no date has: nobody could send it on. */
function dateAt(time: number): Date | null {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? null : date;
}

function fromJson(value: Json): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(fromJson);
  const record = value as Record<string, Json>;
  if (typeof record.$date === 'number') return dateAt(record.$date);
  const read: Record<string, unknown> = {};
  for (const [key, item] of Object.entries(record))
    put(read, key.startsWith('$$') ? key.slice(1) : key, fromJson(item));
  return read;
}

// A plain assignment to "__proto__" would change the record's kind instead of storing a field.
function put(record: Record<string, unknown>, key: string, value: unknown): void {
  if (key === '__proto__')
    Object.defineProperty(record, key, { value, enumerable: true, writable: true, configurable: true });
  else record[key] = value;
}

export const write = (value: unknown): string => JSON.stringify(value === undefined ? null : toJson(value));

export function read(text: string): unknown {
  const value: Json = JSON.parse(text);
  return text.includes('"$') || text.includes('"\\u0024') ? fromJson(value) : value;
}
