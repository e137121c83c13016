import { sha256 } from '@noble/hashes/sha2.js';
import { utf8ToBytes } from '@noble/hashes/utils.js';
import { spell } from './ids.ts';

/** The same id for the same parts on every machine: a provisional run and the server's run agree on it. */
export function derivedId(...parts: (string | number)[]): string {
  let text = '';
  for (let round = 0; text.length < 17; round++) {
    text += spell(sha256(utf8ToBytes(JSON.stringify([round, ...parts]))), 17 - text.length);
  }
  return text;
}

/** The id that a call will give to its first new document of a collection. */
export const firstIdOf = (callId: string, collection: string): string => derivedId(callId, collection, 0);

/** Gives a call's new documents their ids, in the order in which one run of it asks for them. `drawn` counts them. */
export function idsOfCall(callId: string, drawn = new Map<string, number>()): (collection: string) => string {
  return collection => {
    const count = drawn.get(collection) ?? 0;
    drawn.set(collection, count + 1);
    return derivedId(callId, collection, count);
  };
}
