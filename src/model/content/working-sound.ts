import { isPerLanguage, mediaObjTranslate } from '#core/languages.ts';
import type { ActionSettings, Page } from './actions.ts';
import type { MediaValue, Sound } from './media.ts';
import { numbered } from './page-numbers.ts';

type Sounds = MediaValue<Sound> | undefined;

/** Generated speech has no address until its audio exists. */
const isMute = (sound: Sound | undefined): boolean => !!sound?.tts && !sound.url;

/** The sound that a copy gets: what it plays already stays as long as the original has only a text in its place. */
function workingSound(own: Sounds, original: Sounds): Sounds {
  if (!original || !own) return original;
  if (!isPerLanguage(original)) {
    const plays = isPerLanguage(own) ? Object.values(own).some(sound => sound?.url) : (own as Sound).url;
    return isMute(original as Sound) && plays ? own : original;
  }
  const entries = Object.entries(original as Record<string, Sound>).map(([language, sound]) => {
    const played = mediaObjTranslate(own, language);
    return [language, isMute(sound) && played?.url ? played : sound];
  });
  return Object.fromEntries(entries);
}

function workingPages(own: readonly Page[] = [], original: readonly Page[]): Page[] {
  const known = new Map(numbered(own).map(page => [page.page, page.sound]));
  const numbers = numbered(original).map(({ page }) => page);
  return original.map((page, i) =>
    page.sound ? { ...page, sound: workingSound(known.get(numbers[i] ?? 0), page.sound) } : page,
  );
}

/** The settings of an action as a copy of it takes them over, without silencing what plays there. */
export function withWorkingSounds<S extends ActionSettings>(own: ActionSettings, original: S): S {
  const { sound, pages } = original;
  return {
    ...original,
    ...(sound && { sound: workingSound(own.sound, sound) }),
    ...(pages && { pages: workingPages(own.pages, pages) }),
  };
}
