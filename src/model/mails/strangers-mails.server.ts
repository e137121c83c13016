import { mailsOut } from '#allowances.ts';
import { accountName } from '#platform/server/accounts/mailed-links.ts';
import { job, nextRun } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import type { Mail } from '#platform/server/mail.ts';
import { lock } from '#platform/server/partitions-and-locks.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { Users } from '#platform/shared/users.ts';
import { peopleOf } from '../office/accounts.ts';
import { takeShare } from '../office/daily-use.server.ts';
import { Strangers } from '../office/strangers.server.ts';
import { shownName } from './account-letters.server.ts';
import { mailOperator } from './mail-sender.server.ts';
import { closing, ownAddress } from './mail-templates.server.ts';

// Customers whom the operator doesn't know share what they may mail with words of their own, so that it isn't worth it to
// send fraud in the operator's name.

/**
 * The receivers of a day. Half of them are for addresses that teams gave in play: a customer from elsewhere still mails the
 * results of its first outing.
 */
export const mostReceivers = (isFromPlay: boolean): number => mailsOut.ofStrangers / (isFromPlay ? 1 : 2);

/** Held by whoever sends, keeps or releases mails that may have to wait. */
export const lockWaitingMails = () => lock('waiting mails');

const receiversOf = ({ to, bcc }: Mail): number => [to, bcc ?? []].flat().join().split(',').length;

/** Takes the mail's part of what strangers may send today, where there is room for it. */
export async function takeRoom(network: string, mail: Mail, isFromPlay: boolean): Promise<boolean> {
  await lockWaitingMails();
  return takeShare('receivers of strangers', network, receiversOf(mail), mostReceivers(isFromPlay));
}

const noticeName = 'notice of waiting mails';
const hour = 60 * 60 * 1000;

/** Tells the operator once of each customer whose mails wait: of the first at once, of further ones together each hour. */
export async function tellOfWaiting({ _id, isNamed }: { _id: string; isNamed?: string }): Promise<void> {
  if (isNamed) return;
  await Strangers.update(_id, stranger => {
    stranger.isNamed = 'soon';
  });
  if (!(await nextRun(noticeName))) await notice.schedule(noticeName, new Date(serverNow()), undefined);
}

const notice = job(noticeName, async () => {
  await lockWaitingMails();
  const strangers = await Strangers.find({ isNamed: 'soon' }, { sort: { customer: 1 } });
  if (!strangers.length) return;
  const names: string[] = [];
  for (const { _id, customer } of strangers) {
    const [account] = await Users.find(peopleOf(customer), { sort: { created: 1 }, limit: 1 });
    names.push(`${customer}${account ? ` (account: ${shownName(accountName(account))})` : ''}`);
    await Strangers.update(_id, stranger => {
      stranger.isNamed = 'done';
    });
  }
  log('Mails of customers who registered by themselves wait', { customers: strangers.map(({ customer }) => customer) });
  await notice.schedule(noticeName, new Date(serverNow() + hour), undefined);
  const address = escapeHtml(ownAddress());
  await mailOperator({
    subject: `ACTION REQUIRED | Mails of new customers wait (${ownAddress()})`,
    html: [
      'These customers registered by themselves, and mails of their games wait:',
      names.map(escapeHtml).join('<br>'),
      `New customers share ${mailsOut.ofStrangers} receivers a day, so that nobody can send advertising or fraud in your name. What waits leaves by and by on the next days.`,
      `To let all mails of a customer leave at once, <a href="${address}/admin/settings" target="_blank">give its account credits or one more role</a>. Who buys credits needs nothing more.`,
      "If you don't trust a customer, remove its accounts: the mails that wait go with them.",
      `<p>${closing('en')}</p>`,
    ].join('<br><br>'),
  });
});
