import { isPerLanguage, type PerLanguage } from '#core/languages.ts';
import type { ActionSettings } from '#model/content/actions.ts';
import type { FileInfo, Media, MediaField, MediaTypes, MediaValue } from '#model/content/media.ts';
import { placeOfPage } from '#model/content/page-numbers.ts';

/** One medium for all languages, or one for each. The stored media tell which: it is stored nowhere else. */
export type UploadMode = 'one' | 'multiple';

/** The media that an author can add; a picture may be one of several. */
export type Medium = Exclude<MediaField, 'images'>;

/** The record that stores the media of an action, or of one of its pages. */
export type MediaHolder = Media;

export const holderOf = (settings: ActionSettings, pageNumber: number | undefined): MediaHolder => {
  const { pages = [] } = settings;
  return pageNumber === undefined ? settings : (pages[placeOfPage(pages, pageNumber)] ?? {});
};

const isFilled = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && Object.keys(value).length > 0;

const stored = (holder: MediaHolder, medium: Medium): unknown =>
  medium === 'image' && isFilled(holder.images) ? holder.images : holder[medium];

const isByLanguage = (value: unknown): value is PerLanguage<unknown> => isFilled(value) && isPerLanguage(value);

const isForAll = (value: unknown): value is object => isFilled(value) && !isPerLanguage(value);

/** The languages that have a medium of their own. A removed one may have left an empty entry: it doesn't count. */
const languagesWith = (value: unknown): string[] =>
  isByLanguage(value) ? Object.keys(value).filter(language => isFilled(value[language])) : [];

/** Whether a medium for all languages is complete. A spoken text is once it has its sound. */
const isWhole: Record<Medium, (value: Partial<Record<string, unknown>>) => unknown> = {
  image: value => Array.isArray(value) || value.url,
  sound: value => value.url,
  video: value => value.videoId,
  // An overlay at a place in the world leaves room for a 360-degree picture.
  ar: value => value.augmentationUrl && value.arItemId,
  vr: value => value.vrUrl,
};

export function isThere(holder: MediaHolder, medium: Medium, mode: UploadMode): boolean {
  const value = stored(holder, medium);
  if (mode === 'multiple' && languagesWith(value).length) return true;
  return isForAll(value) && Boolean(isWhole[medium](value));
}

/** Whether a medium is stored for all languages, also while others have one for each: players of all see it. */
export const isForAllLanguages = (holder: MediaHolder, medium: Medium): boolean => isForAll(stored(holder, medium));

/** Which uploaders have room: a video excludes pictures and sound, AR excludes 360 degrees. Older actions have both. */
export function notAlready(holder: MediaHolder, mode: UploadMode): Record<Medium, boolean> {
  const has = (medium: Medium) => isThere(holder, medium, mode);
  const besideVideo = !has('video') || has('image');
  return {
    image: besideVideo,
    sound: besideVideo,
    video: has('video') || !(has('image') || has('sound')),
    ar: has('ar') || !has('vr'),
    vr: has('vr') || !has('ar'),
  };
}

function entryFor<T>(value: MediaValue<T | null> | null | undefined | '', mode: UploadMode, language: string) {
  if (!isFilled(value)) return undefined;
  if (isForAll(value)) return value as T;
  return (mode === 'multiple' && (value as PerLanguage<T | null>)[language]) || undefined;
}

/** The pictures that the uploader shows. */
export function existingImage({ image, images }: MediaHolder, mode: UploadMode, language: string): FileInfo[] {
  if (isFilled(images)) return entryFor<FileInfo[]>(images, mode, language) ?? [];
  const single = entryFor<FileInfo>(image, mode, language);
  return single?.url ? [single] : [];
}

/** The medium that its uploader shows. */
export const existing = <M extends Exclude<Medium, 'image'>>(
  holder: MediaHolder,
  medium: M,
  mode: UploadMode,
  language: string,
): MediaTypes[M] | undefined =>
  entryFor<MediaTypes[M]>(holder[medium] as MediaValue<MediaTypes[M]> | undefined, mode, language);

/** The languages without a medium that another one has. Sounds don't count. */
export function mediaEmptyForLanguage(holder: MediaHolder, languages: readonly string[]): string[] {
  const lacking = (['image', 'video', 'ar', 'vr'] as const).flatMap(medium => {
    const having = languagesWith(stored(holder, medium));
    return having.length ? languages.filter(language => !having.includes(language)) : [];
  });
  return [...new Set(lacking)];
}

/** A picture by language. One for all languages becomes that of each. */
export const inEachLanguage = (image: Media['image'], languages: readonly string[]): PerLanguage<unknown> => {
  if (isForAll(image)) return Object.fromEntries(languages.map(language => [language, image]));
  return isByLanguage(image) ? image : {};
};

/** How the media are stored when the editor opens. */
export const storedMode = (holder: MediaHolder): UploadMode =>
  (['image', 'sound', 'video', 'ar', 'vr'] as const).some(medium => isByLanguage(stored(holder, medium)))
    ? 'multiple'
    : 'one';

/** The media that a change to the other mode would leave behind. */
export const inOtherMode = (holder: MediaHolder, mode: UploadMode): Medium[] =>
  (['image', 'video', 'sound', 'ar', 'vr'] as const).filter(medium =>
    mode === 'multiple' ? isForAllLanguages(holder, medium) : isByLanguage(stored(holder, medium)),
  );

/** How many stored values are for all languages: a picture may stand beside a gallery. */
export const countForAll = (holder: MediaHolder): number =>
  (['image', 'images', 'video', 'sound', 'ar', 'vr'] as const).filter(field => isForAll(holder[field])).length;
