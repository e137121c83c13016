/*
 * Checks the media rules on plain records: which uploaders have room beside stored media, what a
 * change of mode would leave behind, and how languages share or lack a medium. The samples carry
 * just the fields that make a medium count as complete, and each test combines them into the
 * record of an action. Nothing is stored or changed, so the order of the tests doesn't matter.
 */
import { expect, test } from 'vitest';
import type { Media } from '#model/content/media.ts';
import {
  countForAll,
  existingImage,
  inEachLanguage,
  inOtherMode,
  mediaEmptyForLanguage,
  notAlready,
  storedMode,
} from './media-rules.ts';

const picture = { url: 'a.png' };
const video = { videoType: 'embed', videoProvider: 'vimeo', videoId: '1' } as const;
const ar = { augmentationType: 'image', augmentationUrl: 'a.png', arItemId: 'tree' } as const;
const vr = { vrType: 'equirectangular', vrUrl: 'a.png' } as const;
const all = ['image', 'sound', 'video', 'ar', 'vr'];
const besideVideo = ['video', 'ar', 'vr'];
const besidePicture = ['image', 'sound', 'ar', 'vr'];

test.each<[string, Media, string[]]>([
  ['nothing', {}, all],
  ['a video', { video }, besideVideo],
  ['a picture', { image: picture }, besidePicture],
  ['a gallery', { images: [picture] }, besidePicture],
  ['an empty gallery', { images: [] }, all],
  ['an uploaded sound', { sound: { url: 'a.mp3' } }, besidePicture],
  ['a text that isn’t spoken yet', { sound: { tts: 'Hi' } }, all],
  ['an old picture beside a video', { image: picture, video }, all],
  ['an overlay on a picture', { ar }, ['image', 'sound', 'video', 'ar']],
  ['an overlay at a place', { ar: { augmentationType: 'geo', augmentationUrl: 'a.png' } }, all],
  ['a 360-degree picture', { vr }, ['image', 'sound', 'video', 'vr']],
  ['a video in one language', { video: { en: video } }, besideVideo],
  ['a gallery in one language', { images: { nl: [picture] } }, besidePicture],
  ['overlays that were all removed', { ar: { en: null, nl: null } }, all],
])('beside %s there is room for its own kind and what goes with it', (_, stored, room) => {
  // The mode comes from the record itself, as when the editor opens. Under 'one' a video stored as
  // { en: video } wouldn't count, and pictures would find room beside it.
  const offered = notAlready(stored, storedMode(stored));
  // The filter keeps the order of `all`, so the expected lists must follow it.
  expect(all.filter(medium => Reflect.get(offered, medium))).toEqual(room);
});

test('a change of mode asks about what it would leave behind; what was left shows in each language', () => {
  const shared: Media = { image: picture, sound: { url: 'a.mp3' }, vr };
  const apart: Media = { images: { en: [picture] }, video: { nl: video } };
  expect([inOtherMode(shared, 'multiple'), inOtherMode(shared, 'one')]).toEqual([['image', 'sound', 'vr'], []]);
  expect([inOtherMode(apart, 'one'), inOtherMode(apart, 'multiple')]).toEqual([['image', 'video'], []]);
  expect(existingImage(shared, 'multiple', 'en')).toEqual([picture]);
  // The picture and the gallery count apart here, though inOtherMode names both as 'image':
  // copyToEach needs a call for each stored value.
  expect(countForAll({ ...shared, images: [picture] })).toBe(4);
  expect(existingImage(apart, 'one', 'en')).toEqual([]);
  expect(existingImage(apart, 'multiple', 'en')).toEqual([picture]);
});

test('the picture of a new action that all languages had is that of each, once one gets its own', () => {
  expect(inEachLanguage(picture, ['en', 'nl'])).toEqual({ en: picture, nl: picture });
  // What is by language already comes back as it is: en gets no copy of the picture of nl.
  expect(inEachLanguage({ nl: picture }, ['en', 'nl'])).toEqual({ nl: picture });
  expect(inEachLanguage(undefined, ['en', 'nl'])).toEqual({});
});

test('languages are marked that lack a medium of another one', () => {
  // An empty gallery and a null count as lacking. The pictures lack nl and de, the overlays lack
  // de, and de is named once.
  const stored: Media = { images: { en: [picture], nl: [] }, ar: { en: ar, nl: ar, de: null } };
  expect(mediaEmptyForLanguage(stored, ['en', 'nl', 'de'])).toEqual(['nl', 'de']);
  expect(mediaEmptyForLanguage({ video }, ['en', 'nl'])).toEqual([]);
});
