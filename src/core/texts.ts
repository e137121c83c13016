/** The first characters of a text that is too long, followed by "..." unless the screen shows dots of its own. */
export function trimString<T extends string | null | undefined>(
  text: T,
  length: number,
  removeDots = false,
): T | string {
  if (!text || text.length <= length) return text;
  // A sign that takes two characters isn't cut in half.
  const start = text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
  return start + (removeDots ? '' : '...');
}

/** A file name reduced to the characters that storage keys ("aws") or names of AR trackers ("wikitude") can hold. */
export const safeFileName = (name: string, target = 'aws'): string =>
  target === 'wikitude'
    ? name.replace(/[^A-Za-z0-9_.-]/g, '')
    : name.replace(/^\./, '').replace(/[^A-Za-z0-9!_.'()-]/g, '');

// 32 characters, so that every byte picks one fairly; none that people mix up when they read a code aloud.
const codeCharacters = '23456789ABCDEFGHJKLMNPQRSTUVWXYZ';

/** A code for people to type, which can't be guessed. */
export const randomCode = (length: number): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(length)), byte => codeCharacters[byte % 32]).join('');
