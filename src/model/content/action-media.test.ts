/*
 * Checks the functions that change media within an action, without a server or a store. A change
 * runs on an immer draft of a sample action, and the tests compare the settings and the version
 * that come out. Tables cover plain changes and refusals; separate tests follow a request for
 * speech from asking to its result, and a form that is merged with stored media.
 */
import { produce } from 'immer';
import { expect, test } from 'vitest';
import {
  addToGallery,
  hasSpeech,
  isArOverlay,
  makeMultilingual,
  removeMedium,
  removePicture,
  removeScene,
  setMedium,
  setScene,
  speechEnded,
  withStoredMedia,
} from './action-media.ts';
import type { Action, ActionSettings } from './actions.ts';
import { action } from './sample-game.ts';

const [a, b, c] = [{ url: 'a' }, { url: 'b' }, { url: 'c' }];
const youtube = { videoType: 'embed', videoProvider: 'youtube', videoId: 'v' } as const;
const geo = { augmentationType: 'geo', augmentationUrl: 'o' } as const;
/**
 * With neither language nor page, the medium is the one for all languages on the action itself.
 */
const anywhere = {};
const english = { forLang: 'en' };

/** The action after a change on a draft, as in the update of a stored document. */
const changed = (settings: ActionSettings, change: (one: Action) => unknown) =>
  produce(action('one', ['t', 0, null], 'askphoto', structuredClone(settings)), one => void change(one));

// Some rows hinge on how values merge. An image { url: 'a', baseUrl: 'x' } that gets English loses
// its url and keeps baseUrl. A gallery { en: [a], de: [a, b] } flattened for all languages is a,
// a, b; keyed by url that leaves a and b, and the new c goes last.
test.each<[string, ActionSettings, (one: Action) => unknown, ActionSettings, version: number]>([
  [
    'a picture replaces all languages and the video',
    { image: { en: a }, video: youtube, images: [c] },
    one => setMedium(one, 'image', b, anywhere),
    { image: b, images: [c] },
    2,
  ],
  [
    'a first picture of one language leaves the rest of the older record',
    { image: { url: 'a', baseUrl: 'x' } },
    one => setMedium(one, 'image', b, english),
    { image: { baseUrl: 'x', en: b } },
    2,
  ],
  [
    'a video of one language replaces the one for all, and the picture',
    { video: youtube, image: a, sound: c },
    one => setMedium(one, 'video', youtube, english),
    { video: { en: youtube }, sound: c },
    2,
  ],
  [
    'an overlay follows a removed one, with its captions',
    { ar: null },
    one => setScene(one, 'ar', geo, { en: 'Look' }, english),
    { ar: { en: geo }, arButton: { en: 'Look' } },
    2,
  ],
  [
    'a single picture opens the gallery',
    { image: a, video: youtube },
    one => addToGallery(one, b, anywhere),
    { images: [a, b] },
    2,
  ],
  [
    'and one of a language opens that language’s',
    { image: { en: a, de: b } },
    one => addToGallery(one, c, english),
    { images: { en: [a, c], de: [b] } },
    2,
  ],
  [
    'a gallery beside a single picture loses nothing',
    { image: a, images: [b] },
    one => addToGallery(one, c, anywhere),
    { images: [a, b, c] },
    2,
  ],
  [
    'nor does one that is no longer kept by language',
    { images: { en: [a], de: [a, b] } },
    one => addToGallery(one, c, anywhere),
    { images: [a, b, c] },
    2,
  ],
  [
    'a gallery for all becomes one of a language',
    { images: [a] },
    one => addToGallery(one, b, english),
    { images: { en: [a, b] } },
    2,
  ],
  [
    'the last of a gallery leaves an empty one',
    { images: [a] },
    one => removePicture(one, anywhere, { index: 0 }, true),
    { images: [] },
    2,
  ],
  [
    'the single picture of a kind with a gallery can leave',
    { image: a },
    one => removePicture(one, anywhere, { index: 0 }, false),
    {},
    1,
  ],
  [
    'a sound of one language leaves the others',
    { sound: { en: a, de: b } },
    one => removeMedium(one, 'sound', english, true),
    { sound: { de: b } },
    2,
  ],
  [
    'an overlay leaves null and its captions',
    { ar: geo, arButton: { en: 'Look' } },
    one => removeScene(one, 'ar', anywhere),
    { ar: null, arButton: { en: 'Look' } },
    1,
  ],
  [
    'a page has media of its own',
    { image: a, pages: [{}, { image: b }] },
    one => setMedium(one, 'image', c, { page: 1 }),
    { image: a, pages: [{}, { image: c }] },
    2,
  ],
  [
    'the first medium for all becomes one for each language',
    { images: { en: [a] }, video: youtube, sound: a },
    one => makeMultilingual(one, ['en', 'de'], anywhere),
    { images: { en: [a] }, video: { en: youtube, de: youtube }, sound: a },
    1,
  ],
  [
    'a missing page stands for the action',
    { image: a },
    one => makeMultilingual(one, ['en'], { page: 3 }),
    { image: { en: a } },
    1,
  ],
])('%s', (_, before, change, after, version) => {
  const one = changed(before, change);
  // toEqual passes over undefined properties, so a deleted field and one set to undefined look
  // alike here.
  expect(one.genericProperties).toEqual(after);
  // The sample starts at version 1. A 2 means that the change counted once; 1 is right for
  // removals called with counts false, for removeScene, and for makeMultilingual, which doesn't
  // stamp the action.
  expect(one.version).toBe(version);
});

