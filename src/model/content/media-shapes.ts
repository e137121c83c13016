import { isPerLanguage } from '#core/languages.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { address, eachOf, listOf, orNull, record, type Shape, text } from '#platform/shared/shapes.ts';
import type { ArOverlay, FileInfo, MediaValue, Sound, Video, VrPicture } from './media.ts';
import { texts } from './setting-rules.ts';

export const file = record<FileInfo>({}, { url: address, baseUrl: address, path: text, subDirectory: text });

/** One value for all languages, or one for each: any of them may have been emptied. */
const inLanguages = <T>(shape: Shape<T>): Shape<MediaValue<T>> => {
  const each = eachOf(orNull(shape) as Shape<T>);
  return { ...shape, read: value => (isRecord(value) && isPerLanguage(value) ? each : shape).read(value) };
};

/** Older games have empty records where a video may stand: they are none, and hide no picture. */
const videoId: Shape<string> = { ...text, read: value => text.read(value) || undefined, none: undefined as never };

/** How the media of an action, a page of it or a message are read. */
export const mediaShapes = {
  image: inLanguages(file),
  images: inLanguages(listOf(file)),
  sound: inLanguages(record<Sound>({}, { url: address, tts: text, lang: text, failed: text })),
  video: inLanguages(record<Video>({ videoId })),
  ar: orNull(inLanguages(record<ArOverlay>({ augmentationUrl: address }, { arItemId: text, arItemName: text }))),
  arButton: texts.shape,
  vr: orNull(inLanguages(record<VrPicture>({ vrUrl: address }))),
  vrButton: texts.shape,
};
