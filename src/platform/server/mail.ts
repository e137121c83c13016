import { mkdir, readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTransport, type SendMailOptions } from 'nodemailer';
import addressparser from 'nodemailer/lib/addressparser';
import MailComposer from 'nodemailer/lib/mail-composer';
import type { MailOutcome } from '#platform/shared/accounts.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { randomId } from '#platform/shared/ids.ts';
import { job } from './jobs.ts';
import { log, logFault } from './log.ts';
import { MailLine } from './mail-line.ts';
import { plainText } from './plain-text.ts';
import { serverRunning } from './running.ts';
import type { Server } from './server.ts';
import { writeWhole } from './whole-file.ts';

export interface Mail {
  to: string | string[];
  bcc?: string;
  subject: string;
  /** At least one of the two. Without a text the words of the HTML are sent as one, too. */
  html?: string;
  text?: string;
  /** Somebody waits for it: it leaves before others. */
  isUrgent?: boolean;
  /** By default the sender that the settings name. */
  from?: string;
  replyTo?: string;
  attachments?: { filename: string; content: string | Uint8Array; contentType?: string }[];
}

/** A mail as a job keeps it: attachments as Base64. */
type WaitingMail = Omit<Mail, 'attachments'> & {
  id: string;
  attachments: { filename: string; content: string; contentType?: string }[];
  /** Each receiver counts as a mail of their own: who has it gets no second one, whatever becomes of the others. */
  envelope?: Envelope;
};

/**
 * Sends a mail once the running transaction has committed, but not before its time, and again later when the mail server
 * can't take it.
 */
export async function sendMail({ attachments = [], ...mail }: Mail, time = new Date(serverNow())): Promise<void> {
  const { settings } = serverRunning().server;
  const id = randomId();
  // Due mails leave in the order of their times.
  await deliver.schedule(`mail ${id}`, mail.isUrgent ? new Date(0) : time, {
    from: settings.private.MAIL_FROM,
    ...mail,
    ...(mail.html && !mail.text && { text: plainText(mail.html) }),
    id,
    attachments: attachments.map(({ content, ...file }) => ({
      ...file,
      content: Buffer.from(content).toString('base64'),
    })),
  });
}

/** Minutes for a mail server that looks into a long mail. It has the mail then: asking again would send it twice. */
const longestMinutes = 10;

/** "Nobody has this address", by the enhanced codes of mail servers. */
const unknownCodes = ['5.1.1', '5.1.2', '5.1.3', '5.1.6', '5.1.10'];
/** "Nobody has this address" by the plain codes, which also stand for refusals that may pass. */
const plainCodes = [550, 551, 553];
const mayPass = /relay|denied|sender|polic|limit|spam|block|auth/i;

/** Whether nobody has this address. Other refusals may pass: a day's limit, a sender that has yet to be allowed. */
function isUnknownAddress(error: unknown): boolean {
  const {
    command,
    responseCode = 0,
    response = '',
  } = error as {
    command?: string;
    responseCode?: number;
    response?: string;
  };
  if (command !== 'RCPT TO') return false;
  const [, enhanced] = /^\d{3}[ -](\d\.\d+\.\d+)/.exec(response) ?? [];
  return enhanced ? unknownCodes.includes(enhanced) : plainCodes.includes(responseCode) && !mayPass.test(response);
}

type Envelope = { from: string | false; to: string | string[] };

/**
 * The mail from the system's own sender under the customer's name, for a mail server that doesn't let the customer's one
 * through. Answers still go to the customer. Nothing for a mail that has the system's sender.
 */
function fromSystem(mail: WaitingMail, envelope: Envelope, system = ''): SendMailOptions | undefined {
  const [own] = addressparser(system, { flatten: true });
  const [customer] = addressparser(mail.from ?? '', { flatten: true });
  if (!own?.address || !customer || own.address === customer.address) return undefined;
  const from = { name: customer.name || own.name, address: own.address };
  return { ...mail, from, replyTo: mail.replyTo ?? mail.from, envelope: { ...envelope, from: own.address } } as const;
}

/** A refusal that would come again, and that may be the sender's: not one of the whole connection or its login. */
function isLasting(error: unknown): boolean {
  const { code, command, responseCode = 0 } = error as { code?: string; command?: string; responseCode?: number };
  return responseCode >= 500 && responseCode !== 530 && code !== 'EAUTH' && command !== 'CONN';
}

const line = new MailLine();

const deliver = job<WaitingMail>(
  'mail',
  async mail => {
    const { server } = serverRunning();
    const address = server.settings.private.MAIL_URL;
    if (!address) return keep(server, mail);
    const { from, to, bcc, id } = mail;
    const envelope = mail.envelope ?? new MailComposer({ from, to, bcc }).compile().getEnvelope();
    const receivers = new Set([envelope.to].flat());
    if (receivers.size > 1) {
      return async () => {
        for (const [i, one] of [...receivers].entries()) {
          const forOne = { ...mail, envelope: { ...envelope, to: one } };
          await deliver.schedule(`mail ${id} ${i}`, new Date(serverNow()), forOne);
        }
      };
    }
    const transport = createTransport({ url: address, connectionTimeout: 30_000 });
    const attachments = mail.attachments.map(file => ({ ...file, encoding: 'base64' }));
    const send = async (one: SendMailOptions) => {
      try {
        await line.send(!!mail.isUrgent, () => {
          const signal = AbortSignal.timeout(longestMinutes * 60_000);
          // A mail has the same id at each try: one that arrives twice shows as one.
          return transport.sendMail({ ...one, messageId: `<${id}@mail>`, attachments, signal });
        });
      } catch (error) {
        // With a password that is written wrongly, a part of it counts as the machine's name.
        if ((error as { code?: string }).code === 'EDNS') throw new Error('MAIL_URL names no machine that is found');
        if (!isUnknownAddress(error)) throw error;
        logFault('Nobody has the address of a mail', error);
      }
    };
    try {
      await send({ ...mail, envelope });
    } catch (error) {
      const other = isLasting(error) && fromSystem(mail, envelope, server.settings.private.MAIL_FROM);
      if (!other) throw error;
      await send(other);
      const { response } = error as { response?: string };
      log('The mail server refuses a sender: its mail left from MAIL_FROM', { sender: envelope.from, response });
    }
  },
  // The last try comes after two days.
  { outside: 'mail server', attempts: 55 },
);

/** What becomes of mails: without a mail server they stay in the folder of the data. */
export const mailOutcome = (): MailOutcome => (serverRunning().server.settings.private.MAIL_URL ? 'leaves' : 'stays');

const folderOf = (server: Server) => join(server.data, 'mail');

async function keep(server: Server, mail: WaitingMail): Promise<void> {
  const folder = folderOf(server);
  await mkdir(folder, { recursive: true });
  const file = join(folder, `${new Date(serverNow()).toISOString().replaceAll(':', '-')}-${mail.id}.json`);
  await writeWhole(file, JSON.stringify(mail, null, 2), `${file}.new`);
  log('A mail was written instead of sent', { subject: mail.subject, file });
}

/** The mails that a server without a mail server has written, the oldest first. */
export async function keptMails(server: Server): Promise<WaitingMail[]> {
  const files = (await readdir(folderOf(server)).catch(() => [])).filter(file => file.endsWith('.json')).sort();
  return Promise.all(files.map(async file => JSON.parse(await readFile(join(folderOf(server), file), 'utf8'))));
}
