import { expect, test } from 'vitest';
import type { Action, ActionSettings } from '../../content/actions.ts';
import { assignmentOf } from './assignments.ts';
import { isRightLetter, isRightText } from './right-answers.ts';

const answer = { en: 'Vermeer’s milkmaid', nl: 'Het melkmeisje' };
const code = { en: 'Route 66' };

test.each<[given: string, expected: Parameters<typeof isRightText>[1], exactly: boolean, loosely: boolean]>([
  ['  vermeer’s  MILKMAID ', { answer }, true, true],
  ["Vermeer's milkmaid", { answer }, true, true],
  ['l’été – enfin…', { answer: { en: "l'été - enfin..." } }, true, true],
  ['Vermeers milk maid!', { answer }, false, true],
  ['Vermer milkmaid', { answer }, false, true],
  ['Vremeers mlikmaid', { answer }, false, true],
  ['Vermer mlkmad', { answer }, false, false],
  ['Het melkmeisje', { answer }, false, false],
  ['Het melkmeisje', { answer: { nl: 'Het melkmeisje' } }, true, true],
  ['the maid', { answer, altAnswer: { en: 'The maid' } }, true, true],
  ['straße', { answer: { en: 'STRASSE' } }, true, true],
  ['creme brulee', { answer: { en: 'Crème brûlée' } }, false, true],
  ['rout 66', { answer: code }, false, true],
  ['route 67', { answer: code }, false, false],
  ['route 6', { answer: code }, false, false],
  ['1998', { answer: { en: '1989' } }, false, false],
  ['cat', { answer: { en: 'cart' } }, false, false],
  ['', { answer: { en: '?!' } }, false, false],
  ['yes', {}, false, false],
  ['12a', { answer: { en: '12 A' } }, false, true],
  ['12a', { answer: { en: '12 A' }, codeInput: true }, true, true],
])('%j for %j: %j, loosely %j', (given, expected, exactly, loosely) => {
  expect(isRightText(given, expected, 'en')).toBe(exactly);
  expect(isRightText(given, { ...expected, looseMatching: true }, 'en')).toBe(loosely);
});

test.each([
  ['5', '-5', false],
  ['- 5 °C', '-5 °C', true],
  ['it was 5', 'it was -5', false],
  ['A 5', 'A-5', true],
  ['125 km', '12.5 km', false],
  ['12,5km', '12.5 km', true],
  ['1.25', '12.5', false],
  ['1000', '1.000', true],
  ['1,000.50', '1 000,50', true],
  ['100050', '1.000,50', false],
  ['10:30', '10.30', true],
  ['12-5-1999', '12.5.1999', true],
  ['1251999', '12.5.1999', true],
  ['0612345678', '06-12.34.56.78', true],
  ['0612345678', '06.12 34 56 78', true],
  ['020 - 123', '020 123', true],
])('%j for %j as a number: %j', (given, en, isRight) => {
  expect(isRightText(given, { answer: { en }, looseMatching: true }, 'en')).toBe(isRight);
});

test('a text as long as a book forgives no slip, and takes no time', () => {
  const text = 'the old miller '.repeat(600);
  const settings = { answer: { en: `Café, ${text}` }, looseMatching: true };
  expect(isRightText(`cafe ${text}`, settings, 'en')).toBe(true);
  expect(isRightText(`cave ${text}`, settings, 'en')).toBe(false);
});

test('a language without a letter takes that of another', () => {
  expect(isRightLetter('B', { answerCorrect: { en: 'B', nl: 'C' } }, 'en')).toBe(true);
  expect(isRightLetter('B', { answerCorrect: { en: 'B', nl: 'C' } }, 'nl')).toBe(false);
  expect(isRightLetter('C', { answerCorrect: { nl: 'C' } }, 'en')).toBe(true);
  expect(isRightLetter('A', {}, 'en')).toBe(false);
});

test.each<[what: string, answers: ActionSettings, dutch: (string | undefined)[]]>([
  ['no more than it has where one of them is right', { answerCorrect: { en: 'C', nl: 'A' } }, [undefined, undefined]],
  ['no more than it has where all are right', { answerCorrect: { en: 'C' }, isSurvey: true }, [undefined, undefined]],
  ['the right one in another language', { answerCorrect: { en: 'C' } }, ['A robin', undefined]],
  [
    'both in another language, so that nothing tells which is right',
    { answerCorrect: { en: 'D', nl: 'D' }, answerD: { en: 'A wren' } },
    ['A robin', 'A wren'],
  ],
  [
    'its own beside them',
    { answerCorrect: { nl: 'D' }, answerC: { nl: 'Een mus' }, answerD: { en: 'A wren' } },
    ['Een mus', 'A wren'],
  ],
  ['letters where no language has the right one', { answerCorrect: { nl: 'D' }, answerC: {} }, ['C', 'D']],
])('of the answers that may be missing a language shows %s', (_, answers, dutch) => {
  const asked: ActionSettings = { question: { en: 'Who?', nl: 'Wie?' }, answerC: { en: 'A robin' }, ...answers };
  const action = { _id: 'birds', actionType: 'askmcquestion', genericProperties: asked } as Action;
  const { answerC, answerD } = assignmentOf(action, 0);
  expect([answerC?.nl, answerD?.nl].map(text => text || undefined)).toEqual(dutch);
});
