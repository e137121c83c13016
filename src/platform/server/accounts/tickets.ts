import { serverNow } from '#platform/shared/clock.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { Failure } from '#platform/shared/failures.ts';
import { Users } from '#platform/shared/users.ts';
import { removeAtNight } from '../remove-at-night.ts';
import { digestOf, holdSignIn, newToken } from './logins.ts';

/** What a ticket is good for, and for how many minutes. */
const minutes = { login: 15, verifyEmail: 7 * 24 * 60, resetPassword: 24 * 60 };
type Purpose = keyof typeof minutes;

interface Ticket extends Document {
  userId: string;
  purpose: Purpose;
  /** The e-mail address to which it went. */
  address?: string;
  created: Date;
  expires: Date;
}

/** Tokens that prove one thing for a short time, under their digests. */
const Tickets = collection<Ticket>('account tickets', { indexes: ['userId', 'expires'] });
removeAtNight(Tickets, () => ({ expires: { lt: new Date(serverNow()) } }));

export async function issueTicket(purpose: Purpose, userId: string, address?: string): Promise<string> {
  const now = serverNow();
  const token = newToken();
  await Tickets.insert({
    _id: digestOf(token),
    userId,
    purpose,
    ...(address !== undefined && { address }),
    created: new Date(now),
    expires: new Date(now + minutes[purpose] * 60_000),
  });
  return token;
}

/** The ticket of a token; refuses one that isn't for this, or is too old. */
export async function checkTicket(purpose: Purpose, token: string): Promise<Ticket> {
  const ticket = await Tickets.findOne(digestOf(token));
  if (ticket?.purpose !== purpose || ticket.expires.getTime() < serverNow()) throw tokenExpired();
  return ticket;
}

/** Like `checkTicket`, for whoever signs in by it: no change of the password comes between. */
export async function holdTicket(purpose: Purpose, token: string): Promise<Ticket> {
  const { userId } = await checkTicket(purpose, token);
  await holdSignIn(userId);
  return checkTicket(purpose, token);
}

/** Like `holdTicket`, for a ticket that is good for one time alone. */
export async function spendTicket(purpose: Purpose, token: string): Promise<Ticket> {
  const ticket = await holdTicket(purpose, token);
  if (!(await Tickets.remove(ticket._id))) throw tokenExpired();
  return ticket;
}

const tokenExpired = () => new Failure(403, 'Token expired');

export const countTickets = (purpose: Purpose, userId: string, since: Date): Promise<number> =>
  Tickets.count({ userId, purpose, created: { gte: since } });

/** Ends all tickets of an account that sign in to it: a link that proves an address does so too. */
export async function endTickets(userId: string): Promise<void> {
  await Tickets.remove({ userId });
}

Users.afterRemove(({ _id }) => endTickets(_id));
