import { translatePrioritized } from '#core/languages.ts';
import type { ActionSettings } from '../../content/actions.ts';
import type { Texts } from '../../content/texts.ts';

/** Whether a text is the expected one, or one of them. Case and surplus blanks never count. */
export function isRightText(
  given: string,
  { answer, altAnswer, looseMatching }: Pick<ActionSettings, 'answer' | 'altAnswer' | 'looseMatching'>,
  language: string,
): boolean {
  const inLanguage = [answer?.[language], altAnswer?.[language]].filter(Boolean);
  const expected = inLanguage.length
    ? inLanguage
    : [answer, altAnswer].flatMap((texts: Texts = {}) => Object.values(texts));
  return expected.some(text => text && (folded(given) === folded(text) || (looseMatching && isNearly(given, text))));
}

/** The letter of the team's language, else of any that has one. */
export const isRightLetter = (
  given: string | undefined,
  { answerCorrect }: Pick<ActionSettings, 'answerCorrect'>,
  language: string,
): boolean => given === (answerCorrect?.[language] || translatePrioritized(answerCorrect));

// Capitals first: only they join "ß" with "ss".
const folded = (text: string) => text.normalize('NFC').trim().replace(/\s+/g, ' ').toUpperCase().toLowerCase();

const lettersAndDigits = (text: string) => [
  ...folded(text)
    .normalize('NFD')
    .replace(/[^\p{L}\p{N}]/gu, ''),
];
const isDigit = (character: string) => /\p{N}/u.test(character);

/** Accents, punctuation and blanks don't count, and every five letters forgive one slip. */
function isNearly(given: string, expected: string): boolean {
  const [a, b] = [lettersAndDigits(given), lettersAndDigits(expected)];
  const forgiven = Math.floor(b.filter(character => !isDigit(character)).length / 5);
  return b.length > 0 && Math.abs(a.length - b.length) <= forgiven && slips(a, b) <= forgiven;
}

/** How many letters are missing, added, changed or swapped. No slip is small enough in a number. */
function slips(given: readonly string[], expected: readonly string[]): number {
  const weight = (...letters: string[]) => (letters.some(isDigit) ? Number.POSITIVE_INFINITY : 1);
  const at = (row: readonly number[], place: number) => row[place] ?? Number.POSITIVE_INFINITY;
  const added = (letters: readonly string[]) => letters.reduce((sum, letter) => sum + weight(letter), 0);

  let beforeLast: number[] = [];
  let last = [0, ...expected.map((_, i) => added(expected.slice(0, i + 1)))];
  for (const [i, letter] of given.entries()) {
    const row = [added(given.slice(0, i + 1))];
    for (const [j, wanted] of expected.entries()) {
      const isSwapped = letter === expected[j - 1] && wanted === given[i - 1];
      row.push(
        Math.min(
          at(last, j + 1) + weight(letter),
          at(row, j) + weight(wanted),
          at(last, j) + (letter === wanted ? 0 : weight(letter, wanted)),
          isSwapped ? at(beforeLast, j - 1) + weight(letter, wanted) : Number.POSITIVE_INFINITY,
        ),
      );
    }
    [beforeLast, last] = [last, row];
  }
  return at(last, expected.length);
}