// These start from { image: { en: a } }, which is by language already, so makeMultilingual finds
// nothing to convert. 'url' is no language: as a key it would collide with the medium's own field.
// toThrow looks for a part of the message, so the beginning of a longer one is enough.
test.each<[string, (one: Action) => unknown, string]>([
  ['a language that is none', one => setMedium(one, 'image', a, { forLang: '../en' }), 'Invalid language'],
  ['a key of the medium itself', one => removeMedium(one, 'image', { forLang: 'url' }, true), 'Invalid language'],
  ['a page that does not exist', one => setMedium(one, 'image', a, { page: 4 }), 'No page found for given index 4'],
  ['nothing to convert', one => makeMultilingual(one, ['en'], anywhere), 'No migrateable media found'],
  ['no languages to convert to', one => makeMultilingual(one, [], anywhere), 'No available languages'],
])('%s is refused', (_, change, reason) => expect(() => changed({ image: { en: a } }, change)).toThrow(reason));

test('speech is asked for once, again after a failure, and never written into another sound', () => {
  const asked = { tts: 'Hello', lang: 'en' };
  // The stored sound has neither url nor failed yet, which is how a request on its way looks.
  const waiting = changed({}, one => setMedium(one, 'sound', asked, anywhere));
  expect(hasSpeech(waiting, asked, anywhere, true)).toBe(true);
  expect(hasSpeech(waiting, asked, anywhere, false)).toBe(false);
  // A place with a language gets false before the stored sound is even compared.
  expect(hasSpeech(waiting, asked, english, true)).toBe(false);

  // A failure is noted without raising the version, and hasSpeech then lets the speech be asked
  // for again.
  const failed = produce(waiting, one => void speechEnded(one, asked, anywhere, { failed: 'No voice' }));
  expect(hasSpeech(failed, asked, anywhere, true)).toBe(false);
  const made = produce(failed, one => void speechEnded(one, asked, anywhere, { url: 'hello.mp3' }));
  // The equality also shows that the earlier failed note was deleted when the address arrived.
  expect(made.genericProperties.sound).toEqual({ ...asked, url: 'hello.mp3' });
  expect(hasSpeech(made, asked, anywhere, false)).toBe(true);

  const other = changed({}, one => setMedium(one, 'sound', { tts: 'Bye', lang: 'en' }, anywhere));
  // No stored sound has the same text and language, so the draft stays untouched and immer hands
  // back the very same object.
  expect(produce(other, one => void speechEnded(one, asked, anywhere, { url: 'hello.mp3' }))).toBe(other);
});

test('speech finds its page where that has gone meanwhile, and each of two that say the same', () => {
  const asked = { tts: 'Hello', lang: 'en' };
  // Both requests were made before an empty page moved in front. The result for page 0 finds no
  // sound there and goes to page 1, the first match without a url. The result for page 1 finds
  // that one served and goes on to page 2.
  const moved = changed({ pages: [{}, { sound: asked }, { sound: asked }] }, one => {
    for (const page of [0, 1]) speechEnded(one, asked, { page }, { url: `${page}.mp3` });
  });
  expect(moved.genericProperties.pages?.map(({ sound }) => sound && 'url' in sound)).toEqual([undefined, true, true]);
});

test('a form without media keeps the stored ones', () => {
  const stored = { image: a, images: [b], ar: null, title: { en: 'Old' } };
  // An empty images list counts as not filled, so the stored [b] stays, while the filled image c
  // wins. The stored null of ar is kept as well, because undefined alone means that nothing was
  // stored. The title is no medium and comes from the form.
  expect(withStoredMedia({ title: { en: 'New' }, image: c, images: [] }, stored)).toEqual({
    title: { en: 'New' },
    image: c,
    images: [b],
    ar: null,
  });
});

test('only a picture to track needs a tracker', () => {
  expect(isArOverlay(geo)).toBe(true);
  // The same overlay with the type 'image' lacks its arItemId.
  expect(isArOverlay({ ...geo, augmentationType: 'image' })).toBe(false);
  expect(isArOverlay({ augmentationType: 'geo' })).toBe(false);
});
