import { trimString } from './texts.ts';
import { asTyped } from './typed-text.ts';

const marks = '*_$~';
/** The signs that may stand around marked words. Chinese has no blanks between its words. */
const before = /^$|[\s\p{Ps}\p{Pi}"'¿¡–—*_$~\p{Script=Han}-]/u;
const after = /^$|[\s\p{Pe}\p{Pf}"'.,:;!?…–—*_$~\p{Script=Han}，。！？：；、-]/u;

/** More pairs than anybody types to stress a word: each is an element that the page has to draw. */
const mostPairs = 100;

/** The places of the marks that stand around whole words, in pairs. */
function pairsIn(text: string): [open: number, close: number][] {
  const pairs: [number, number][] = [];
  for (const mark of marks) {
    let open = -1;
    for (let at = text.indexOf(mark); at >= 0; at = text.indexOf(mark, at + 1)) {
      const [last, next] = [text.charAt(at - 1), text.charAt(at + 1)];
      // Doubled marks are none: a line to fill in, or a name such as __init__.
      if (last === mark || next === mark) continue;
      if (open >= 0 && /\S/.test(last) && after.test(next)) {
        pairs.push([open, at]);
        open = -1;
      } else if (before.test(last) && /\S/.test(next)) open = at;
    }
  }
  return pairs.length > mostPairs ? [] : pairs;
}

/**
 * A message that people typed, for where marks are read: those around whole words count, and all other signs show as they
 * were typed. With `most` letters it is cut there, and marks that close behind the cut close at it.
 */
export function typedMessage(text: string, most = text.length): string {
  const start = trimString(text, most, true);
  const pairs = pairsIn(text).filter(([open]) => open < start.length - 1);
  const counted = new Set(pairs.flat());
  const shown = start.replace(/[&<>"*_$~]/g, (sign, at: number) => (counted.has(at) ? sign : asTyped(sign)));
  const closing = pairs.filter(([, close]) => close >= start.length).toSorted(([a], [b]) => b - a);
  return shown + closing.map(([open]) => text[open]).join('') + (start.length < text.length ? '...' : '');
}
