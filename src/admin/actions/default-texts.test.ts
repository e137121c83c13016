/*
 * Checks, in three tables, the texts that stand in for empty ones, the languages in which an
 * action still lacks texts, and when an answer fits in boxes. The first two tables lay each row's
 * settings over those of a new action, so a row names just what matters to it. Expected texts are
 * real translations and change along with them.
 */
import { expect, test } from 'vitest';
import type { ActionKind, ActionSettings } from '#model/content/actions.ts';
import { isShortAnswer } from '#model/content/answer-details.ts';
import { newValues } from './action-values.ts';
import { defaultErrorMessage, defaultHeader } from './default-texts.ts';
import { lackingLanguages } from './lacking-languages.ts';

const score = { propertyName: { en: 'Score', nl: 'Punten' } };

// A part without text drops out, which leaves a bare "Standard:" for the title of checkproperty
// and the failure of fireblank. An empty value to compare with reads as 0.
test.each<[ActionKind, ActionSettings, string, title: string, failure: string]>([
  ['askmcquestion', {}, 'en', 'Standard: Multiple choice', 'Standard: “A” isn’t the right answer'],
  ['askphoto', {}, 'nl', 'Standard: Foto-opdracht', 'Standard: Deze foto is niet goedgekeurd'],
  ['checkproperty', { operator: 'greaterThan', value: 10 }, 'en', 'Standard:', 'Standard: Score must be more than 10'],
  ['checkproperty', { operator: 'equalTo', value: '' }, 'nl', 'Standard:', 'Standard: Punten nodig: 0'],
  ['fireblank', {}, 'en', 'Standard: Choose a team', 'Standard:'],
])('where an author of %s with %j writes nothing, players read in %s: %s, %s', (kind, settings, language, ...texts) => {
  // The row's settings must come last: a new action has the value true, which the 10 of
  // checkproperty has to replace.
  const values = { ...newValues(kind), ...settings };
  expect([defaultHeader(kind, language), defaultErrorMessage(values, score, language)]).toEqual(texts);
});

const all = { en: '1', nl: '1', de: '1' };
const choice = { question: all, answerA: all, answerB: all, answerC: { en: '3' } };

// One gap is enough: English has the first page but not the second, so it is lacking. In the first
// multiple choice row, C is right in English and German but written in English alone, so German
// lacks it; Dutch has A as its right letter and needs no C.
test.each<[ActionKind, ActionSettings, string[]]>([
  ['sendchatmessage', { message: { nl: 'Dag' } }, ['en', 'de']],
  ['sendmessage', { message: { nl: 'Dag' } }, []],
  ['sendmessage', { message: { nl: 'Dag' }, readConfirm: true }, ['en', 'de']],
  [
    'sendassignmentmessage',
    { pages: [{ message: { nl: 'Dag', en: 'Day' } }, { message: { nl: 'Nacht' } }] },
    ['en', 'de'],
  ],
  [
    'choicepicker',
    { question: { en: '?', nl: '?', de: '?' }, options: [{ key: { en: 'Left', nl: 'Links' } }] },
    ['de'],
  ],
  ['askopenquestion', { question: { en: 'Who?', nl: 'Wie?', de: 'Wer?' }, answer: { en: 'I' } }, ['nl', 'de']],
  ['askopenquestion', { question: { en: 'Who?', nl: 'Wie?', de: '' }, isSurvey: true }, ['de']],
  ['askmcquestion', { ...choice, answerCorrect: { en: 'C', nl: 'A', de: 'C' } }, ['de']],
  ['askmcquestion', { ...choice, answerCorrect: { de: 'C' }, isSurvey: true }, []],
])('%s with %j lacks texts in %j', (kind, settings, lacking) => {
  // The expected languages follow the order of this list, not that of the texts.
  expect(lackingLanguages({ ...newValues(kind), ...settings }, ['nl', 'en', 'de'])).toEqual(lacking);
});

// Six characters still fit and seven don't. A long Dutch answer doesn't count in a game that is in
// English alone, while a second accepted answer rules boxes out.
test.each<[ActionSettings, boolean]>([
  [{ answer: { en: '123456' } }, true],
  [{ answer: { en: '1234567' } }, false],
  [{ answer: { en: '12', nl: '1234567' } }, true],
  [{ answer: { en: '12' }, altAnswer: { en: '21' } }, false],
])('players of an English game can fill in boxes for %j: %s', (settings, isShort) => {
  expect(isShortAnswer(settings, ['en'])).toBe(isShort);
});
