import { mailsOut } from '#allowances.ts';
import { job } from '#platform/server/jobs.ts';
import { type Mail, sendMail } from '#platform/server/mail.ts';
import { inPartition, lock, transaction } from '#platform/server/partitions-and-locks.ts';
import { evenAfter } from '#platform/server/used-allowance.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { statusOf } from '../office/account-status.ts';
import { isSharedLogin, peopleOf } from '../office/accounts.ts';
import { countToday, nextDay } from '../office/daily-use.server.ts';
import { countForAuthors } from '../office/daily-use.ts';
import { Strangers } from '../office/strangers.server.ts';
import { lockWaitingMails, takeRoom, tellOfWaiting } from './strangers-mails.server.ts';

/**
 * Mails with an author's own words leave in the operator's name. They wait until the author has proved an address; a
 * customer who sends very many waits for the later ones, and customers whom the operator doesn't know wait for each other.
 * None is lost.
 */

export interface AuthorsMail {
  /** The author: the account that owns the game. */
  owner: string;
  customer: string;
  /** A team gave the address while it played. */
  isFromPlay?: boolean;
  mail: Mail;
}

type KeptMail = Document & AuthorsMail & { created: number };

/** Mails of authors who have proved no address. */
const HeldMails = collection<KeptMail>('held mails', { indexes: ['owner'] });

/** Mails of customers whom the operator doesn't know, beyond those that these may send in a day. */
const WaitingMails = collection<
  KeptMail & {
    network: string;
    /** How many mails of this network had to wait before this one on the same day. */
    turn: number;
  }
>('waiting mails', { indexes: ['customer', 'isFromPlay'], heavy: ['mail'] });

/** The time up to which a customer's mails have used up their allowance. */
const Paces = collection<Document & { customer: string; usedUntil: number }>('mail paces', { unique: ['customer'] });

const { ofCustomer } = mailsOut;
const hour = ofCustomer.atOnce / ofCustomer.perMs;

/** The time up to which one more mail uses up the allowance: an hour's mails may leave at once. */
export const paceAfter = (usedUntil: number, now: number): number =>
  evenAfter(usedUntil + hour, now, 1, ofCustomer) - hour;

async function sendAtPace({ customer, mail }: AuthorsMail): Promise<void> {
  await lock(`mails of ${customer}`);
  const pace = await Paces.findOne({ customer });
  const usedUntil = paceAfter(pace?.usedUntil ?? 0, serverNow());
  if (pace) {
    await Paces.update(pace._id, draft => {
      draft.usedUntil = usedUntil;
    });
  } else await Paces.insert({ customer, usedUntil });
  // Whoever has the mail sent, it waits among those of this customer.
  await inPartition(customer, () => sendMail(mail, new Date(Math.max(usedUntil, serverNow()))));
}

/** Sends a mail, or keeps it until its turn comes, and gives whether it is on its way. */
async function sendInTurn({ owner, customer, isFromPlay = false, mail }: AuthorsMail): Promise<boolean> {
  const sent = { owner, customer, isFromPlay, mail };
  // A customer who becomes known just now has its mails released under this lock, this one among them.
  if (await Strangers.findOne({ customer })) await lockWaitingMails();
  const stranger = await Strangers.findOne({ customer });
  if (!stranger || (await takeRoom(stranger.network, mail, isFromPlay))) {
    await sendAtPace(sent);
    return true;
  }
  const { network } = stranger;
  const turn = await countToday(`mails that wait from ${network}`, 1);
  await WaitingMails.insert({ ...sent, network, turn, created: serverNow() });
  await sendWaiting.schedule(sendWaitingName, nextDay(), undefined);
  await tellOfWaiting(stranger);
  return false;
}

const isUnproved = (owner: User | undefined): boolean => !!owner && statusOf(owner).isEmailUnverified;

export const sendAuthorsMail = (sent: AuthorsMail): Promise<void> =>
  transaction(async () => {
    const owner = await Users.findOne(sent.owner);
    if (isUnproved(owner)) await HeldMails.insert({ ...sent, created: serverNow() });
    else if (await sendInTurn(sent)) return;
    if (owner) await countForAuthors('records', owner, JSON.stringify(sent.mail).length);
  });

const mostAtOnce = 100;

const sendWaitingName = 'mails of strangers';

/** Sends the waiting mails of a day: first those that teams wait for, and of each network as many as of the others. */
const sendWaiting = job(sendWaitingName, async (): Promise<void> => {
  await lockWaitingMails();
  const inTurn = { sort: { turn: 1 }, limit: 10 * mostAtOnce, fields: ['network'] } as const;
  const waiting = [
    ...(await WaitingMails.find({ isFromPlay: true }, inTurn)),
    ...(await WaitingMails.find({ isFromPlay: false }, inTurn)),
  ];
  const full = new Set<string>();
  let sent = 0;
  for (const { _id, network } of waiting) {
    if (full.has(network)) continue;
    if (sent === mostAtOnce) return sendWaiting.schedule(sendWaitingName, new Date(serverNow()), undefined);
    const kept = await WaitingMails.findOne(_id);
    // Waiting mails take no more room than typed addresses may: games that end today find some, too.
    if (kept && (await takeRoom(network, kept.mail, false))) {
      await sendAtPace(kept);
      await WaitingMails.remove(_id);
      sent++;
    } else full.add(network);
  }
  if (waiting.length > sent) await sendWaiting.schedule(sendWaitingName, nextDay(), undefined);
});

/** Releases the mails of an author who has proved an address. */
const release = job<{ owner: string }>('release mails', async ({ owner }) => {
  if (isUnproved(await Users.findOne(owner))) return;
  await lockWaitingMails();
  const held = await HeldMails.find({ owner }, { sort: { created: 1 }, limit: mostAtOnce });
  for (const mail of held) await sendInTurn(mail);
  await HeldMails.remove({ _id: { in: held.map(({ _id }) => _id) } });
  if (held.length === mostAtOnce) await release.soon({ owner });
});

Users.afterUpdate(async (after, before) => {
  if (isUnproved(before) && !isUnproved(after)) await release.soon({ owner: after._id });
});

/** Releases the mails of a customer whom the operator has come to know. */
const releaseCustomer = job<string>('release mails of customer', async customer => {
  await lockWaitingMails();
  const waiting = await WaitingMails.find({ customer }, { sort: { created: 1 }, limit: mostAtOnce });
  for (const mail of waiting) await sendAtPace(mail);
  await WaitingMails.remove({ _id: { in: waiting.map(({ _id }) => _id) } });
  if (waiting.length === mostAtOnce) await releaseCustomer.soon(customer);
});

Strangers.afterRemove(({ customer }) => releaseCustomer.soon(customer));

/** Gives an author's waiting mails to whoever takes over the games. */
export async function passOnMails(from: string, to: string): Promise<void> {
  const count = await HeldMails.updateMany({ owner: from }, mail => {
    mail.owner = to;
  });
  if (count) await release.soon({ owner: to });
}

Users.afterRemove(async user => {
  const { _id, group: customer = '' } = user;
  await HeldMails.remove({ owner: _id });
  if (isSharedLogin(user) || (await Users.count(peopleOf(customer)))) return;
  await WaitingMails.remove({ customer });
});
