/*
 * Checks how many values fit over the map, and which properties a team sees in what order.
 */
import { expect, test } from 'vitest';
import type { PropertyCopy } from '#model/content/properties.ts';
import type { Group } from '#model/places/groups.ts';
import { bubblesThatFit, shownProperties } from './shown-properties.ts';

// The column loses 280 px and each value takes 48: 600 leaves 320, or 6.67, so 6. At 250 the
// outcome is negative and is raised to 0.
test.each([
  [600, 6],
  [740, 9],
  [320, 0],
  [250, 0],
])('a window %i px high has room for %i values', (height, count) => {
  expect(bubblesThatFit(height)).toBe(count);
});

test('a team sees the values of the whole game, then its own, as far as the author shows them', () => {
  const property = (_id: string, seq: number, more: Partial<PropertyCopy> = {}) =>
    ({ _id, seq, propertyAppliesTo: 'player', propertyDisplayUser: true, ...more }) as PropertyCopy;
  // The order here is deliberately not that of seq, so that the test fails without sorting.
  const own = [property('coins', 1), property('secret', 0, { propertyDisplayUser: false }), property('score', 0)];
  // Weather has the highest seq yet comes first, as the two groups are sorted separately.
  const game = { properties: [...own, property('weather', 9, { propertyAppliesTo: 'game' })] } as Group['game'];
  expect(shownProperties({ game }, { properties: own }).map(({ _id }) => _id)).toEqual(['weather', 'score', 'coins']);
});
