import { z } from 'zod';
import { oneFile } from '#allowances.ts';
import type { PrivateSettings, VoiceSettings } from '#core/settings.ts';
import { log, logFault } from '#platform/server/log.ts';
import { askOutside } from '#platform/server/outside.ts';
import { serverRunning } from '#platform/server/running.ts';
import { copyFromOutside } from '#platform/server/storage/copy-outside.ts';
import { fileAddress, storage } from '#platform/server/storage/storage.ts';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import type { User } from '#platform/shared/users.ts';
import type { SpeechResult } from '../content/action-media.ts';
import { levelFolder, storageFolders } from '../storage-folders.ts';
import type { Conversion } from './action-speech.ts';
import { azureAccount, speakByAzure, voicesOfAzure } from './azure-speech.server.ts';
import { standIn, tone } from './speech-stand-in.server.ts';

/** The client of the service that speaks texts: Azure's with an account there, else one that speaks PlayHT's protocol. */

/** Whose action speaks: its group, game type or Location. */
export type SpeechTarget = { actionId: string } & ({ groupId: string } | { gameTypeId: string } | { gameId: string });

export type Progress = { state: 'ready'; audioUrl: string } | { state: 'working' | 'failing' | 'forbidden' };

const settings = () => serverRunning().server.settings.private;

export const getDefaultHeaders = (): Record<string, string> => ({
  'Content-Type': 'application/json',
  'X-User-ID': settings().PLAYHT_USERID ?? '',
  Authorization: settings().PLAYHT_SECRET ?? '',
});

/** Whether texts are really spoken: without an account they become a tone. */
export const hasSpeechService = (settings: PrivateSettings): boolean =>
  !!(azureAccount(settings) ?? settings.PLAYHT_SECRET);

/** Whether the service speaks a text while it is asked, and not afterwards. */
export const answersWithSound = (): boolean => !!azureAccount(settings());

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
export async function convert(
  text: string,
  language: string,
  user: User | undefined,
  target: SpeechTarget,
): Promise<Conversion> {
  const { PLAYHT_SPEED: speed, PLAY_HT_VOICES = {} } = settings();
  const { ttsVoices = PLAY_HT_VOICES, ttsVoiceStyles = {} } = user?.profile ?? {};
  const { value: voice, ultra: isUltra = false } = voiceOf(ttsVoices[language]);
  const lines = text.split('\n').filter(Boolean);
  const style = ttsVoiceStyles[language] ?? null;
  const noAnswer = (error: unknown): never => {
    logFault('The speech service took no text', error);
    throw new Failure(502, 'The speech service does not answer. Please try again later.');
  };
  const azure = azureAccount(settings());
  if (azure) {
    const spoken = await speakByAzure(azure, { lines, language, voice, style, speed }).catch(noAnswer);
    if ('failed' in spoken) return spoken;
    return keepSpeech(target, `${language}.mp3`, key => storage().put(key, spoken.sound));
  }
  const request = { content: lines, globalSpeed: speed, voice, narrationStyle: style };
  const { data } = converted.safeParse(await ask('convert', request).catch(noAnswer));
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

/** Stores the sound of an action's text, whose file name ends as given. */
async function keepSpeech(
  target: SpeechTarget,
  ending: string,
  put: (key: string) => Promise<void>,
): Promise<SpeechResult> {
  const key = `${storageFolders.sounds}${levelFolder(target)}tts/${target.actionId}_${randomId()}_${ending}`;
  try {
    await put(key);
    return { url: fileAddress(key) };
  } catch (error) {
    logFault('Speech could not be stored', error);
    return { failed: 'The speech could not be stored' };
  }
}

/** Takes the audio over into the own storage. */
export const copyGeneratedTTS = (audioUrl: string, isUltra: boolean, target: SpeechTarget, language: string) =>
  keepSpeech(target, `${language}.${isUltra ? 'wav' : 'mp3'}`, key =>
    settings().PLAYHT_SECRET ? copyFromOutside(audioUrl, key, oneFile.brought) : storage().put(key, tone),
  );

/** The service's own list of voices; nothing when it refuses the account. */
export async function getAvailableVoices(isUltra: boolean): Promise<unknown> {
  const azure = azureAccount(settings());
  if (azure) return isUltra ? [] : voicesOfAzure(azure);
  const answer = await ask(`getVoices${isUltra ? '?ultra=true' : ''}`);
  if (answer !== forbidden) return answer;
  log('Invalid credentials for PlayHT.');
  return undefined;
}
