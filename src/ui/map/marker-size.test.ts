import { expect, test } from 'vitest';
import { sizeOfMarker } from './marker-size.ts';

test('the longer side of a marker has the size that is set', () => {
  expect([0.5, 2, 1].map(aspect => sizeOfMarker(aspect, 40))).toEqual([
    { width: 40, height: 20 },
    { width: 20, height: 40 },
    { width: 40, height: 40 },
  ]);
});
