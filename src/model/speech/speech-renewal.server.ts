import { z } from 'zod';
import { languageOf } from '#core/i18n/text-languages.ts';
import { job } from '#platform/server/jobs.ts';
import { serverRunning } from '#platform/server/running.ts';
import { Failure, reasonOf } from '#platform/shared/failures.ts';
import type { Call } from '#platform/shared/operation.ts';
import { Users } from '#platform/shared/users.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { GameTypes } from '../content/game-types.ts';
import { nextDay } from '../office/daily-use.server.ts';
import { Games, type Location } from '../places/locations.ts';
import { locationsOf } from '../push/outdated.server.ts';
import { leftToWorker } from '../push/push.server.ts';
import { submitFromJob } from './action-speech.server.ts';
import { followSpeech, type Speech } from './action-speech.ts';
import {
  getAvailableVoices,
  getSettingsTTSVoices,
  getTTSUpdatesAll,
  initiatePushTTS,
  type OfferedVoice,
  setTTSVoices,
  type VoiceList,
} from './speech-operations.ts';
import { getAvailableVoices as fetchVoices } from './speech-service.server.ts';
import { spokenLanguage, spokenTexts } from './spoken-texts.ts';

const admins = (call: Call, what: string) => requireRole(call, ['root', 'admin'], 403, `${what} - Unauthorized`);

const offered = z.object({
  value: z.string(),
  name: z.string(),
  /** A tag such as "en-GB". */
  languageCode: z.string(),
  styles: z.array(z.string()).nullish(),
});
const list = z.array(z.unknown());
const answer = z.union([list, z.object({ voices: list }).transform(({ voices }) => voices)]);

/** The service's voices of one kind. One that it describes in another way is left out. */
async function voicesOf(ultra: boolean): Promise<OfferedVoice[]> {
  const { data = [] } = answer.safeParse(await fetchVoices(ultra));
  return data.flatMap(entry => {
    const { data: voice } = offered.safeParse(entry);
    if (!voice) return [];
    const lang = languageOf(voice.languageCode);
    return [{ value: voice.value, label: voice.name, lang, ultra, ...(voice.styles && { styles: voice.styles }) }];
  });
}

getAvailableVoices.serve(async call => {
  await admins(call, 'getAvailableVoices');
  const voices: VoiceList = {};
  for (const voice of (await Promise.all([voicesOf(false), voicesOf(true)])).flat()) {
    voices[voice.lang] ??= { label: voice.lang, voices: [] };
    voices[voice.lang]?.voices.push(voice);
  }
  return voices;
});

getSettingsTTSVoices.serve(async call => {
  await admins(call, 'getSettingsTTSVoices');
  return serverRunning().server.settings.private.PLAY_HT_VOICES ?? {};
});

setTTSVoices.serve(async (call, ttsVoices, ttsVoiceStyles) => {
  const { _id } = await admins(call, 'setTTSVoices');
  await Users.update(_id, user => {
    user.profile = { ...user.profile, ttsVoices, ttsVoiceStyles };
  });
  return true;
});

const speaks = ({ actions }: Location): boolean => actions.some(action => spokenTexts(action).length > 0);

getTTSUpdatesAll.serve(async (call, gameTypeId, customer) => {
  await admins(call, 'getTTSUpdatesAll');
  refuseUnless(!!(await GameTypes.findOne(gameTypeId)), 404, 'No application found for given ID');
  const found = [];
  for await (const location of locationsOf(gameTypeId, customer)) {
    if (speaks(location)) found.push({ _id: location._id, gameName: location.gameName });
  }
  return found;
});

interface Round {
  gameIds: readonly string[];
  languages: readonly string[];
  userId: string;
  /** The place of the Location in the list, and of the text in the Location. */
  place: number;
  text: number;
}

const speechesOf = ({ _id: gameId, actions }: Location, { languages, userId }: Round): Speech[] =>
  actions.flatMap(action =>
    spokenTexts(action)
      .filter(({ asked }) => languages.includes(spokenLanguage(asked)))
      .map(spoken => ({
        home: { level: 'location', _id: gameId },
        action: { _id: action._id, gameTypeId: action.gameTypeId },
        userId,
        ...spoken,
      })),
  );

const patience = 5;

/** Each text is a short job, one after another. Players hear the old sound until the new one is there. */
const speakAnew = job<Round>(
  'speak anew',
  async (round, { name, attempt }): Promise<void> => {
    const gameId = round.gameIds[round.place];
    if (!gameId) return;
    const location = await Games.findOne({ _id: gameId, archived: { not: true } });
    const speech = location && speechesOf(location, round)[round.text];
    if (speech) {
      const conversion = await submitFromJob(speech).catch(failure => {
        if (failure instanceof Failure && failure.code === 413) return 'tomorrow';
        if (attempt < patience) throw failure;
        return { failed: reasonOf(failure) };
      });
      if (conversion === 'tomorrow') return speakAnew.schedule(name, nextDay(), round);
      await followSpeech(speech, conversion);
    }
    await speakAnew.soon(speech ? { ...round, text: round.text + 1 } : { ...round, place: round.place + 1, text: 0 });
  },
  { outside: 'speech service', runsWith: leftToWorker },
);

initiatePushTTS.serve(async (call, gameIds, languages) => {
  const { _id: userId } = await admins(call, 'initiatePushTTS');
  await speakAnew.soon({ gameIds, languages, userId, place: 0, text: 0 });
});
