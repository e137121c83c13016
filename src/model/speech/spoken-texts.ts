import { isPerLanguage } from '#core/languages.ts';
import type { MediumPlace } from '../content/action-media.ts';
import type { Action } from '../content/actions.ts';
import type { MediaValue, Sound } from '../content/media.ts';

/** A text that an action has spoken, and where its sound stands. */
export interface SpokenText {
  asked: Sound;
  place: MediumPlace;
}

/** The language of the voice. */
export const spokenLanguage = ({ lang }: Sound): string => lang || 'nl';

function textsIn(value: MediaValue<Sound> | undefined, page: MediumPlace['page']): SpokenText[] {
  if (typeof value !== 'object' || !value) return [];
  const sounds = isPerLanguage(value)
    ? Object.entries(value as Record<string, Sound>)
    : [[null, value as Sound] as const];
  return sounds.flatMap(([forLang, sound]) =>
    sound?.tts ? [{ asked: { tts: sound.tts, lang: sound.lang }, place: { forLang, page } }] : [],
  );
}

/** All texts that an action speaks: its own, and those of its pages. */
export const spokenTexts = ({ genericProperties: { sound, pages = [] } }: Pick<Action, 'genericProperties'>) => [
  ...textsIn(sound, null),
  ...pages.flatMap((page, i) => textsIn(page.sound, i)),
];
