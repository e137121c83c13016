/*
 * Checks which ranking rows remain under a place limit and how each one looks, with the chosen
 * team kept even beyond that limit.
 */
import { expect, test } from 'vitest';
import { highscoreRows } from './highscore-rows.ts';

/**
 * Teams b and c tie at place 2, e and f at place 5.
 */
const list = [1, 2, 2, 4, 5, 5].map((position, i) => ({ position, teamId: 'abcdef'.charAt(i) }));

test.each<[maxCount: number | undefined, forceTeam: string | undefined, rows: string]>([
  [undefined, 'all', 'a striped, b plain, c plain, d striped, e plain, f plain'],
  [2, undefined, 'a striped, b plain, c plain'],
  [2, 'b', 'a striped, b chosen, c plain'],
  [1, 'f', 'a striped, f chosen'],
])('up to place %s with team %s', (maxCount, forceTeam, rows) => {
  const shown = highscoreRows(list, maxCount, forceTeam);
  expect(shown.map(({ entry, look }) => `${entry.teamId} ${look}`).join(', ')).toBe(rows);
});
