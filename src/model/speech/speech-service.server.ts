import { z } from 'zod';
import { oneFile } from '#allowances.ts';
import type { VoiceSettings } from '#core/settings.ts';
import { log, logFault } from '#platform/server/log.ts';
import { askOutside } from '#platform/server/outside.ts';
import { serverRunning } from '#platform/server/running.ts';
import { copyFromOutside } from '#platform/server/storage/copy-outside.ts';
import { fileAddress, storage } from '#platform/server/storage/storage.ts';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import type { User } from '#platform/shared/users.ts';
import { levelFolder, storageFolders } from '../storage-folders.ts';
import type { Conversion } from './action-speech.ts';
import { standIn, tone } from './speech-stand-in.server.ts';

/** The client of the service that speaks texts. */

/** Whose action speaks: its group, game type or Location. */
export type SpeechTarget = { actionId: string } & ({ groupId: string } | { gameTypeId: string } | { gameId: string });

export type Progress = { state: 'ready'; audioUrl: string } | { state: 'working' | 'failing' | 'forbidden' };

const settings = () => serverRunning().server.settings.private;

export const getDefaultHeaders = (): Record<string, string> => ({
  'Content-Type': 'application/json',
  'X-User-ID': settings().PLAYHT_USERID ?? '',
  Authorization: settings().PLAYHT_SECRET ?? '',
});

const forbidden = 'Forbidden';

/** Asks the service. Its answer is the word alone when it refuses the account. */
async function ask(path: string, body?: unknown): Promise<unknown> {
  const { PLAYHT_SECRET, PLAYHT_URL = 'https://play.ht' } = settings();
  if (!PLAYHT_SECRET) return standIn(path);
  const request = { headers: getDefaultHeaders(), ...(body !== undefined && { method: 'POST' as const, json: body }) };
  const answer = await askOutside(`${PLAYHT_URL}/api/v1/${path}`, request);
  const text = await answer.text();
  if (text === forbidden) return forbidden;
  if (!answer.ok) throw new Error(`The speech service answered ${answer.status}`);
  return JSON.parse(text);
}

const voiceOf = (entry: VoiceSettings | undefined): { value?: string; ultra?: boolean } =>
  typeof entry === 'object' ? entry : { value: entry };

const converted = z.object({ status: z.literal('CREATED'), transcriptionId: z.string().min(1) });

/**
 * Hands the service a text, in the voice that the account or else the deployment has for the language. Fails when there
 * is no answer; a refusal is one.
 */
export async function convert(text: string, language: string, user: User | undefined): Promise<Conversion> {
  const { PLAYHT_SPEED, PLAY_HT_VOICES = {} } = settings();
  const { ttsVoices = PLAY_HT_VOICES, ttsVoiceStyles = {} } = user?.profile ?? {};
  const { value: voice, ultra: isUltra = false } = voiceOf(ttsVoices[language]);
  const content = text.split('\n').filter(Boolean);
  const narrationStyle = ttsVoiceStyles[language] ?? null;
  const answer = await ask('convert', { content, globalSpeed: PLAYHT_SPEED, voice, narrationStyle }).catch(error => {
    logFault('The speech service took no text', error);
    throw new Failure(502, 'The speech service does not answer. Please try again later.');
  });
  const { data } = converted.safeParse(answer);
  if (data) return { transcriptionId: data.transcriptionId, isUltra };
  log('AN ERROR OCCURRED! Please try again later.');
  return { failed: 'The speech service refused the text' };
}

const status = z.looseObject({
  converted: z.boolean().nullish(),
  transcriped: z.boolean().nullish(),
  audioUrl: z.union([z.string(), z.array(z.string())]).nullish(),
  error: z.boolean().nullish().catch(undefined),
});

export async function fetchData(transcriptionId: string): Promise<Progress> {
  const answer = await ask(`articleStatus?${new URLSearchParams({ transcriptionId })}`);
  if (answer === forbidden) {
    log('Invalid credentials for PlayHT.');
    return { state: 'forbidden' };
  }
  const { converted, transcriped, audioUrl, error } = status.parse(answer);
  const [address] = [audioUrl ?? []].flat();
  if ((converted || transcriped) && address) return { state: 'ready', audioUrl: address };
  return { state: error ? 'failing' : 'working' };
}

/** Takes the audio over into the own storage and gives its address there. */
export async function copyGeneratedTTS(
  audioUrl: string,
  isUltra: boolean,
  target: SpeechTarget,
  language: string,
): Promise<string> {
  const name = `${target.actionId}_${randomId()}_${language}.${isUltra ? 'wav' : 'mp3'}`;
  const key = `${storageFolders.sounds}${levelFolder(target)}tts/${name}`;
  if (settings().PLAYHT_SECRET) await copyFromOutside(audioUrl, key, oneFile.brought);
  else await storage().put(key, tone);
  return fileAddress(key);
}

/** The service's own list of voices; nothing when it refuses the account. */
export async function getAvailableVoices(isUltra: boolean): Promise<unknown> {
  const answer = await ask(`getVoices${isUltra ? '?ultra=true' : ''}`);
  if (answer !== forbidden) return answer;
  log('Invalid credentials for PlayHT.');
  return undefined;
}
