import { setTimeout as sleep } from 'node:timers/promises';
import { job } from '#platform/server/jobs.ts';
import { log, logFault } from '#platform/server/log.ts';
import { transaction } from '#platform/server/partitions-and-locks.ts';
import { serverRunning } from '#platform/server/running.ts';
import type { Server } from '#platform/server/server.ts';
import { serverPart } from '#platform/server/server-parts.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure } from '#platform/shared/failures.ts';
import { stage } from '#platform/shared/server-work.ts';
import { Users } from '#platform/shared/users.ts';
import { changeAction, findAction } from '../content/action-home.ts';
import { askedSpeech, type SpeechResult, speechEnded } from '../content/action-media.ts';
import { countForAuthors } from '../office/daily-use.ts';
import { addressOfSpeech, followSpeech, type Speech, submitToAPI } from './action-speech.ts';
import { giveToCopies } from './speech-copies.server.ts';
import { convert, copyGeneratedTTS, fetchData, hasSpeechService, type SpeechTarget } from './speech-service.server.ts';
import { spokenLanguage } from './spoken-texts.ts';

submitToAPI.serve(async speech => {
  const user = speech.userId ? await Users.findOne(speech.userId) : undefined;
  const text = speech.asked.tts ?? '';
  // The count commits by itself: texts that the service has spoken cost money, whatever becomes of the call.
  if (user) await transaction(() => countForAuthors('letters', user, text.length));
  return stage(() => convert(text, spokenLanguage(speech.asked), user, targetOf(speech)));
});

followSpeech.serve(async (speech, conversion) => {
  if (!conversion) return;
  if (!('transcriptionId' in conversion)) return report(speech, conversion);
  await poll.schedule(`pollTTSGeneration-${conversion.transcriptionId}`, soon(), { speech, ...conversion, tries: 0 });
});

interface Polled {
  speech: Speech;
  transcriptionId: string;
  isUltra: boolean;
  tries: number;
  /** The failure was told to the sound; the audio may still come. */
  hasFailed?: boolean;
}

const soon = () => new Date(serverNow() + 10_000);

const poll = job<Polled>(
  'pollTTSGeneration',
  async (polled, { name }) => {
    const { speech, transcriptionId, isUltra } = polled;
    const tries = polled.tries + 1;
    const most = isUltra ? 120 : 60;
    let { hasFailed } = polled;
    const fail = async (failed: string) => {
      if (!hasFailed) await report(speech, { failed });
      hasFailed = true;
    };
    if (tries === most) await fail(`Failed after ${most} tries`);
    const progress = await fetchData(transcriptionId).catch(error =>
      logFault('The speech service is asked again later', error, { try: tries }),
    );
    if (progress?.state === 'ready') {
      const language = spokenLanguage(speech.asked);
      return report(speech, await copyGeneratedTTS(progress.audioUrl, isUltra, targetOf(speech), language));
    }
    if (progress?.state === 'forbidden') return fail('The speech service refused the account');
    if (progress?.state === 'failing') await fail('The speech service reported an error');
    if (tries < most) await poll.schedule(name, soon(), { ...polled, tries, hasFailed });
  },
  { outside: 'speech service' },
);

function targetOf({ home, action: { _id: actionId, gameTypeId } }: Speech): SpeechTarget {
  if (home.level === 'gameType') return { gameTypeId, actionId };
  return home.level === 'group' ? { groupId: home._id, actionId } : { gameId: home._id, actionId };
}

async function report(speech: Speech, result: SpeechResult): Promise<void> {
  const { home, action, asked, place } = speech;
  if ('failed' in result && home.level === 'gameType') log('Error in TTS', { ...result, actionId: action._id });
  await changeAction(home, action._id, stored => speechEnded(stored, asked, place, result));
  await giveToCopies(speech, result);
}

const stopping = new WeakSet<Server>();
serverPart({
  name: 'speech',
  start({ settings }) {
    settings.public.speaks = hasSpeechService(settings.private);
  },
  stop: server => stopping.add(server),
});

addressOfSpeech.serve(async ({ home, action, asked, place }) => {
  const { server } = serverRunning();
  while (!stopping.has(server)) {
    const stored = await findAction(home, action._id);
    const sound = stored && askedSpeech(stored, asked, place);
    if (!sound || sound.url) return sound?.url;
    if (sound.failed) throw new Failure(502, sound.failed);
    await sleep(500);
  }
  throw new Failure(503, 'The server stops');
});
