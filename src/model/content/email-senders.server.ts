/*
 * Serves the two server-side halves of the end-of-game mail's sender: refusing an address that the
 * caller's customer may not use, and telling the editor which addresses and which name to offer.
 * Both rely on allowedSenders, so what is offered and what is accepted stay the same.
 */
import { serverRunning } from '#platform/server/running.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { callersSettings } from '../office/settings.server.ts';
import type { CustomerSettings } from '../office/settings.ts';
import { getFromInfo, refuseForeignSender } from './end-of-game-email.ts';

/** The senders that a customer may use: "default", and those of the customer's own mail settings, or else the system's. */
export function allowedSenders(customer: CustomerSettings | undefined): string[] {
  const { server } = serverRunning();
  // A customer's own mail settings replace the system's as a whole: if they list no addresses,
  // "default" alone remains.
  const mail = customer?.private?.emailSettings ?? server.settings.private.POSTMARK_SETTINGS?.default;
  return ['default', ...(mail?.POSTMARK_MAIL_FROM_EMAILS ?? [])];
}

refuseForeignSender.serve(async sender => {
  const isAllowed = !!sender && allowedSenders(await callersSettings()).includes(sender);
  refuseUnless(isAllowed, 403, 'addGameType - Invalid From E-mail');
});

/** The words of a name that fit into a length. */
const wholeWords = (name: string, length: number): string =>
  name.length <= length
    ? name
    : (/^.*[\p{L}\p{N}](?=[^\p{L}\p{N}])/su.exec(name.slice(0, length + 1))?.[0] ?? name).slice(0, length);

getFromInfo.serve(async (call, edition) => {
  await requireRole(call, ['root', 'admin'], 403, 'getFromInfo - Unauthorized');
  const customer = await callersSettings();
  // Without an edition no domain matches, and the name comes from the customer or the public
  // settings.
  const own = customer?.public?.domains?.find(({ app }) => edition && app === edition);
  const { companyName, appName = '' } = publicSettings();
  const name = own?.companyName ?? customer?.public?.companyName ?? companyName ?? appName;
  return { emails: allowedSenders(customer), name: wholeWords(name, 25) };
});
