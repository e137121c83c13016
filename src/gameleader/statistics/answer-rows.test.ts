/*
 * Feeds short texts, one mark per answer, through answerRows and attemptRows and compares the
 * rows, written as text again.
 */
import { expect, test } from 'vitest';
import { answerRows, attemptRows } from './answer-rows.ts';

/** "a:B+" is team a's right answer "B", "a:B-" a wrong one, "a:B" one that nobody judged. */
const given = (text: string) =>
  text.split(' ').map((one, i) => {
    // For "a:B+" this yields a, B and +; without a sign the last part stays undefined.
    const [, teamId = '', answer = '', sign] = /^(\w):(\w+)([+-])?$/.exec(one) ?? [];
    // Keeps three states apart: true for +, false for -, and undefined where there is no sign.
    return { _id: String(i), teamId, answer, correct: sign && sign === '+' };
  }) as Parameters<typeof attemptRows>[0];

test.each([
  ['a:B- b:A+ c:B- a:B-', false, 'B aca, A b'],
  ['a:yes b:Yes', false, 'yes a, Yes b'],
  ['a:one b:two a:one', true, 'one a, two b'],
])('the answers %s', (answers, isMedia, rows) => {
  const shown = answerRows(given(answers), isMedia).map(({ answer, teamIds }) => `${answer} ${teamIds.join('')}`);
  expect(shown.join(', ')).toBe(rows);
});

// In the first row team a needs two tries, b one, and c never succeeds: a third of the teams each.
test.each([
  ['a:B- b:A+ c:B- a:A+ c:C-', '2 a 33.33, 1 b 33.33, none c 33.33'],
  ['a:A+ a:B- b:B- b:B- b:A+', '2 a 50, 3 b 50'],
  ['a:x b:x- c:x- d:x-', '1 a 25, none bcd 75'],
])('the attempts in %s', (answers, rows) => {
  const shown = attemptRows(given(answers)).map(
    ({ attempts = 'none', teamIds, percentage }) => `${attempts} ${teamIds.join('')} ${percentage}`,
  );
  expect(shown.join(', ')).toBe(rows);
});
