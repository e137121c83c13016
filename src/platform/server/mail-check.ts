import { createTransport } from 'nodemailer';
import { reasonOf } from '#platform/shared/failures.ts';
import { log } from './log.ts';
import type { Server } from './server.ts';

interface MailFault {
  code?: string;
  /** What the mail server answered. */
  response?: string;
}

const written = 'signs like "@", "/", "#" and "%" in its user name and password are written as %40, %2F, %23 and %25';

/** What is wrong with MAIL_URL, by how the mail server was met. The first that fits counts. */
const causes: readonly [fault: RegExp, cause: string][] = [
  [/wrong version number|packet length|record layer/i, 'this port, such as 587, needs smtp:// in place of smtps://'],
  [/greeting never/i, 'nobody greets there: port 465 needs smtps:// in place of smtp://'],
  [/has expired/i, 'its certificate has run out'],
  [
    /certificate/i,
    'its certificate isn’t one for this name. A mail server on this machine is smtp://localhost:25?ignoreTLS=true',
  ],
  [/EAUTH/, `it refuses the user name or the password; ${written}`],
  [/ENOTFOUND|EAI_AGAIN|EDNS|URI malformed|Invalid URL/i, `MAIL_URL names no machine that is known; ${written}`],
  [/ECONNREFUSED|ETIMEDOUT|EHOSTUNREACH|ENETUNREACH|timeout/i, 'nobody answers where MAIL_URL leads'],
];

/**
 * Asks the mail server whether it would take mails, and tells in one line why not. Its own words are left out but for an
 * answer: with a password that is written wrongly, parts of it count as the machine's name.
 */
export async function checkMailServer({ settings }: Pick<Server, 'settings'>): Promise<void> {
  const { MAIL_URL: url } = settings.private;
  if (!url) return;
  try {
    const transport = createTransport({ url, connectionTimeout: 30_000 });
    await transport.verify();
  } catch (error) {
    const { code, response } = error as MailFault;
    const [, cause] = causes.find(([fault]) => fault.test(`${code} ${reasonOf(error)}`)) ?? [];
    log(`The mail server takes no mails: ${cause ?? 'it refuses this server'}`, { ...(response && { response }) });
  }
}
