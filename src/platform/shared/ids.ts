// Letters and digits only: other characters have a meaning in trigger keys and addresses.
const letters = '23456789ABCDEFGHJKLMNPQRSTWXYZabcdefghijkmnopqrstuvwxyz';

/** Bytes spelled in letters and digits, or the beginning of that. */
export function spell(bytes: Uint8Array, length: number): string {
  let text = '';
  for (const byte of bytes) {
    // Bytes past the last whole round of letters are passed over, so that each letter is equally likely.
    if (byte < 4 * letters.length) text += letters[byte % letters.length];
    if (text.length === length) break;
  }
  return text;
}

// Random bytes are drawn many at a time: that takes no longer than a few.
let random = new Uint8Array();

function randomBytes(count: number): Uint8Array {
  if (random.length < count) random = crypto.getRandomValues(new Uint8Array(Math.max(count, 2048)));
  const taken = random.subarray(0, count);
  random = random.subarray(count);
  return taken;
}

/** A random text of letters and digits that can't be guessed. */
export function randomId(length = 17): string {
  let text = '';
  while (text.length < length) text += spell(randomBytes(length * 2), length - text.length);
  return text;
}

export const isId = (value: unknown): value is string => typeof value === 'string' && /^[A-Za-z0-9]{1,64}$/.test(value);
