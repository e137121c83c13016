/*
 * Checks how overlayOf merges a tracker, a new picture and the earlier overlay, and what
 * testCodeOf puts into the code for phones.
 */
import { expect, test } from 'vitest';
import type { ArOverlay } from '#model/content/media.ts';
import { overlayOf, testCodeOf } from './ar-overlay.ts';

/**
 * The name differs on purpose from "Town hall" in onHall, which shows whether an overlay took its
 * name from the tracker or kept the old one.
 */
const hall = { _id: 'hall', name: 'Townhall' };
const bridge = { _id: 'bridge', name: 'Bridge' };
const onHall: ArOverlay = {
  augmentationUrl: '/old.png',
  arItemName: 'Town hall',
  arItemId: 'hall',
  augmentationType: 'image',
};
const around: ArOverlay = { augmentationType: 'geo', augmentationUrl: '/old.png' };

// Columns: title, tracker, address of a new picture, earlier overlay, expected result.
test.each([
  ['a new picture in the world', undefined, '/new.png', undefined, { ...around, augmentationUrl: '/new.png' }],
  ['a tracker without a picture', hall, undefined, undefined, undefined],
  ['another picture on the same tracker', hall, '/new.png', onHall, ['hall', 'Townhall', 'image', '/new.png']],
  ['another tracker', bridge, undefined, onHall, ['bridge', 'Bridge', 'image', '/old.png']],
  ['from the world onto a tracker', hall, undefined, around, ['hall', 'Townhall', 'image', '/old.png']],
  ['from a tracker into the world', undefined, undefined, onHall, around],
])('%s', (_, tracker, uploaded, existing, expected) => {
  const overlay = overlayOf(tracker, uploaded, existing);
  // toEqual ignores the order of keys, so an array lists the values in the order in which the
  // fields must stand.
  if (Array.isArray(expected)) expect(Object.values(overlay ?? {})).toEqual(expected);
  else expect(overlay).toEqual(expected);
});

test('what stays as it was keeps its fields in their order, and phones read them with the file of the tracker', () => {
  // toBe demands the very same object, not an equal copy.
  expect(overlayOf(hall, undefined, onHall)).toBe(onHall);
  expect(testCodeOf(around, undefined)).toBe('{"augmentationType":"geo","augmentationUrl":"/old.png"}');
  expect(testCodeOf(onHall, { trackerImageWidth: 300 })).toBeUndefined();
  // Compared as text, because the order of the fields is part of the code.
  expect(testCodeOf(onHall, { trackerImageWidth: 300, trackerImageHeight: 200, mindFileUrl: '/hall.mind' })).toBe(
    '{"augmentationUrl":"/old.png","arItemName":"Town hall","arItemId":"hall","augmentationType":"image",' +
      '"mindFileUrl":"/hall.mind","trackerImageHeight":200,"trackerImageWidth":300}',
  );
});
