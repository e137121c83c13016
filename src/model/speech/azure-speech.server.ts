import { z } from 'zod';
import { type LanguageCode, languageTag } from '#core/i18n/text-languages.ts';
import type { PrivateSettings } from '#core/settings.ts';
import { log } from '#platform/server/log.ts';
import { askOutside, askOutsideForJson, type OutsideRequest } from '#platform/server/outside.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';

/** The client of Azure's speech service, which answers a text with its sound. */

interface Account {
  key: string;
  url: string;
}

export interface SpokenText {
  lines: readonly string[];
  language: LanguageCode;
  voice: string | undefined;
  style: string | null;
  /** 1 is the usual speed. */
  speed?: number;
}

/** The account there, for deployments that have one. */
export function azureAccount(settings: PrivateSettings): Account | undefined {
  const { AZURE_SPEECH_KEY: key, AZURE_SPEECH_REGION: region, AZURE_SPEECH_URL } = settings;
  return key && region ? { key, url: AZURE_SPEECH_URL ?? `https://${region}.tts.speech.microsoft.com` } : undefined;
}

const headersOf = ({ key }: Account) => ({ 'Ocp-Apim-Subscription-Key': key, 'User-Agent': 'speech' });

// Pasted texts hold control signs, such as the line breaks of word processors, which no XML may have.
const written = (text: string) => escapeHtml(text.replace(/\p{Cc}/gu, ' '));

/** The text in SSML, a paragraph a line. Which element may stand in which other one is the service's rule. */
function ssml({ lines, language, voice = '', style, speed = 1 }: SpokenText): string {
  const paragraph = (line: string) => {
    const paced = speed === 1 ? written(line) : `<prosody rate="${speed}">${written(line)}</prosody>`;
    return `<p>${style ? `<mstts:express-as style="${written(style)}">${paced}</mstts:express-as>` : paced}</p>`;
  };
  const names = 'xmlns="http://www.w3.org/2001/10/synthesis" xmlns:mstts="https://www.w3.org/2001/mstts"';
  const told = lines.map(paragraph).join('');
  const tag = written(languageTag(language));
  return `<speak version="1.0" ${names} xml:lang="${tag}"><voice name="${written(voice)}">${told}</voice></speak>`;
}

/** Speaks a text as MP3, or says why the service refuses it. Fails when there is no answer. */
export async function speakByAzure(
  account: Account,
  text: SpokenText,
): Promise<{ sound: Buffer } | { failed: string }> {
  const { voice, language } = text;
  if (!voice) return { failed: `No voice is chosen for the language "${language}"` };
  const request: OutsideRequest = {
    method: 'POST',
    headers: {
      ...headersOf(account),
      'Content-Type': 'application/ssml+xml',
      'X-Microsoft-OutputFormat': 'audio-24khz-48kbitrate-mono-mp3',
    },
    body: ssml(text),
    timeoutSeconds: 120,
  };
  const answer = await askOutside(`${account.url}/cognitiveservices/v1`, request);
  const sound = Buffer.from(await answer.arrayBuffer());
  if (answer.ok && sound.length) return { sound };
  log('The speech service refused a text', { status: answer.status, answer: answer.ok ? '' : sound.toString() });
  if ([401, 403].includes(answer.status)) return { failed: 'The speech service refused the account' };
  if (!answer.ok && answer.status !== 400) throw new Error(`The speech service answered ${answer.status}`);
  const isKnown = (await voicesOfAzure(account)).some(({ value }) => value === voice);
  return { failed: isKnown ? 'The speech service refused the text' : `The speech service has no voice "${voice}"` };
}

const voices = z.array(
  z
    .object({
      ShortName: z.string(),
      DisplayName: z.string(),
      Locale: z.string(),
      StyleList: z.array(z.string()).optional(),
    })
    .transform(({ ShortName: value, DisplayName, Locale: languageCode, StyleList: styles }) => ({
      value,
      name: `${DisplayName} (${languageCode})`,
      languageCode,
      styles,
    })),
);

export const voicesOfAzure = async (account: Account) =>
  voices.parse(
    await askOutsideForJson(`${account.url}/cognitiveservices/voices/list`, { headers: headersOf(account) }),
  );
