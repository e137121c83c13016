import { z } from 'zod';
import { isPerLanguage } from '#core/languages.ts';
import type { FileInfo, Media, MediaField } from './media.ts';
import { texts } from './setting-rules.ts';

/** A web address, whole or as a path on this server: screens open it. */
const address = z.string().refine(written => URL.canParse(written, 'https://here.example'), 'is no address');

/** What screens read of a file; whatever else its record holds comes along. */
export const fileInfo: z.ZodType<FileInfo, FileInfo> = z.looseObject({
  url: address.optional(),
  baseUrl: address.optional(),
  path: z.string().optional(),
  subDirectory: z.string().optional(),
});

const some = z.string().nullish();
const someAddress = address.nullish();

const single: Record<MediaField, z.ZodType> = {
  image: fileInfo,
  images: z.array(fileInfo).max(100),
  sound: z.looseObject({ url: someAddress, tts: some, lang: some, failed: some }),
  video: z.looseObject({ videoType: some, videoProvider: some, videoId: some }),
  ar: z.looseObject({ augmentationType: some, augmentationUrl: someAddress, arItemId: some, arItemName: some }),
  vr: z.looseObject({ vrType: some, vrUrl: someAddress }),
};

/** One value for all languages, or one for each: any of them may have been emptied. */
const medium = <Field extends MediaField>(field: Field) =>
  z
    .custom<Media[Field]>(value => {
      if (!value) return true;
      // A long text would be gone through letter by letter.
      if (typeof value !== 'object') return false;
      const values = isPerLanguage(value) ? Object.values(value) : [value];
      return values.every(one => !one || single[field].safeParse(one).success);
    })
    .optional();

const captions = texts.schema.nullish().transform(given => given ?? undefined);

/** The media of a record that somebody sends whole. */
export const mediaSchemas = {
  image: medium('image'),
  images: medium('images'),
  sound: medium('sound'),
  video: medium('video'),
  ar: medium('ar'),
  arButton: captions,
  vr: medium('vr'),
  vrButton: captions,
};
