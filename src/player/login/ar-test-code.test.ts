/*
 * Feeds sample codes to readArTest as JSON text and checks which come back as AR content and which
 * as undefined.
 */
import { expect, test } from 'vitest';
import { readArTest } from './ar-test-code.ts';

const picture = { augmentationUrl: '/ghost.png' };
const onPoster = { ...picture, augmentationType: 'image', arItemId: 'poster', mindFileUrl: '/poster.mind' };

test.each([
  ['content on a tracker', onPoster, true],
  ['content in the world', { ...picture, augmentationType: 'geo' }, true],
  ['a tracker without its id', { ...onPoster, arItemId: undefined }, false],
  ['a login that names content, too', { ...onPoster, username: 'a', password: 'b' }, false],
  ['no picture', { augmentationType: 'geo' }, false],
])('a code with %s', (_, code, isTest) => {
  // JSON drops the undefined arItemId, so that code lacks the key altogether; objectContaining
  // ignores the extra undefined fields of a result.
  expect(readArTest(JSON.stringify(code))).toEqual(isTest ? expect.objectContaining(code) : undefined);
});
