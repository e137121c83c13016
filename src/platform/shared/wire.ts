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

function toJson(value: unknown): Json {
  switch (typeof value) {
    case 'string':
      return clean(value);
    case 'number':
      if (!Number.isFinite(value)) throw new RangeError(`${value} is no number that can be stored.`);
      return value;
    case 'boolean':
      return value;
    case 'object': {
      if (value === null) return null;
      if (value instanceof Date) {
        const time = value.getTime();
        if (!Number.isFinite(time)) throw new RangeError('An invalid date can not be stored.');
        return { $date: time };
      }
      if (Array.isArray(value)) return value.map(item => (item === undefined ? null : toJson(item)));
      const written: Record<string, Json> = {};
      for (const [key, item] of Object.entries(value)) {
        if (item === undefined) continue;
        const name = clean(key);
        put(written, name.startsWith('$') ? `$${name}` : name, toJson(item));
      }
      return written;
    }
    default:
      throw new TypeError(`A ${typeof value} can not be stored.`);
  }
}

function fromJson(value: Json): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(fromJson);
  const record = value as Record<string, Json>;
  if (typeof record.$date === 'number') return new Date(record.$date);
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
