import { createHash } from 'node:crypto';

/**
 * One text for each scalar whose order and equality are those of the value, so that one index and one comparison
 * serve truth values, numbers, dates and texts alike. `value_key` writes the same in the database.
 */
export function keyOf(value: unknown): string | null {
  if (value === undefined || value === null) return null;
  if (value === false) return '1';
  if (value === true) return '2';
  if (typeof value === 'number') return `3${numberKey(value)}`;
  if (value instanceof Date) return `4${numberKey(value.getTime())}`;
  if (typeof value === 'string') return `5${textKey(value)}`;
  return '0';
}

/** The kind, 400 characters and a digest. */
export const longKeyLength = 433;

/** An index takes entries up to a size: of a longer text its beginning and its digest. */
function textKey(text: string): string {
  if (text.length <= 500 || Buffer.byteLength(text) <= 2000) return text;
  return `${Array.from(text).slice(0, 400).join('')}${createHash('md5').update(text).digest('hex')}`;
}

const view = new DataView(new ArrayBuffer(8));

function numberKey(value: number): string {
  view.setFloat64(0, value === 0 ? 0 : value);
  let bits = view.getBigUint64(0);
  // Turning the bits of negative numbers, and the sign of the others, puts all in the order of their size.
  bits = value < 0 ? ~bits & 0xffffffffffffffffn : bits | 0x8000000000000000n;
  return bits.toString(16).padStart(16, '0');
}

/**
 * Stands in a function that each start makes anew: older releases, which keep no list of what they write, make it without
 * this line.
 */
export const signOfList = 'The comment on this function lists what the server that started last keeps up';

export const keyFunctions = `
CREATE OR REPLACE FUNCTION number_key(value float8) RETURNS text IMMUTABLE PARALLEL SAFE LANGUAGE sql AS $$
  SELECT CASE WHEN value < 0
    THEN translate(encode(float8send(value), 'hex'), '0123456789abcdef', 'fedcba9876543210')
    ELSE translate(left(encode(float8send(value + 0), 'hex'), 1), '01234567', '89abcdef')
      || substr(encode(float8send(value + 0), 'hex'), 2) END
$$;
CREATE OR REPLACE FUNCTION text_key(value text) RETURNS text IMMUTABLE PARALLEL SAFE LANGUAGE sql AS $$
  SELECT CASE WHEN octet_length(value) <= 2000 THEN value ELSE left(value, 400) || md5(value) END
$$;
CREATE OR REPLACE FUNCTION value_key(value json) RETURNS text IMMUTABLE STRICT PARALLEL SAFE LANGUAGE sql AS $$
  SELECT CASE json_typeof(value)
    WHEN 'string' THEN '5' || text_key(value #>> '{}')
    WHEN 'number' THEN '3' || number_key((value #>> '{}')::float8)
    WHEN 'boolean' THEN CASE value #>> '{}' WHEN 'true' THEN '2' ELSE '1' END
    WHEN 'object' THEN CASE WHEN value ->> '$date' IS NULL THEN '0' ELSE '4' || number_key((value ->> '$date')::float8) END
    WHEN 'array' THEN '0' END
$$;
CREATE OR REPLACE FUNCTION value_keys(value json) RETURNS text[] IMMUTABLE PARALLEL SAFE LANGUAGE sql AS $$
  -- ${signOfList}
  SELECT CASE WHEN json_typeof(value) = 'array'
    THEN ARRAY(SELECT value_key(item) FROM json_array_elements(value) AS item)
    ELSE ARRAY[value_key(value)] END
$$;`;
