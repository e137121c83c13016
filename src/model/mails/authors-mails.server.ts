import { inPartition, lock, transaction } from '#platform/server/binding.ts';
import { job } from '#platform/server/jobs.ts';
import { type Mail, sendMail } from '#platform/server/mail.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { statusOf } from '../office/account-status.ts';

/**
 * Mails with an author's own words leave in the operator's name. They wait until the author has proved an address, and a
 * customer who sends very many waits for the later ones. None is lost.
 */

export interface AuthorsMail {
  /** The author: the account that owns the game. */
  owner: string;
  customer: string;
  mail: Mail;
}

const HeldMails = collection<Document & AuthorsMail & { created: number }>('held mails', { indexes: ['owner'] });

/** Up to this time a customer's mails have used up what may leave. */
const Paces = collection<Document & { customer: string; usedUntil: number }>('mail paces', { unique: ['customer'] });

const hour = 60 * 60 * 1000;
export const mostPerHour = 2000;

/** An hour's mails may leave at once; each further one takes its part of the next hour. */
export const paceAfter = (usedUntil: number, now: number): number =>
  Math.max(usedUntil, now - hour) + hour / mostPerHour;

async function sendInTurn({ customer, mail }: AuthorsMail): Promise<void> {
  await lock(`mails of ${customer}`);
  const pace = await Paces.findOne({ customer });
  const usedUntil = paceAfter(pace?.usedUntil ?? 0, serverNow());
  if (pace) {
    await Paces.update(pace._id, draft => {
      draft.usedUntil = usedUntil;
    });
  } else await Paces.insert({ customer, usedUntil });
  // Whoever has this done: the mail waits among those of this customer.
  await inPartition(customer, () => sendMail(mail, new Date(Math.max(usedUntil, serverNow()))));
}

const isUnproved = (owner: User | undefined): boolean => !!owner && statusOf(owner).isEmailUnverified;

export const sendAuthorsMail = (sent: AuthorsMail): Promise<void> =>
  transaction(async () => {
    if (isUnproved(await Users.findOne(sent.owner))) await HeldMails.insert({ ...sent, created: serverNow() });
    else await sendInTurn(sent);
  });

const mostAtOnce = 100;

const release = job<{ owner: string }>('release mails', async ({ owner }) => {
  if (isUnproved(await Users.findOne(owner))) return;
  const held = await HeldMails.find({ owner }, { sort: { created: 1 }, limit: mostAtOnce });
  for (const mail of held) await sendInTurn(mail);
  await HeldMails.remove({ _id: { in: held.map(({ _id }) => _id) } });
  if (held.length === mostAtOnce) await release.soon({ owner });
});

Users.afterUpdate(async (after, before) => {
  if (isUnproved(before) && !isUnproved(after)) await release.soon({ owner: after._id });
});

/** Whoever takes over an author's games takes over the mails that wait. */
export async function passOnMails(from: string, to: string): Promise<void> {
  const count = await HeldMails.updateMany({ owner: from }, mail => {
    mail.owner = to;
  });
  if (count) await release.soon({ owner: to });
}

Users.afterRemove(({ _id }) => HeldMails.remove({ owner: _id }));
