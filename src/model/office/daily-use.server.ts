import { eachDay } from '#allowances.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { Told } from '#core/i18n/refusals.ts';
import { meterCalls } from '#platform/server/calls.ts';
import { repeatingJob } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { lock } from '#platform/server/partitions-and-locks.ts';
import { everyNight } from '#platform/server/rhythms.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { hasRole } from '#platform/shared/users.ts';
import { refuseUnless } from '../access.ts';
import { customerOf } from '../partitions.ts';
import { daySeconds, today } from '../places/game-day.ts';
import { countForAuthors, type UsedByAuthors } from './daily-use.ts';
import { Strangers } from './strangers.server.ts';

/** How much of something that costs the operator money was used under a name on a day. */
type Use = Document & { name: string; day: number; amount: number };
const DailyUse = collection<Use>('DailyUse', { unique: ['name'] });

const amountOf = (use: Use | undefined): number => (use?.day === today() ? use.amount : 0);

/** When everybody's use counts from nothing again. */
export const nextDay = (): Date => new Date((today() + daySeconds) * 1000);

export const usedToday = async (name: string): Promise<number> => amountOf(await DailyUse.findOne({ name }));

/** Counts what is used, unless it would be too much for one day, and gives how much it is by now. */
export async function countToday(
  name: string,
  more: number,
  most = Number.POSITIVE_INFINITY,
  reason: string | Told = '',
  code = 413,
): Promise<number> {
  await lock(`use of ${name}`);
  const known = await DailyUse.findOne({ name });
  const day = today();
  const amount = more + amountOf(known);
  refuseUnless(amount <= most, code, reason);
  if (known) await DailyUse.update(known._id, use => void Object.assign(use, { day, amount }));
  else await DailyUse.insert({ name, day, amount });
  return amount;
}

/**
 * The name under which a customer's use counts. Anybody can register as many customers: those from one network may take
 * together what one of them may, until the operator knows them.
 */
export async function whoUses(customer: string): Promise<{ name: string; isStranger: boolean }> {
  const stranger = await Strangers.findOne({ customer });
  return { name: stranger?.network ? `strangers at ${stranger.network}` : customer, isStranger: !!stranger };
}

/**
 * Whether somebody may take more of what all share: as much as is left to the others then. One flood takes half, the next a
 * quarter.
 */
export const leavesAsMuch = (used: { all: number; own: number }, more: number, most: number): boolean =>
  used.own + more <= most - used.all - more;

/** Counts what a network takes of something that all share, unless too little is left to the others, and gives whether it did. */
export async function takeShare(name: string, network: string, more: number, most: number): Promise<boolean> {
  const ofNetwork = `${name} from ${network}`;
  const isFair = leavesAsMuch({ all: await usedToday(name), own: await usedToday(ofNetwork) }, more, most);
  if (isFair) for (const one of [name, ofNetwork]) await countToday(one, more);
  return isFair;
}

const refusals = {
  bytes: 'admin_most_uploads_today',
  letters: 'admin_most_speech_today',
  games: 'admin_most_games_today',
  records: 'admin_most_records_today',
} satisfies Record<UsedByAuthors, TextKey>;

countForAuthors.serve(async (what, user, more) => {
  if (hasRole(user, 'root')) return;
  const reason = i18n.__(refusals[what], {}, user.adminLanguage ?? 'en');
  const { name, isStranger } = await whoUses(user.group ?? '');
  const own = `${what} of authors of ${name}`;
  if (isStranger && what === 'letters') {
    const shared = 'letters of strangers';
    const used = { all: await countToday(shared, 0), own: await usedToday(own) };
    refuseUnless(leavesAsMuch(used, more, eachDay.lettersOfStrangers), 413, reason);
    await countToday(shared, more);
  }
  await countToday(own, more, eachDay.byAuthors[what], reason);
});

/** Groups whose players have stored more than they may, with the day on which this server saw it. */
const fullGroups = new Map<string, number>();

/** Whether answers and the live log of a group are kept: not where its players have stored too much today. */
export const isWrittenDown = (groupId: string): boolean => fullGroups.get(groupId) !== today();

export async function countForPlayers(groupId: string, customer: string, more: number): Promise<void> {
  const { name, isStranger } = await whoUses(customer);
  const used = [await countToday(`records of players of group ${groupId}`, more)];
  if (isStranger) used.push(await countToday(`records of players of ${name}`, more));
  if (Math.max(...used) <= eachDay.recordsOfPlayers) return void fullGroups.delete(groupId);
  if (isWrittenDown(groupId))
    log('The players of a group store more than a day can need: answers are left out', { groupId });
  fullGroups.set(groupId, today());
}

/** Letters that each customer's authors and each group's players have stored since the last count: counting is dear. */
const uncounted = new Map<string, number>();
const countedAtOnce = 1_000_000;

/** Counts what is stored under a name once it has come to much. */
const counted = (name: string, count: (letters: number) => Promise<void>) => async (letters: number) => {
  const earlier = uncounted.get(name) ?? 0;
  if (earlier + letters < countedAtOnce) return void uncounted.set(name, earlier + letters);
  // Calls that end meanwhile must not count the same letters again.
  uncounted.delete(name);
  try {
    await count(earlier + letters);
  } catch (error) {
    uncounted.set(name, earlier + (uncounted.get(name) ?? 0));
    throw error;
  }
};

meterCalls(user => {
  const { group, groupId } = user;
  if (groupId) return counted(groupId, letters => countForPlayers(groupId, customerOf(user), letters));
  if (!group || !hasRole(user, 'admin', 'api')) return undefined;
  return counted(group, letters => countForAuthors('records', user, letters));
});

repeatingJob('earlier days', everyNight, async () => {
  await DailyUse.remove({ day: { lt: today() } });
});
