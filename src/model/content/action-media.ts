import { isMediaLanguage, isPerLanguage } from '#core/languages.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure } from '#platform/shared/failures.ts';
import type { Action, ActionSettings } from './actions.ts';
import type { ArOverlay, FileInfo, Media, MediaField, MediaTypes, Sound, VrPicture } from './media.ts';
import { placeOfPage } from './page-numbers.ts';
import type { Texts } from './texts.ts';

/** Where in an action a medium stands: in one language or for all, on a page of a paged message or on the action. */
export interface MediumPlace {
  forLang?: string | null;
  page?: number | null;
  /** The number of that page, by which it is found wherever others have moved it. Older clients don't tell it. */
  pageNumber?: number | null;
}

type Values = Record<string, unknown>;

/** The order in which the switch to per-language values looks for one to convert. */
const mediaFields = ['image', 'images', 'video', 'sound', 'ar', 'vr'] as const satisfies readonly MediaField[];

const isFilled = (value: unknown): value is Values =>
  typeof value === 'object' && value !== null && Object.keys(value).length > 0;
const isByLanguage = (value: unknown): value is Values => isFilled(value) && isPerLanguage(value);
const isForAll = (value: unknown) => isFilled(value) && !isPerLanguage(value);
const isPage = (page: unknown): page is number => typeof page === 'number' && Number.isFinite(page) && page > -1;

/** Refuses what can't be a language: it becomes a key, beside those of a medium, and a part of storage paths. */
export function wellFormed(language: string | null | undefined): string | undefined {
  if (!language) return undefined;
  if (!isMediaLanguage(language)) throw new Failure(422, 'Invalid language');
  return language;
}

/** The record that holds the media: the action's settings or one of its pages. */
function holderOf(
  { genericProperties }: Action,
  { page, pageNumber }: MediumPlace,
): Partial<Record<keyof Media, unknown>> {
  if (!isPage(page)) return genericProperties;
  const { pages = [] } = genericProperties;
  const found = pages[isPage(pageNumber) ? placeOfPage(pages, pageNumber) : page];
  if (!found) throw new Failure(404, `No page found for given index ${page}`);
  return found;
}

/** `counts`: whether the action's version rises. Removals from the copies of Locations and groups don't count. */
function stamp(action: Action, counts: boolean): void {
  action.lastUpdated = serverNow();
  if (counts) action.version += 1;
}

/** Refuses a place that the action doesn't have. */
export function checkPlace(action: Action, place: MediumPlace): void {
  wellFormed(place.forLang);
  holderOf(action, place);
}

/** The medium that a place holds for one language, or the one for all languages. */
export function mediumAt<F extends MediaField>(action: Action, field: F, place: MediumPlace) {
  const { forLang } = place;
  const value = holderOf(action, place)[field];
  const found = forLang ? isFilled(value) && value[forLang] : value;
  return (found || undefined) as MediaTypes[F] | undefined;
}

/** Puts a medium in its place; those that it excludes leave. */
export function setMedium<F extends Exclude<MediaField, 'images'>>(
  action: Action,
  field: F,
  medium: MediaTypes[F],
  place: MediumPlace,
): void {
  const language = wellFormed(place.forLang);
  const holder = holderOf(action, place);
  if (field === 'image' || field === 'sound') delete holder.video;
  if (field === 'video') delete holder.image;
  holder[field] = language ? { ...besides(field, holder[field]), [language]: medium } : medium;
  stamp(action, true);
}

/** The values that stay when a medium gets its first language. Of a picture or sound for all only the address goes. */
function besides(field: MediaField, value: unknown): Values {
  if (!isFilled(value)) return {};
  if (field !== 'image' && field !== 'sound') return isPerLanguage(value) ? value : {};
  const { url: _, ...rest } = value;
  return rest;
}

/** Writes an AR overlay or 360-degree picture with the captions of its button, which have every language. */
export function setScene<F extends 'ar' | 'vr'>(
  action: Action,
  field: F,
  medium: MediaTypes[F],
  button: Texts | undefined,
  place: MediumPlace,
): void {
  setMedium(action, field, medium, place);
  holderOf(action, place)[`${field}Button`] = button;
}

/** Appends a picture to the gallery. A single picture becomes its first one; none is lost when the form changes. */
export function addToGallery(action: Action, picture: FileInfo, place: MediumPlace): void {
  const language = wellFormed(place.forLang);
  const holder = holderOf(action, place);
  const { image, images } = holder;
  const languages = [image, images].flatMap(value =>
    isByLanguage(value) ? Object.keys(value).filter(code => isFilled(value[code])) : [],
  );
  const gallery = (code: string | undefined) => [...picturesIn(image, code), ...picturesIn(images, code)];

  if (language) {
    holder.images = {
      ...Object.fromEntries(languages.map(code => [code, gallery(code)])),
      [language]: [...gallery(language), picture],
    };
  } else {
    const ofAllLanguages = new Map(languages.flatMap(gallery).map(one => [one.url, one]));
    holder.images = [...(languages.length ? ofAllLanguages.values() : gallery(undefined)), picture];
  }
  delete holder.image;
  delete holder.video;
  stamp(action, true);
}

/** The pictures that people of one language see. */
function picturesIn(value: unknown, language: string | undefined): FileInfo[] {
  const found = isByLanguage(value) ? language && value[language] : value;
  if (Array.isArray(found)) return found;
  return isFilled(found) ? [found] : [];
}

