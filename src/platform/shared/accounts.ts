import { text } from './arguments.ts';
import { answers, serverOperation } from './operation.ts';

/** What people choose as their password: a digit, a small and a capital letter are in it. Forms may ask for more. */
export const newPassword = text(6, 200).regex(/^(?=.*\d)(?=.*[a-z])(?=.*[A-Z])/s);

/** Ends the account's other logins. A wrong old password is refused with a reason that holds "incorrect". */
export const changePassword = serverOperation('changePassword', [text(0, 200), newPassword], answers<void>());

/** Whether a mail leaves; where there is no mail server, its operator has it. Servers of the version before don't tell. */
export type MailOutcome = 'leaves' | 'stays';

/** Sends a link by which the owner of this e-mail address chooses a new password. */
export const requestPasswordReset = serverOperation('requestPasswordReset', [text(1, 300)], answers<MailOutcome>());

/** What a link that proves an e-mail address is about. Looking at it changes nothing. */
export interface AddressLink {
  userId: string;
  /** The user name of the account, or the address by which it signs in. */
  account: string;
  address: string;
  /** The account hasn't had the address until now. */
  isNew: boolean;
}
const linkToken = text(1, 300);
export const lookAtAddressLink = serverOperation('lookAtAddressLink', [linkToken], answers<AddressLink>());

/** Does what a link of a mail is for without signing anybody in. */
export const proveAddress = serverOperation('proveAddress', [linkToken], answers<void>());

/** Links in mails that the start page acts on. What stands behind the "#" never reaches a server or its log. */
const links = { verifyEmail: 'verify-email', resetPassword: 'reset-password' };
export type AccountLink = keyof typeof links;

export const accountLink = (origin: string, link: AccountLink, token: string): string =>
  `${origin}/#${links[link]}=${token}`;

/**
 * What the page's address asks for, if it came from such a link. "verifyEmail" is a login method that takes the token;
 * "resetPassword" is one that takes the token and the new `password`. Both sign the user in.
 */
export function openedAccountLink(hash: string): { link: AccountLink; token: string } | undefined {
  for (const [link, name] of Object.entries(links)) {
    const token = new URLSearchParams(hash.replace(/^#/, '')).get(name);
    if (token) return { link: link as AccountLink, token };
  }
  return undefined;
}
