import { eachDay } from '#allowances.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { lock } from '#platform/server/binding.ts';
import { meterCalls } from '#platform/server/calls.ts';
import { repeatingJob } from '#platform/server/jobs.ts';
import { everyNight } from '#platform/server/rhythms.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { hasRole } from '#platform/shared/users.ts';
import { refuseUnless } from '../access.ts';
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
  reason = '',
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

const refusals = {
  bytes: 'admin_most_uploads_today',
  letters: 'admin_most_speech_today',
  games: 'admin_most_games_today',
  records: 'admin_most_records_today',
} satisfies Record<UsedByAuthors, TextKey>;

countForAuthors.serve(async (what, user, more) => {
  if (hasRole(user, 'root')) return;
  const reason = i18n.__(refusals[what], {}, user.adminLanguage ?? 'en');
  const { name } = await whoUses(user.group ?? '');
  await countToday(`${what} of authors of ${name}`, more, eachDay.byAuthors[what], reason);
});

/** Letters that each customer has stored since the last count. To count each save would make it dearer. */
const uncounted = new Map<string, number>();
const countedAtOnce = 1_000_000;

meterCalls(user => {
  if (!user.group || !hasRole(user, 'admin', 'api')) return undefined;
  const { group } = user;
  return async letters => {
    const all = letters + (uncounted.get(group) ?? 0);
    if (all < countedAtOnce) return void uncounted.set(group, all);
    await countForAuthors('records', user, all);
    uncounted.delete(group);
  };
});

repeatingJob('earlier days', everyNight, async () => {
  await DailyUse.remove({ day: { lt: today() } });
});
