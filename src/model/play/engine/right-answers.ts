import { translatePrioritized } from '#core/languages.ts';
import type { ActionSettings } from '../../content/actions.ts';
import type { Texts } from '../../content/texts.ts';

type Expected = Pick<ActionSettings, 'answer' | 'altAnswer' | 'looseMatching' | 'codeInput'>;

/**
 * Whether a text is the expected one, or one of them. Case, surplus blanks and the shape of signs never count, nor any
 * blank in an answer that has a box for each of its signs.
 */
export function isRightText(
  given: string,
  { answer, altAnswer, looseMatching, codeInput }: Expected,
  language: string,
): boolean {
  const read = (text: string) => (codeInput ? folded(text).replaceAll(' ', '') : folded(text));
  const inLanguage = [answer?.[language], altAnswer?.[language]].filter(Boolean);
  const expected = inLanguage.length
    ? inLanguage
    : [answer, altAnswer].flatMap((texts: Texts = {}) => Object.values(texts));
  return expected.some(text => text && (read(given) === read(text) || (looseMatching && isNearly(given, text))));
}

/** The letter of the team's language, else of any that has one. */
export const isRightLetter = (
  given: string | undefined,
  { answerCorrect }: Pick<ActionSettings, 'answerCorrect'>,
  language: string,
): boolean => given === (answerCorrect?.[language] || translatePrioritized(answerCorrect));

/** Phones write some signs as printers do, whatever their owner typed, and authors at a desk don't. */
const plainSigns: readonly [printed: RegExp, plain: string][] = [
  [/[‘’ʼ`´′]/g, "'"],
  [/[“”„«»″]/g, '"'],
  [/[‐‑–—−]/g, '-'],
  [/…/g, '...'],
];
const plain = (text: string) => plainSigns.reduce((rest, [printed, sign]) => rest.replace(printed, sign), text);

// Capitals first: only they join "ß" with "ss".
const folded = (text: string) => plain(text.normalize('NFC')).trim().replace(/\s+/g, ' ').toUpperCase().toLowerCase();

const lettersAndDigits = (text: string) => [
  ...folded(text)
    .normalize('NFD')
    .replace(/[^\p{L}\p{N}]/gu, ''),
];
const isDigit = (character: string) => /\p{N}/u.test(character);

/** Finding slips takes the square of the length, and nobody types more than this as an answer. */
const mostCompared = 200;

/** Accents, punctuation and blanks don't count, and every five letters forgive one slip where the answer isn't long. */
function isNearly(given: string, expected: string): boolean {
  const [a, b] = [lettersAndDigits(given), lettersAndDigits(expected)];
  if (b.length > mostCompared) return a.join('') === b.join('');
  const forgiven = Math.floor(b.filter(character => !isDigit(character)).length / 5);
  return b.length > 0 && Math.abs(a.length - b.length) <= forgiven && slips(a, b) <= forgiven;
}

/** How many letters are missing, added, changed or swapped. No slip is small enough in a number. */
function slips(given: readonly string[], expected: readonly string[]): number {
  const weigh = (letter: string) => (isDigit(letter) ? Number.POSITIVE_INFINITY : 1);
  const [surplus, missing] = [given.map(weigh), expected.map(weigh)];
  const at = (row: readonly number[], place: number) => row[place] ?? Number.POSITIVE_INFINITY;

  let beforeLast: number[] = [];
  let last = [0];
  for (const weight of missing) last.push(at(last, last.length - 1) + weight);
  for (let i = 0; i < given.length; i++) {
    const row = [at(last, 0) + at(surplus, i)];
    for (let j = 0; j < expected.length; j++) {
      const changed = Math.max(at(surplus, i), at(missing, j));
      const isSwapped = i > 0 && j > 0 && given[i] === expected[j - 1] && expected[j] === given[i - 1];
      row.push(
        Math.min(
          at(last, j + 1) + at(surplus, i),
          at(row, j) + at(missing, j),
          at(last, j) + (given[i] === expected[j] ? 0 : changed),
          isSwapped ? at(beforeLast, j - 1) + changed : Number.POSITIVE_INFINITY,
        ),
      );
    }
    [beforeLast, last] = [last, row];
  }
  return at(last, expected.length);
}
