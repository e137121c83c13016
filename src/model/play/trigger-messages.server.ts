import { eachDay, oneHappening } from '#allowances.ts';
import { log } from '#platform/server/log.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Fresh } from '#platform/shared/documents.ts';
import { Failure } from '#platform/shared/failures.ts';
import { countToday, whoUses } from '../office/daily-use.server.ts';
import { customerOf } from '../partitions.ts';
import type { Group } from '../places/groups.ts';
import { messageFor } from './engine/messages.ts';
import type { Effect, Receiver } from './engine/turn.ts';
import { newMessage } from './message-operations.ts';
import { type Message, Messages } from './messages.ts';
import { type Team, Teams } from './teams.ts';

/** The teams that an effect reaches. */
export const receivers = async (
  to: Receiver,
  groupId: string,
  held: readonly Team[],
): Promise<readonly Pick<Team, '_id' | 'teamLanguage'>[]> =>
  to === 'every team'
    ? Teams.find({ groupId }, { fields: ['teamLanguage'], sort: { created: -1 } })
    : held.filter(({ _id }) => _id === to);

/** Sends the messages of one chain, each a moment after the one before: a chat goes by time. */
export async function sendMessages(effects: readonly Effect[], group: Group, held: readonly Team[]): Promise<void> {
  const { _id: groupId } = group;
  const messages: Fresh<Message>[] = [];
  let at = serverNow();
  let left = oneHappening.said;
  let isTooMuch = false;
  for (const effect of effects) {
    if (effect.do !== 'send message') continue;
    const all = await receivers(effect.to, groupId, held);
    const length = JSON.stringify(effect.settings).length;
    const reached = all.slice(0, Math.floor(left / length));
    left -= reached.length * length;
    isTooMuch ||= reached.length < all.length;
    for (const team of reached) {
      const to = { teamId: team._id, groupId };
      messages.push(newMessage(group, messageFor(team, effect.settings), 'host', to, 'HostToTeam', at));
    }
    at++;
  }
  if (isTooMuch) log('One trigger says more than a game can need: the latest teams alone hear it', { groupId });
  if (await isWithinDay(group, oneHappening.said - left)) await Messages.insertMany(messages);
}

/** Letters of one happening from which the day's allowance counts them: those that few teams hear needn't be. */
const manyLetters = 1_000_000;

/** Whether a group may still write so much today: a game that goes on by itself must not fill the disk. */
async function isWithinDay(group: Group, letters: number): Promise<boolean> {
  if (letters < manyLetters) return true;
  try {
    const { name } = await whoUses(customerOf(group));
    await countToday(`letters said in games of ${name}`, letters, eachDay.saidInGames);
    return true;
  } catch (error) {
    if (!(error instanceof Failure)) throw error;
    log('The games of a customer say more in a day than anybody reads: this is left out', { groupId: group._id });
    return false;
  }
}
