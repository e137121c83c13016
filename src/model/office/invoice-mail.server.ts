import { readFile } from 'node:fs/promises';
import { inPartition, outsidePartitions } from '#platform/server/binding.ts';
import { job, repeatingJob } from '#platform/server/jobs.ts';
import { log, logFault } from '#platform/server/log.ts';
import { sendMail } from '#platform/server/mail.ts';
import { eachMonthOn, timesSince } from '#platform/server/rhythms.ts';
import { serverRunning } from '#platform/server/running.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { hasRole, Users } from '#platform/shared/users.ts';
import { senderNamed } from '../mails/mail-sender.server.ts';
import { MailTemplates } from '../mails/mail-templates.server.ts';
import { customerOf, TrovelRoot } from '../partitions.ts';
import { isLastMonthCounted } from '../played/month-snapshots.server.ts';
import { playsOnCredits } from './balance.server.ts';
import { PrepaidTransactions } from './billing.ts';
import { readMonth, writeMonthBefore } from './months.ts';
import { Pricing } from './pricing.ts';
import { prepaidIn } from './statistics.server.ts';
import { GroupStats, ofMonth } from './statistics.ts';

/**
 * The operator may put another workbook here: the days go to "Calculation" from its third row on, and the number of groups
 * that were paid for in the month to the cell named "NewlyPrepaid" there. Their teams cost nothing when they play.
 */
const templateFile = 'assets/app/invoicing/invoicing-template.xlsx';

/** Loaded when a workbook is made: few servers ever make one. */
async function loadTemplate() {
  const { fillTemplate } = await import('./workbook-template.server.ts');
  return { fillTemplate, template: await readFile(templateFile) };
}

Pricing.emailInvoiceExcel.serve((partition, period) =>
  inPartition(partition, async () => {
    const { MAIL_ADMIN } = serverRunning().server.settings.private;
    if (!MAIL_ADMIN) return;
    log(`E-Mailing ${period} invoice for ${partition}`);
    const loaded = await loadTemplate().catch(error => {
      logFault(`Email with Invoice for ${period} NOT sent. Dynamic Import issue (load XLSX)`, error);
    });
    if (!loaded) return;
    const days = await Pricing.getGroupStatsForMonth(period);
    const rows = days.map(({ date, teamsCount, supportDevices, prepaid }) => [
      date,
      teamsCount,
      supportDevices,
      prepaid,
    ]);
    const month = readMonth(period);
    const NewlyPrepaid = month ? await PrepaidTransactions.count(prepaidIn(month, partition)) : 0;
    const subject = `Invoicing | ${period}`;
    const about = `Here is the Invoice for ${period} for ${partition}`;
    await sendMail({
      from: senderNamed('Trovel Platform'),
      to: MAIL_ADMIN,
      replyTo: MAIL_ADMIN,
      subject,
      html: MailTemplates.listEmail(subject, null, about, null, null, publicSettings().DEFAULT_LANG),
      attachments: [
        {
          filename: `Invoice ${period} - ${partition}.xlsx`,
          content: loaded.fillTemplate(loaded.template, 'Calculation', 3, rows, { NewlyPrepaid }),
        },
      ],
    });
    log(`Email with Invoice for ${period} sent to ${MAIL_ADMIN}`);
  }),
);

/** The customers that pay for a month by a contract, not by credits. */
export async function customersOnContract(period: string): Promise<string[]> {
  const admins = (await outsidePartitions(() => Users.find({ groupId: null }))).filter(user => hasRole(user, 'admin'));
  const onCredits = new Set(admins.filter(playsOnCredits).map(({ group }) => group));
  const customers = new Set(admins.flatMap(({ group }) => group ?? []));
  const month = readMonth(period);
  // Whoever has left since then owes the month all the same. Credits are paid at once.
  if (month && publicSettings().invoicing !== 'credits') {
    const played = await outsidePartitions(() => GroupStats.find(ofMonth(month), { fields: ['_groupId'] }));
    for (const snapshot of played) customers.add(customerOf(snapshot));
  }
  return [...customers].filter(partition => partition !== TrovelRoot && !onCredits.has(partition)).sort();
}

const secondsToCount = 5;
/** One group that can't be counted must not keep back the workbooks of all customers. */
const longestWait = 24 * 60 * 60 * 1000;

/** Each customer's goes by itself: after a failure none comes twice. */
const invoiceMail = job<[partition: string, period: string, until: number]>(
  'invoice mail',
  async ([partition, period, until]): Promise<void> => {
    const now = serverNow();
    // A server that runs again after some days counts the month and writes its mails at the same time.
    if (now > until || (await isLastMonthCounted())) return Pricing.emailInvoiceExcel(partition, period);
    const later = new Date(now + secondsToCount * 1000);
    return invoiceMail.schedule(`invoice mail ${period} ${partition}`, later, [partition, period, until]);
  },
  // Reading the usage of a month must not hold up games.
  { outside: 'database' },
);

/** The month's snapshots are taken in its first night, or when the server runs again. */
const invoiceDay = eachMonthOn(5);

repeatingJob('invoice mails', invoiceDay, async ({ due }) => {
  if (!serverRunning().server.settings.private.MAIL_ADMIN) return;
  const until = serverNow() + longestWait;
  for (const period of timesSince(due, invoiceDay).map(writeMonthBefore)) {
    for (const customer of await customersOnContract(period)) await invoiceMail.soon([customer, period, until]);
  }
});
