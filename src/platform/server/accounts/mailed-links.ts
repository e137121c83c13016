import { z } from 'zod';
import { mailsOut } from '#allowances.ts';
import {
  type AccountLink,
  accountLink,
  lookAtAddressLink,
  newPassword,
  proveAddress,
  requestPasswordReset,
} from '#platform/shared/accounts.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure } from '#platform/shared/failures.ts';
import { plainName, type User, Users } from '#platform/shared/users.ts';
import { limitGuesses, limitNamed } from '../guesses.ts';
import { type Mail, mailOutcome, sendMail } from '../mail.ts';
import { serverRunning } from '../running.ts';
import { noteNetwork } from './known-networks.ts';
import { loginMethod } from './login-methods.ts';
import { digestOf, holdSignIn, isLogin } from './logins.ts';
import { userNamed } from './names.ts';
import { requireChangeable } from './own-accounts.ts';
import { choosePassword, hashPassword, inTurnOf, requireOther } from './passwords.ts';
import { checkTicket, countTickets, issueTicket, spendTicket } from './tickets.ts';

type Letter = (user: User, link: string) => Pick<Mail, 'subject' | 'html' | 'text'>;

/** The texts of the mails with links. A layer that speaks more languages puts its own letters here. */
export const accountLetters: Record<AccountLink, Letter> = {
  verifyEmail: (user, link) => ({
    subject: 'Please confirm your e-mail address',
    text: `To confirm that this is the e-mail address of your account ${accountName(user)}, open this page:\n\n${link}\n`,
  }),
  resetPassword: (_user, link) => ({
    subject: 'Choose a new password',
    text: `To choose a new password, open this page:\n\n${link}\n\nIf you did not ask for this, there is nothing to do.\n`,
  }),
};

/** The name by which its owner knows an account. */
export const accountName = (user: User | undefined): string => user?.username || user?.emails?.[0]?.address || '';

const rules: ((user: User) => unknown)[] = [];

/** Runs before a link leaves for an address that nobody has proved: its owner may know nothing of the account. */
export function onUnprovedLink(rule: (user: User) => unknown): void {
  rules.push(rule);
}

async function mailLink(link: AccountLink, user: User, address: string): Promise<void> {
  await requireChangeable(user._id);
  const hourAgo = new Date(serverNow() - 60 * 60 * 1000);
  if ((await countTickets(link, user._id, hourAgo)) >= mailsOut.linksEachHour) {
    throw new Failure(429, 'Too many mails were sent to this address. Please try again in an hour.');
  }
  const known = addressOf(user, address);
  if (link === 'verifyEmail') {
    // Links to an account's own address have a count of their own: others' accounts keep nobody from confirming theirs.
    const kind = known ? 'links to own address' : 'links to address';
    limitNamed(kind, digestOf(plainName(address)), mailsOut.linksToAddress);
  }
  if (!known?.verified) for (const rule of rules) await rule(user);
  const token = await issueTicket(link, user._id, address);
  const { settings, url } = serverRunning().server;
  await sendMail({
    to: address,
    isUrgent: true,
    ...accountLetters[link](user, accountLink(settings.public.SERVER_URL || url, link, token)),
  });
}

/**
 * Sends a link that proves who reads the address: the account's first one, or one that is to take its place. The login
 * that asks for it may have ended with the old password meanwhile, and the link would sign in again.
 */
export async function sendVerification(userId: string, newAddress?: string, login?: string): Promise<void> {
  const user = await Users.findOne(userId);
  const address = newAddress?.trim() || user?.emails?.[0]?.address;
  if (!user || !address) throw new Failure(404, 'This account has no e-mail address');
  const owner = await userNamed(address);
  if (owner && owner._id !== userId) throw new Failure(302, 'Email already exists');
  if (newAddress && login !== undefined) {
    // An account whose address nobody may change says so, whatever became of the login.
    await requireChangeable(userId);
    await holdSignIn(userId);
    if (!(await isLogin(login))) throw new Failure(403, 'Nobody is signed in');
  }
  await mailLink('verifyEmail', user, address);
}

async function followLink(link: AccountLink, token: string) {
  const ticket = await spendTicket(link, token);
  await requireChangeable(ticket.userId);
  return ticket;
}

const addressOf = (user: User | undefined, address: string) =>
  user?.emails?.find(email => plainName(email.address) === plainName(address));

/**
 * Marks an address as its owner's. A new one becomes the first, in place of one that nobody has proved; so does any when
 * nobody proved the first, which then stays behind it.
 */
async function verify(userId: string, address: string): Promise<void> {
  await Users.update(userId, user => {
    const [first, ...others] = user.emails ?? [];
    const known = addressOf(user, address);
    if (known) known.verified = true;
    if (known && first?.verified) return;
    const kept = first && (first.verified || known) ? [first, ...others] : others;
    user.emails = [{ address, verified: true }, ...kept.filter(email => email !== known)];
  });
}

async function followAddressLink(token: string): Promise<string> {
  const { userId, address } = await followLink('verifyEmail', token);
  if (address !== undefined) await verify(userId, address);
  return userId;
}

loginMethod('verifyEmail', z.object({ token: z.string().max(300) }), ({ token }) => followAddressLink(token));
proveAddress.serve(async (_call, token) => void (await followAddressLink(token)));

lookAtAddressLink.serve(async (_call, token) => {
  const { userId, address = '' } = await checkTicket('verifyEmail', token);
  const user = await Users.findOne(userId);
  return { userId, account: accountName(user), address, isNew: !addressOf(user, address) };
});

requestPasswordReset.serve(async ({ server }, typed) => {
  const address = plainName(typed);
  // Somebody who asks for many addresses wants to know which ones have an account.
  await limitGuesses('address', { from: server?.address ?? '' }, async () => {
    const user = await userNamed(address);
    const known = user?.emails?.find(email => plainName(email.address) === address);
    if (!user || !known) throw new Failure(404, 'There is no account with this e-mail address');
    await mailLink('resetPassword', user, known.address);
  });
  return mailOutcome();
});

const reset = z.object({ token: z.string().max(300), password: newPassword });

loginMethod('resetPassword', reset, async ({ token, password }, network) => {
  const ticket = await checkTicket('resetPassword', token);
  const hashed = await inTurnOf(network, async () => {
    // The link stays good after a refused password: its owner chooses another one.
    await requireOther(ticket.userId, password);
    return hashPassword(password);
  });
  const { userId, address } = await followLink('resetPassword', token);
  await choosePassword(userId, hashed);
  await noteNetwork(userId, network);
  if (address !== undefined) await verify(userId, address);
  return userId;
});
