import { setTimeout as sleep } from 'node:timers/promises';
import { job } from '#platform/server/jobs.ts';
import { log, logFault } from '#platform/server/log.ts';
import { transaction } from '#platform/server/partitions-and-locks.ts';
import { serverRunning } from '#platform/server/running.ts';
import type { Server } from '#platform/server/server.ts';
import { serverPart } from '#platform/server/server-parts.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure, reasonOf } from '#platform/shared/failures.ts';
import { stage } from '#platform/shared/server-work.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { changeAction, findAction } from '../content/action-home.ts';
import { askedSpeech, type SpeechResult, speechEnded } from '../content/action-media.ts';
import { countForAuthors } from '../office/daily-use.ts';
import { addressOfSpeech, type Conversion, followSpeech, type Speech, submitToAPI } from './action-speech.ts';
import { giveToCopies } from './speech-copies.server.ts';
import {
  answersWithSound,
  convert,
  copyGeneratedTTS,
  fetchData,
  hasSpeechService,
  type SpeechTarget,
} from './speech-service.server.ts';
import { spokenLanguage } from './spoken-texts.ts';

const accountOf = async ({ userId }: Speech) => (userId ? Users.findOne(userId) : undefined);

/** Counts the letters of the text, and gives the account whose voices speak it. */
async function counted(speech: Speech): Promise<User | undefined> {
  const user = await accountOf(speech);
  // The count commits by itself: texts that the service has spoken cost money, whatever becomes of the call.
  if (user) await transaction(() => countForAuthors('letters', user, speech.asked.tts?.length ?? 0));
  return user;
}

const converted = (speech: Speech, user: User | undefined): Promise<Conversion> =>
  convert(speech.asked.tts ?? '', spokenLanguage(speech.asked), user, targetOf(speech));

submitToAPI.serve(async speech => {
  const user = await counted(speech);
  // The players of a group hear its old sound until the new one is there.
  const isHeard = speech.home.level === 'group';
  return stage(async () => (answersWithSound() && !isHeard ? 'later' : converted(speech, user)));
});

/** Has the service answer at once, for jobs, which can wait for it. */
export const submitFromJob = async (speech: Speech): Promise<Conversion> => converted(speech, await counted(speech));

followSpeech.serve(async (speech, conversion) => {
  if (!conversion) return;
  if (conversion === 'later') return speak.soon(speech);
  if (!('transcriptionId' in conversion)) return report(speech, conversion);
  await poll.schedule(`pollTTSGeneration-${conversion.transcriptionId}`, soon(), { speech, ...conversion, tries: 0 });
});

/** Speaks a text that an author has saved. That may take minutes, and the author's other saves don't wait for it. */
const speak = job<Speech>(
  'speak',
  async (speech, { attempt }) => {
    // The author may have saved the text again, and that job was faster.
    if ((await soundOf(speech))?.url) return;
    const conversion = await converted(speech, await accountOf(speech)).catch(async failure => {
      // The author reads so at once; the sound may still come.
      if (attempt === 1) await report(speech, { failed: reasonOf(failure) });
      throw failure;
    });
    await followSpeech(speech, conversion);
  },
  { outside: 'speech service', attempts: 12 },
);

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

async function soundOf({ home, action, asked, place }: Speech) {
  const stored = await findAction(home, action._id);
  return stored && askedSpeech(stored, asked, place);
}

addressOfSpeech.serve(async speech => {
  const { server } = serverRunning();
  while (!stopping.has(server)) {
    const sound = await soundOf(speech);
    if (!sound || sound.url) return sound?.url;
    if (sound.failed) throw new Failure(502, sound.failed);
    await sleep(500);
  }
  throw new Failure(503, 'The server stops');
});
