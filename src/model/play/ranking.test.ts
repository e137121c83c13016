/*
 * Checks how teams are ordered, which places they share and which properties their lines show,
 * with teams passed in as plain values. The first two tests call `prepareData` directly; the last
 * goes through `rankingOf`, which first fits each team's values to the game and drops teams that
 * aren't in play.
 */
import { expect, test } from 'vitest';
import type { PropertyCopy } from '../content/properties.ts';
import { HighScoreHelpers, rankingOf } from './ranking.ts';

const property = (_id: string, value: PropertyCopy['value'], more: Partial<PropertyCopy> = {}) =>
  ({ _id, value, propertyType: 'number', propertyAppliesTo: 'player', ...more }) as PropertyCopy;
const score = (value: PropertyCopy['value']) => property('score', value, { seq: 0, propertyShowHighscore: true });
/**
 * Unlike `score` this isn't marked, so it counts only when its id is chosen, or when all
 * properties are asked for and none is marked.
 */
const counter = (value: number) => property('counter', value, { seq: 1 });
const made = (created: number, value: number) =>
  property(`made ${created}`, value, { created, propertyShowHighscore: true });

type Ranking = Parameters<typeof HighScoreHelpers.prepareData> extends [unknown?, ...infer Rest] ? Rest : never;

// A place is shared only when all values are equal: after 10 and 10, the 5 at index 2 gets place
// 3. With 10 and 3 against 10 and 4 the scores are equal, so the teams keep the order they came
// in, and the counters merely give the second a place of its own. An empty list of ids is still a
// choice: nothing ranks.
test.each<[name: string, teams: PropertyCopy[][], places: string, how?: Ranking]>([
  ['equal teams share a place, and the next one is left out', [[score(5)], [score(10)], [score(10)]], '1:b 1:c 3:a'],
  [
    'what is not ranked breaks the tie',
    [
      [score(10), counter(3)],
      [score(10), counter(4)],
    ],
    '1:a 2:b',
  ],
  [
    '11 and 1 are not 1 and 11',
    [
      [score(11), counter(1)],
      [score(1), counter(11)],
    ],
    '1:a 2:b',
  ],
  [
    'as long as the author sorted nothing, the first that was made counts most, however they are kept',
    [
      [made(2, 9), made(1, 3)],
      [made(1, 4), made(2, 0)],
    ],
    '1:b 2:a',
  ],
  ['debts rank below nothing', [[score(-2)], [score(0)], [score(5)]], '1:c 2:b 3:a'],
  ['true ranks above false', [[score(false)], [score(true)]], '1:b 2:a'],
  ['numbers rank where nothing is marked', [[counter(1)], [counter(2)]], '1:b 2:a', [true]],
  [
    'a chosen property ranks alone',
    [
      [score(9), counter(1)],
      [score(1), counter(2)],
    ],
    '1:b 2:a',
    [false, ['counter']],
  ],
  ['without a choice all keep their order', [[score(1)], [score(2)]], '1:a 2:b', [false, []]],
])('%s', (_name, teams, places, how = []) => {
  // The ids come from three letters, so a row can hold three teams at most.
  const named = teams.map((properties, i) => ({ _id: 'abc'.charAt(i), teamName: '', properties }));
  const ranked = HighScoreHelpers.prepareData(named, ...how);
  expect(ranked.map(({ position, teamId }) => `${position}:${teamId}`).join(' ')).toBe(places);
});

test('the whole table shows each property once, the ranked ones first', () => {
  const [line] = HighScoreHelpers.prepareData(
    [{ _id: 'a', teamName: '', properties: [counter(1), property('flag', true, { seq: -1 }), score(2)] }],
    true,
  );
  expect(line?.properties.map(({ _id }) => _id)).toEqual(['score', 'flag', 'counter']);
});

test("the ranking goes by what the group's game says by now, and leaves out teams that nobody plays yet", () => {
  const team = (_id: string, properties: PropertyCopy[], more: { awaitsPlayers?: true; isLed?: true } = {}) => ({
    _id,
    teamName: '',
    properties,
    ...more,
  });
  const teams = [
    team('a', [score(9), counter(1)]),
    team('b', [score(1), counter(2)]),
    // The correction that brought the counter hasn't reached this team yet.
    team('c', [score(5)]),
    team('empty', [score(9), counter(9)], { awaitsPlayers: true }),
    team('led', [score(9), counter(3)], { awaitsPlayers: true, isLed: true }),
  ];
  // The game knows the counter alone, so the scores drop out of each line, and c, which has no
  // counter, starts with 0. Without the game's properties the teams' own marked scores count
  // again.
  const game = { properties: [property('counter', 0, { genericProperties: {}, propertyShowHighscore: true })] };
  const places = (options?: Parameters<typeof rankingOf>[2], of: Parameters<typeof rankingOf>[0] = game) =>
    rankingOf(of, teams, options).map(line => `${line.teamId} ${line.properties.map(({ value }) => value)}`);
  expect(places()).toEqual(['led 3', 'b 2', 'a 1', 'c 0']);
  expect(places({ all: true })[0]).toBe('empty 9');
  // Snapshots of the release before come without the game's properties.
  expect(places({}, {})).toEqual(['a 9', 'led 9', 'c 5', 'b 1']);
});