/**
 * Takes a picture out of the gallery. The only picture of an action without one may be asked for in the same way. With an
 * address no other picture goes, whatever stands at the place by now.
 */
export function removePicture(
  action: Action,
  place: MediumPlace,
  { index, url }: { index?: number | null; url?: string | null },
  counts: boolean,
): void {
  const gallery = mediumAt(action, 'images', place);
  const isMeant = (picture: FileInfo | undefined) => !url || picture?.url === url;
  if (typeof index !== 'number' || !gallery?.length) {
    if (isMeant(mediumAt(action, 'image', place))) removeMedium(action, 'image', place, counts);
    return;
  }
  const at = isMeant(gallery[index]) ? index : gallery.findIndex(isMeant);
  gallery.splice(at, at < 0 ? 0 : 1);
  stamp(action, counts);
}

export function removeMedium(
  action: Action,
  field: 'image' | 'sound' | 'video',
  place: MediumPlace,
  counts: boolean,
): void {
  const language = wellFormed(place.forLang);
  const holder = holderOf(action, place);
  const value = holder[field];
  if (!language) delete holder[field];
  else if (isFilled(value)) delete value[language];
  stamp(action, counts);
}

/** Removes an AR overlay or 360-degree picture: an empty value stays, with the captions of its button. */
export function removeScene(action: Action, field: 'ar' | 'vr', place: MediumPlace): void {
  const language = wellFormed(place.forLang);
  const holder = holderOf(action, place);
  const value = holder[field];
  if (language) holder[field] = { ...(isFilled(value) && value), [language]: null };
  else holder[field] = isPage(place.page) ? '' : null;
  stamp(action, false);
}

/** Gives every language its own copy of the first medium that is one for all. */
export function makeMultilingual(action: Action, forLangs: readonly string[], place: MediumPlace): void {
  if (!forLangs?.length) {
    throw new Failure(403, 'Unauthorized action - No available languages provided to media migration');
  }
  const languages = forLangs.map(wellFormed);
  const settings = action.genericProperties;
  const onPage = isPage(place.pageNumber) ? holderOf(action, place) : settings.pages?.[place.page ?? -1];
  const holder: Partial<Record<MediaField, unknown>> = isFilled(onPage) ? onPage : settings;
  const field = mediaFields.find(name => isForAll(holder[name]));
  if (!field) throw new Failure(403, 'Unauthorized action - No migrateable media found');
  const medium = holder[field];
  holder[field] = Object.fromEntries(languages.map(language => [language, medium]));
}

export function removeAllMedia(action: Action, place: MediumPlace): void {
  const holder = holderOf(action, place);
  for (const field of mediaFields) delete holder[field];
}

/** Settings from a form, with the stored media where they bring none: only the functions above change media. */
export function withStoredMedia(settings: ActionSettings, stored: ActionSettings): ActionSettings {
  const kept = mediaFields.filter(field => !isFilled(settings[field]) && stored[field] !== undefined);
  return { ...settings, ...Object.fromEntries(kept.map(field => [field, stored[field]])) };
}

const saysTheSame = (stored: Sound | undefined, { tts, lang }: Sound) => stored?.tts === tts && stored?.lang === lang;

/**
 * Whether the speech needs no new request: the action's own sound has it already, or (where the level waits for it) it
 * is on its way.
 */
export function hasSpeech(action: Action, asked: Sound, place: MediumPlace, waits: boolean): boolean {
  if (!asked.tts || place.forLang || isPage(place.page)) return false;
  const stored = mediumAt(action, 'sound', place);
  return saysTheSame(stored, asked) && Boolean(stored?.url || (waits && !stored?.failed));
}

/** What became of speech that was asked for: the address of its audio, or why there is none. */
export type SpeechResult = { url: string } | { failed: string };

/** Notes the result in the sound that asked for the speech, unless another one stands there by now. */
export function speechEnded(action: Action, asked: Sound, place: MediumPlace, result: SpeechResult): void {
  const stored = askedSpeech(action, asked, place);
  if (!stored || ('failed' in result && stored.url)) return;
  delete stored.failed;
  Object.assign(stored, result);
  if ('url' in result) stamp(action, true);
}

/** The sound that asked for the speech; nothing once it was replaced or removed. */
export function askedSpeech(action: Action, asked: Sound, { forLang, page }: MediumPlace): Sound | undefined {
  // A page may have moved since then, and another one may say the same.
  const places = isPage(page) ? [...(action.genericProperties.pages ?? []).keys()] : [page];
  const sounds = places
    .toSorted((a, b) => Number(b === page) - Number(a === page))
    .map(place => mediumAt(action, 'sound', { forLang, page: place }))
    .filter(sound => saysTheSame(sound, asked));
  return sounds.find(sound => !sound?.url) ?? sounds[0];
}

/** Whether an AR overlay is whole: an image target needs its tracker. Whether that exists, the caller looks. */
export const isArOverlay = (ar: Partial<ArOverlay> | null | undefined): ar is ArOverlay =>
  Boolean(ar?.augmentationType && ar.augmentationUrl && (ar.augmentationType !== 'image' || ar.arItemId));

export const isVrPicture = (vr: Partial<VrPicture> | null | undefined): vr is VrPicture =>
  Boolean(vr?.vrType && vr.vrUrl);
