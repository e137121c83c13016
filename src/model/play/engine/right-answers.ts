import { translatePrioritized } from '#core/languages.ts';
import { derivedId } from '#platform/shared/derived-ids.ts';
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

type Choices = Pick<ActionSettings, 'question' | 'answerA' | 'answerB' | 'answerC' | 'answerD' | 'answerCorrect'>;

/** The letter of the team's language, else of any that has one. */
const rightLetter = ({ answerCorrect }: Choices, language: string): string =>
  answerCorrect?.[language] || translatePrioritized(answerCorrect);

export const isRightLetter = (given: string | undefined, settings: Choices, language: string): boolean =>
  given !== undefined && given === rightLetter(settings, language);

/**
 * The answers that players see only where they have a text. In a language that lacks the right one both show as another
 * language has them, so that nothing tells which is right; by their letters where no language has it.
 */
export function optionalAnswers(settings: Choices): Pick<Choices, 'answerC' | 'answerD'> {
  const { question, answerA, answerB, answerC, answerD } = settings;
  const texts: Record<string, Texts | undefined> = { C: answerC, D: answerD };
  const languages = [question, answerA, answerB].flatMap((one: Texts = {}) => Object.keys(one));
  const lacking = [...new Set(languages)].filter(language => {
    const right = rightLetter(settings, language);
    return Object.hasOwn(texts, right) && !texts[right]?.[language];
  });
  if (!lacking.length) return {};
  const shownAs = (letter: string) => {
    const own = texts[letter];
    const isNowhere = (language: string) => !translatePrioritized(texts[rightLetter(settings, language)]);
    const shown = (language: string) =>
      own?.[language] || translatePrioritized(own) || (isNowhere(language) ? letter : '');
    return { ...own, ...Object.fromEntries(lacking.map(language => [language, shown(language)])) };
  };
  return { answerC: shownAs('C'), answerD: shownAs('D') };
}

/** Signs that phones write as printers do, whatever their owner typed, and authors at a desk don't. */
const plainSigns: readonly [printed: RegExp, plain: string][] = [
  [/[‘’ʼ`´′]/g, "'"],
  [/[“”„«»″]/g, '"'],
  [/[‐‑–—−]/g, '-'],
  [/…/g, '...'],
];
const plain = (text: string) => plainSigns.reduce((rest, [printed, sign]) => rest.replace(printed, sign), text);

// Capitals first: only they join "ß" with "ss".
const folded = (text: string) => plain(text.normalize('NFC')).trim().replace(/\s+/g, ' ').toUpperCase().toLowerCase();

/** An answer by a short name: who writes it in capitals, or with another apostrophe, has written the same. */
export const answerName = (answer: string): string => derivedId(folded(answer));

const lettersAndDigits = (text: string) => [
  ...folded(text)
    .normalize('NFD')
    .replace(/[^\p{L}\p{N}]/gu, ''),
];
const isDigit = (character: string) => /\p{N}/u.test(character);

/** Whether the text before a number ends with its minus: in "-5", "- 5" and "it was -5", not in "A-5" or "020 -123". */
function endsWithMinus(before: string, isAtStart: boolean): boolean {
  const signs = before.split(/\p{L}/u).at(-1) ?? '';
  return signs === before ? isAtStart && signs.includes('-') : /[^-]-$/.test(signs);
}

/** Whether this is a decimal point: one or two digits follow it. In a row of numbers only thousands may come before. */
function hasPoint(parts: readonly string[], i: number): boolean {
  const isInRow = (place: number) => place > 0 && place < parts.length - 1 && !/\p{L}/u.test(parts[place] ?? '');
  const isEnd = (parts[i]?.length ?? 0) <= 2 && !isInRow(i + 1);
  return /^[.,]$/.test(parts[i - 1] ?? '') && i > 1 && isEnd && (!isInRow(i - 3) || parts[i - 2]?.length === 3);
}

type Mark = 'in a number' | 'minus' | 'decimal point' | 'other signs';

/** The signs before each digit of a text. */
const marksOfDigits = (text: string): Mark[] =>
  // Numbers have the odd places, what is between them the even ones.
  folded(text)
    .split(/(\p{N}+)/u)
    .flatMap((number, i, parts): Mark[] => {
      if (i % 2 === 0) return [];
      const isNegative = endsWithMinus(parts[i - 1] ?? '', i === 1);
      const first = isNegative ? 'minus' : hasPoint(parts, i) ? 'decimal point' : 'other signs';
      return [first, ...Array<Mark>(number.length - 1).fill('in a number')];
    });

/** Whether two texts have the same numbers: "5" is no "-5", "125" no "12.5"; "12,5" is, and "10:30" may be "10.30". */
function areNumbersAlike(a: string, b: string): boolean {
  const [given, expected] = [marksOfDigits(a), marksOfDigits(b)];
  const differ = (one: Mark | undefined, other: Mark | undefined) =>
    (one === 'minus' && other !== 'minus') || (one === 'decimal point' && other === 'in a number');
  return given.every((mark, i) => !differ(mark, expected[i]) && !differ(expected[i], mark));
}

/** Letters that are compared for slips: that takes the square of the length, and nobody types longer answers. */
const mostCompared = 200;

/** Whether an answer is nearly right: accents, punctuation and blanks don't count, and five letters forgive a slip. */
function isNearly(given: string, expected: string): boolean {
  if (!areNumbersAlike(given, expected)) return false;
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
