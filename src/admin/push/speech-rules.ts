import type { PerLanguage } from '#core/languages.ts';
import type { Voice } from '#model/office/accounts.ts';
import type { OfferedVoice, VoiceList } from '#model/speech/speech-operations.ts';

export type Voices = PerLanguage<Voice>;
/** The style of each language's voice; without one a voice speaks as it does by itself. */
export type Styles = PerLanguage<string | null>;

export const idOf = (voice: Voice | undefined): string | undefined =>
  typeof voice === 'string' ? voice : voice?.value;

const offered = (list: VoiceList, language: string, id: string | undefined): OfferedVoice | undefined =>
  list[language]?.voices.find(({ value }) => value === id);

/** The voices in all their details, as far as they are offered. */
export const detailed = (voices: Voices, list: VoiceList, languages: readonly string[]): Voices =>
  Object.fromEntries(
    languages.flatMap(language => {
      const voice = offered(list, language, idOf(voices[language]));
      return voice ? [[language, voice]] : [];
    }),
  );

/** Whether a language has a slow voice. A bare id counts as a regular one, whatever it names. */
const isSlow = (voices: Voices, list: VoiceList, language: string): boolean => {
  const voice = voices[language];
  return typeof voice === 'object' && !!offered(list, language, voice.value)?.ultra;
};

/** How many minutes it takes to speak the texts of so many Locations, at least and at most. */
export function minutesToSpeak(
  locations: number,
  languages: readonly string[],
  voices: Voices,
  list: VoiceList,
): [least: number, most: number] {
  const slow = locations * languages.filter(language => isSlow(voices, list, language)).length;
  const regular = locations * languages.length - slow;
  return [10 * regular + 30 * slow, 20 * regular + 150 * slow];
}

export interface SpeechRequest {
  /** Seconds since the epoch. */
  lastPush: number;
  blockForMinutes: number;
}

/** Until when no more speech can be asked for, in milliseconds since the epoch; nothing when it can. */
export function blockedUntil(last: SpeechRequest | undefined, now = Date.now()): number | undefined {
  if (!last) return undefined;
  const end = last.lastPush * 1000 + last.blockForMinutes * 60_000;
  return now < end ? end : undefined;
}

/** A time as "31-12-2027 18:05:00", by the reader's clock. */
export function localMoment(time: number): string {
  const here = new Date(time - new Date(time).getTimezoneOffset() * 60_000).toISOString();
  const [day = '', clock = ''] = here.slice(0, 19).split('T');
  return `${day.split('-').reverse().join('-')} ${clock}`;
}
