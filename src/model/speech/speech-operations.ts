import { z } from 'zod';
import { oneCall } from '#allowances.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import type { PerLanguage } from '../content/texts.ts';
import type { Voice } from '../office/accounts.ts';
import type { PushableLocation } from '../push/push-operations.ts';

/** A voice as the speech service offers it. */
export interface OfferedVoice {
  value: string;
  label: string;
  lang: string;
  /** The voice is of the high-quality kind, whose speech takes longer. */
  ultra: boolean;
  /** Ways to tell a text. */
  styles?: string[];
}

export type VoiceList = PerLanguage<{ label: string; voices: OfferedVoice[] }>;

export const getAvailableVoices = serverOperation('getAvailableVoices', [], answers<VoiceList>(), {
  letsNextStart: true,
});

/** The voices of customers who chose none. */
export const getSettingsTTSVoices = serverOperation('getSettingsTTSVoices', [], answers<PerLanguage<Voice>>());

const name = z.string().max(200);
const perLanguage = <Schema extends z.ZodType>(schema: Schema) => z.record(z.string().max(10), schema);
const voice = z.union([
  name,
  z.object({
    value: name,
    label: name.optional(),
    lang: name.optional(),
    ultra: z.boolean().optional(),
    styles: z.array(name).max(100).optional(),
  }),
]);

/** Keeps the caller's voices and their styles; without a style a voice speaks as it does by itself. */
export const setTTSVoices = serverOperation(
  'setTTSVoices',
  [perLanguage(voice), perLanguage(name.nullable())],
  answers<boolean>(),
);

/** The Locations of a game type that speak: of one customer, or all that the caller sees. */
export const getTTSUpdatesAll = serverOperation(
  'getTTSUpdatesAll',
  [id, orNothing(id)],
  answers<PushableLocation[]>(),
  {
    // The operation reads whole Locations, which takes a while.
    letsNextStart: true,
  },
);

/** Has the texts of Locations spoken anew in these languages, in the background, by the caller's voices. */
export const initiatePushTTS = serverOperation(
  'initiatePushTTS',
  [z.array(id), z.array(z.string()).min(1).max(oneCall.spokenLanguages)],
  answers<void>(),
);
