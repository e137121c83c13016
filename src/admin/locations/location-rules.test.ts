import { expect, test } from 'vitest';
import { radiusOf } from '#model/content/trigger-radius.ts';
import { groupCaption } from './game-day.ts';
import { emptyLanguages, type LocationValues, recordOf } from './location-values.ts';
import { steppedRadius, typedRadius } from './trigger-radius.ts';

const values: LocationValues = {
  gameName: { en: 'Park', nl: '', de: 'Alt' },
  gameDescription: { en: 'Green' },
  gameLanguages: ['nl', 'en'],
  gameGPX: null,
  gameLinks: [],
  gameBillingTag: undefined,
  lobbySupport: false,
};

test('a Location keeps its texts in the languages that it has, emptied ones too', () => {
  expect(recordOf(values, null)).toMatchObject({
    gameName: { nl: '', en: 'Park' },
    gameDescription: { en: 'Green' },
    gameIconId: null,
  });
});

test('languages without a text are marked, unless none has any', () => {
  expect(emptyLanguages(values, ['en', 'nl'])).toEqual(['nl']);
  expect(emptyLanguages(values, ['nl', 'fr'])).toEqual([]);
});

test.each<[from: number, by: 1 | -1, to: number]>([
  [14, 1, 15],
  [7.5, 1, 8.5],
  [2, -1, 1],
  [1, -1, 1],
  [0.5, -1, 0.5],
])('from a radius of %d a step of %d leads to %d', (from, by, to) => {
  expect(steppedRadius(from, by)).toBe(to);
});

test('only a number above zero is a radius', () => {
  expect(['7.5', '7,5', '0', '-3', '', 'far'].map(typedRadius)).toEqual([7.5, 7.5, ...Array(4).fill(undefined)]);
  expect([{}, { eventRadius: null }, { eventRadius: 20 }].map(radiusOf)).toEqual([14, 14, 20]);
});

test('the day of a game is the same everywhere, and names another year', () => {
  const year = new Date().getUTCFullYear();
  const caption = (of: number) => groupCaption({ groupGameDate: Date.UTC(of, 8, 1) / 1000, groupName: 'Foxes' });
  expect([year, year + 1].map(caption)).toEqual(['01 Sep | Foxes', `01 Sep ${year + 1} | Foxes`]);
});
