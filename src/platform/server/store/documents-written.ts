import { nameOf, write } from '#platform/shared/wire.ts';

/** A value as it goes to the database, and the length of its JSON. */
export interface Written {
  readonly text: string | Buffer;
  readonly letters: number;
}

/** The texts of items in the lists of a document, and of its records' fields, as long as these live. */
const keptTexts = new WeakMap<object, string>();

export function writeItem(item: unknown): string {
  if (typeof item !== 'object' || item === null || item instanceof Date) return write(item);
  let text = keptTexts.get(item);
  if (text === undefined) {
    text = write(item);
    if (Object.isFrozen(item)) keptTexts.set(item, text);
  }
  return text;
}

const usualRoom = 1_000_000;
/** Enough for the longest document in many parts. What one long text may need beyond that isn't kept. */
const mostRoom = 40_000_000;

/**
 * Where texts are put one after the other. New memory for each long text would take most of the time of writing it, and
 * a group's end writes hundreds.
 */
let room = Buffer.allocUnsafeSlow(usualRoom);
let taken = 0;
let letters = 0;

function put(text: string): void {
  // A letter takes three bytes at most.
  const needed = taken + text.length * 3;
  if (needed > room.length) {
    const larger = Buffer.allocUnsafeSlow(needed * 2);
    room.copy(larger, 0, 0, taken);
    room = larger;
  }
  taken += room.write(text, taken);
  letters += text.length;
}

function putPart(value: unknown, depth: number): void {
  if (depth === 2 || typeof value !== 'object' || value === null || value instanceof Date) return put(writeItem(value));
  const isList = Array.isArray(value);
  put(isList ? '[' : '{');
  let isFirst = true;
  for (const [key, part] of Object.entries(value)) {
    if (!isList && part === undefined) continue;
    if (!isFirst) put(',');
    if (!isList) put(`${JSON.stringify(nameOf(key))}:`);
    putPart(part, depth + 1);
    isFirst = false;
  }
  put(isList ? ']' : '}');
}

/**
 * Like `write`, for documents that never change in place: their next state is written anew only where it differs. A part
 * of one says how deep it lies.
 */
export function writeDocument(value: unknown, depth = 0): Written {
  taken = 0;
  letters = 0;
  putPart(value, depth);
  const text = Buffer.from(room.subarray(0, taken));
  if (room.length > mostRoom) room = Buffer.allocUnsafeSlow(usualRoom);
  return { text, letters };
}
