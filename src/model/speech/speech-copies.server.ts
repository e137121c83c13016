import { job } from '#platform/server/jobs.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import { randomId } from '#platform/shared/ids.ts';
import { type ActionHome, changeAction } from '../content/action-home.ts';
import { mediumAt, type SpeechResult, speechEnded } from '../content/action-media.ts';
import { type Action, GameTypeEventActions } from '../content/actions.ts';
import type { Sound } from '../content/media.ts';
import { Groups } from '../places/groups.ts';
import { Games } from '../places/locations.ts';
import type { Speech } from './action-speech.ts';
import { spokenTexts } from './spoken-texts.ts';

interface Made {
  speech: Speech;
  result: SpeechResult;
}

const soundsOf = (action: Action, { tts, lang }: Sound) =>
  spokenTexts(action).filter(({ asked }) => asked.tts === tts && asked.lang === lang);

/** Gives the result to those sounds of some actions that wait for the same speech. */
async function give(home: ActionHome, actions: readonly Action[], { speech: { asked }, result }: Made): Promise<void> {
  const waiting = (action: Action) =>
    soundsOf(action, asked).filter(({ place }) => !mediumAt(action, 'sound', place)?.url);
  for (const { _id } of actions.filter(action => waiting(action).length)) {
    await changeAction(home, _id, stored => {
      for (const { place } of waiting(stored)) speechEnded(stored, asked, place, result);
    });
  }
}

const few = { limit: 10 };
/** Finds copies that may wait for speech: they were made, or changed, since somebody asked for it. */
const changedLately = () => ({ archived: { not: true }, lastUpdated: { gte: serverNow() - dayMs } }) as const;

async function giveToGroups(gameId: string, made: Made): Promise<void> {
  const groups = oneByOne(Groups, { 'game._id': gameId, ...changedLately() }, few);
  for await (const { _id, game } of groups) await give({ level: 'group', _id }, game.actions, made);
}

/** The actions of game types that speak the same: in this one, and in those that were copied from it. */
async function originalsOf({ action: { _id, gameTypeId }, asked }: Speech): Promise<Action[]> {
  const created = (await GameTypeEventActions.findOne(_id))?.created;
  // A copied game type keeps the time at which each action was made.
  const all = await GameTypeEventActions.find({ or: [{ gameTypeId }, ...(created ? [{ created }] : [])] });
  return all.filter(action => soundsOf(action, asked).length);
}

const reachCopies = job<Made>(
  'speech for copies',
  made =>
    outsidePartitions(async () => {
      const { home } = made.speech;
      if (home.level === 'location') await giveToGroups(home._id, made);
      if (home.level !== 'gameType') return;
      const originals = await originalsOf(made.speech);
      await give(home, originals, made);
      for (const gameTypeId of new Set(originals.map(action => action.gameTypeId))) {
        for await (const { _id, actions } of oneByOne(Games, { gameTypeId, ...changedLately() }, few)) {
          await give({ level: 'location', _id }, actions, made);
          await giveToGroups(_id, made);
        }
      }
    }),
  { outside: 'speech service' },
);

/** Milliseconds until copies that were being made when the speech came are stored. */
const pauseMs = 30_000;

/** Speech also reaches the copies of its action that were made while it was on its way. */
export const giveToCopies = (speech: Speech, result: SpeechResult): Promise<void> =>
  reachCopies.schedule(`speech for copies ${randomId()}`, new Date(serverNow() + pauseMs), { speech, result });
