import { type Mail, sendMail } from '#platform/server/mail.ts';
import { serverRunning } from '#platform/server/running.ts';

/** The address of a sender that may stand with a name. */
const bare = (sender: string) => /<([^<>]+)>/.exec(sender)?.[1] ?? sender;

/** A sender under a name of its own, by default with the system's address; nothing where that isn't set. */
export function senderNamed(name: string | undefined, address?: string): string | undefined {
  const sender = address ?? serverRunning().server.settings.private.MAIL_FROM;
  return sender && name ? `"${name.replace(/["\\\p{Cc}]/gu, '')}" <${bare(sender)}>` : sender;
}

/** Mails those who run this installation, if they have named an address. */
export async function mailOperator(mail: Omit<Mail, 'from' | 'to' | 'replyTo'>): Promise<void> {
  const { MAIL_ADMIN: to } = serverRunning().server.settings.private;
  if (to) await sendMail({ ...mail, from: senderNamed('Trovel Platform'), to, replyTo: to });
}
