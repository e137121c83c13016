import { mailsOut } from '#allowances.ts';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { sendMail } from '#platform/server/mail.ts';
import { inPartitionOf, outsidePartitions, partitionOf, transaction } from '#platform/server/partitions-and-locks.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { hasRole, type User, Users } from '#platform/shared/users.ts';
import { MailTemplates } from '../mails/mail-templates.server.ts';
import type { Group } from '../places/groups.ts';
import { type Transaction, Transactions } from './billing.ts';
import { countToday, whoUses } from './daily-use.server.ts';
import { settingsOf } from './settings.server.ts';

/** The present time in the unit of credit records. */
export const nowInSeconds = () => Math.floor(serverNow() / 1000);

/** Whether an account pays with credits. Others have a contract, and are billed by the month. */
export const playsOnCredits = (user: User | undefined): user is User =>
  !!user?.useCredits && publicSettings().invoicing === 'credits';

/** Who pays with credits for the teams of this group, where anybody does. */
export async function payerOf({ user, groupIsTest }: Pick<Group, 'user' | 'groupIsTest'>): Promise<User | undefined> {
  const owner = user && !groupIsTest ? await Users.findOne(user) : undefined;
  return playsOnCredits(owner) ? owner : undefined;
}

/**
 * Tells which customers are billed by the month: those of whose office nobody pays with credits. One without an office pays
 * as its people did. It knows all of them, unless one is named.
 */
export async function knowContracts(customer?: string): Promise<(customer: string) => boolean> {
  if (publicSettings().invoicing !== 'credits') return () => true;
  const people = { groupId: null, ...(customer && { group: customer }) };
  const all = await outsidePartitions(() => Users.find(people));
  const isOfOffice = (user: User) => !!user.isKeeper || hasRole(user, 'admin');
  const withOffice = new Set(all.filter(isOfOffice).map(({ group }) => group));
  const office = all.filter(user => isOfOffice(user) || !withOffice.has(user.group));
  const known = new Set(office.map(({ group }) => group));
  for (const { group } of office.filter(playsOnCredits)) known.delete(group);
  return customer => known.has(customer);
}

/** Changes the balance of an account, whatever the reason: its record is stored with it. */
export async function changeCredits(userId: string, by: number): Promise<void> {
  const balance = await Users.update(userId, user => {
    user.credits = (user.credits ?? 0) + by;
    return user.credits;
  });
  if (balance !== undefined) await warnOfLowCredits(userId, balance - by, balance);
}

type Deposit = Pick<Transaction, 'amount' | 'status' | 'totalCosts'> & { _id?: string };

/** Writes down credits that an account gets, or will get. */
export const recordDeposit = (userId: string, deposit: Deposit): Promise<string> =>
  inPartitionOf(userId, () =>
    Transactions.insert({ userId, transactionType: 'deposit', created: nowInSeconds(), ...deposit }),
  );

/** The language in which the back office writes to somebody. */
export const officeLanguage = ({ adminLanguage = 'en' }: Pick<User, 'adminLanguage'> = {}): string =>
  globals.AVAILABLE_LANGUAGES_ADMIN.includes(adminLanguage) ? adminLanguage : 'en';

/** Whoever else the customer wants to hear of something: anybody can register, and name strangers. */
async function furtherReceivers(user: User | undefined, named: readonly string[] = []): Promise<readonly string[]> {
  const { name, isStranger } = await whoUses(user?.group ?? '');
  if (!named.length || !isStranger) return named;
  const all = await transaction(() => countToday(`further receivers of ${name}`, named.length));
  return all > mailsOut.toOfficesOfStrangers ? [] : named;
}

/** Warns an account's owner and whoever else the customer wants to hear of it; the operator, too, where one is named. */
export async function warnOffice(
  userId: string,
  subjectKey: TextKey,
  warningKey: TextKey,
  values: Record<string, string | number>,
  operator?: string,
): Promise<void> {
  const user = await Users.findOne(userId);
  const settings = await settingsOf(await partitionOf(userId));
  const own = (user?.emails ?? []).slice(0, 1).map(email => email.address);
  const office = [...new Set([...own, ...(await furtherReceivers(user, settings?.private?.MAIL_TO))])];
  const mail = async (to: string[], language: string) => {
    const subject = i18n.__(subjectKey, values, language);
    const warning = escapeHtml(i18n.__(warningKey, values, language));
    await sendMail({
      to,
      subject,
      html: MailTemplates.warningEmail(escapeHtml(subject), escapeHtml(subject), warning, language),
    });
  };
  if (office.length) await mail(office, officeLanguage(user));
  if (operator) await mail([operator], 'en');
}

/** Tells the customer once, when the balance falls below what the settings name, and again when nothing is left. */
async function warnOfLowCredits(userId: string, before: number, credits: number): Promise<void> {
  const settings = await settingsOf(await partitionOf(userId));
  const threshold = settings?.public?.CREDITS_THRESHOLD ?? globals.DEFAULT_CREDIT_THRESHOLD;
  const fallsBelow = (limit: number) => before >= limit && credits < limit;
  if (!fallsBelow(threshold) && !fallsBelow(0)) return;
  const caption = credits === 1 ? ' credit' : ' credits';
  const [subject, warning] =
    credits < 0
      ? (['admin_credits_owed_subject', 'admin_credits_low_error'] as const)
      : (['admin_credits_low_subject', 'admin_credits_low_warning'] as const);
  await warnOffice(userId, subject, warning, { credits, caption });
}
