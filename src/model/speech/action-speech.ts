import { z } from 'zod';
import { id } from '#platform/shared/arguments.ts';
import type { Failure } from '#platform/shared/failures.ts';
import { type Call, operation } from '#platform/shared/operation.ts';
import { serverWork, stage } from '#platform/shared/server-work.ts';
import { refuseUnless } from '../access.ts';
import { type ActionHome, changeAction } from '../content/action-home.ts';
import {
  checkPlace,
  hasSpeech,
  type MediumPlace,
  type SpeechResult,
  setMedium,
  wellFormed,
} from '../content/action-media.ts';
import { given, place, placeOf, requireAction } from '../content/action-media-operations.ts';
import { noAction } from '../content/action-operations.ts';
import type { Action } from '../content/actions.ts';
import type { Sound } from '../content/media.ts';

/** A text that the server is to speak, and the sound that it is for. */
export interface Speech {
  home: ActionHome;
  action: Pick<Action, '_id' | 'gameTypeId'>;
  asked: Sound;
  place: MediumPlace;
  /** The account whose voices speak. */
  userId: string | null;
}

/** What the speech service said to a text: its sound may be there at once, or be asked for later. */
export type Conversion = SpeechResult | { transcriptionId: string; isUltra: boolean };

/** Hands the text to the speech service, or leaves that for later. Fails when there is no answer; a refusal is one. */
export const submitToAPI = serverWork<[speech: Speech], Conversion | 'later'>('submitToAPI');
/** Has the address of the audio added to the sound, which stands there by now, or why there is none. */
export const followSpeech = serverWork<[speech: Speech, conversion: Conversion | 'later' | undefined]>('followSpeech');
/** Waits for the address of the audio; nothing when another sound took the place. Fails when the speech does. */
export const addressOfSpeech = serverWork<[speech: Speech], string | undefined>('addressOfSpeech');

const sound = z
  .object({ url: given, tts: given, lang: given })
  // The address of speech is that of the text which stood there before.
  .transform(({ url, ...speech }) => (speech.tts ? speech : { url, ...speech }));

async function store({ home, action, asked, place }: Speech): Promise<number> {
  const count = await changeAction(home, action._id, stored => {
    setMedium(stored, 'sound', asked, place);
    return 1;
  });
  refuseUnless(!!count, 404, noAction(action._id));
  return count;
}

/** Speaks the text of a Location's sound, which is stored whatever becomes of the speech, and gives the address. */
async function speakAtLocation(speech: Speech, stored = () => {}): Promise<string | undefined> {
  await store(speech);
  stored();
  const conversion = await submitToAPI(speech).catch((failure: Failure) => ({ failed: failure.reason }));
  await followSpeech(speech, conversion);
  return addressOfSpeech(speech);
}

/** An operation that sets an uploaded sound or a text to speak. A text that is spoken already changes nothing. */
async function setSound(
  call: Call,
  name: string,
  home: ActionHome,
  actionId: string,
  asked: Sound,
  place: MediumPlace,
) {
  const isLocation = home.level === 'location';
  // A call that comes again finds the sound that it stored.
  const { gameTypeId, isSpoken } = await stage(async () => {
    const action = await requireAction(call, name, home, actionId);
    if (asked.tts) {
      wellFormed(asked.lang);
      checkPlace(action, place);
    }
    return {
      gameTypeId: action.gameTypeId,
      isSpoken: !!asked.tts && hasSpeech(action, asked, place, !isLocation),
    };
  });
  const speech: Speech = { home, action: { _id: actionId, gameTypeId }, asked, place, userId: call.userId };
  if (!asked.tts) return store(speech);
  if (isSpoken) return undefined;
  // The author goes on working while a Location's sound is made.
  if (isLocation) return speakAtLocation(speech, call.server?.letNextStart);
  const conversion = await submitToAPI(speech);
  // The sound is stored with the job that waits for its audio: without it, the sound would stay "on its way" for ever.
  return stage(async () => {
    const count = await store(speech);
    await followSpeech(speech, conversion);
    return count;
  });
}

// These operations ask the speech service between their stages.
const options = { stages: true };

export const updateGameTypeEventActionSound = operation(
  'updateGameTypeEventActionSound',
  [id, sound, ...place],
  (call, actionId, asked, ...place) =>
    setSound(call, 'updateGameTypeEventActionSound', { level: 'gameType' }, actionId, asked, placeOf(...place)),
  options,
);

const ofCopy = (name: string, level: 'location' | 'group') =>
  operation(
    name,
    [id, id, sound, ...place],
    (call, _id, actionId, asked, ...place) => setSound(call, name, { level, _id }, actionId, asked, placeOf(...place)),
    options,
  );

export const updateGameActionSound = ofCopy('updateGameActionSound', 'location');
export const updateGroupGameActionSound = ofCopy('updateGroupGameActionSound', 'group');
