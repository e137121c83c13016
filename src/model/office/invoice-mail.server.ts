import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { job, repeatingJob } from '#platform/server/jobs.ts';
import { log, logFault } from '#platform/server/log.ts';
import { inPartition, outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { eachMonthOn, timesSince } from '#platform/server/rhythms.ts';
import { serverRunning } from '#platform/server/running.ts';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { hasRole, Users } from '#platform/shared/users.ts';
import { mailOperator } from '../mails/mail-sender.server.ts';
import { MailTemplates } from '../mails/mail-templates.server.ts';
import { customerOf, TrovelRoot } from '../partitions.ts';
import { isCounted } from '../played/counting.server.ts';
import { knowContracts } from './balance.server.ts';
import { PrepaidTransactions, Transactions } from './billing.ts';
import { type Month, readMonth, writeMonthBefore } from './months.ts';
import { Pricing, withoutTests } from './pricing.ts';
import { prepaidIn } from './statistics.server.ts';
import { GroupStats, type GroupStatsSnapshot, type PlayedTeam } from './statistics.ts';
import { isBilled, usageOfDays } from './usage-days.ts';

/**
 * The operator may put another workbook into the folder "invoicing" of the data: the days go to "Calculation" from its
 * third row on. The cells named "NewlyPrepaid" and "NewlyPrepaidTeams" there get the number of groups that were paid for
 * in the month, and that of their teams, which cost nothing when they play.
 */
const templateFile = 'invoicing/invoicing-template.xlsx';
const standardFolder = 'assets/app';

/** Loads the workbook's template when one is made: few servers ever make any. */
async function loadTemplate() {
  const { fillTemplate } = await import('./workbook-template.server.ts');
  const own = join(serverRunning().server.data, templateFile);
  const file = existsSync(own) ? own : join(standardFolder, templateFile);
  return { fillTemplate, template: await readFile(file) };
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
    const month = readMonth(period);
    const days = month ? usageOfDays(period, await snapshotsToBill(month, partition)) : [];
    const rows = days.map(({ date, teamsCount, supportDevices, prepaid }) => [
      date,
      teamsCount,
      supportDevices,
      prepaid,
    ]);
    const paid = month ? await PrepaidTransactions.find(prepaidIn(month, partition)) : [];
    const NewlyPrepaidTeams = paid.reduce((sum, { userCount }) => sum + userCount, 0);
    const subject = `Invoicing | ${period}`;
    const about = `Here is the Invoice for ${period} for ${partition}`;
    await mailOperator({
      subject,
      html: MailTemplates.listEmail(subject, null, about, null, null, publicSettings().DEFAULT_LANG),
      attachments: [
        {
          filename: `Invoice ${period} - ${partition}.xlsx`,
          content: loaded.fillTemplate(loaded.template, 'Calculation', 3, rows, {
            NewlyPrepaid: paid.length,
            NewlyPrepaidTeams,
          }),
        },
      ],
    });
    log(`Email with Invoice for ${period} sent to ${MAIL_ADMIN}`);
  }),
);

/**
 * A customer's snapshots of a month. Older teams don't tell whether the month's bill counts them: that is added here.
 */
async function snapshotsToBill(month: Month, customer: string): Promise<GroupStatsSnapshot[]> {
  const snapshots = await GroupStats.find(withoutTests(month), { fields: { without: ['group.game'] } });
  const older = snapshots
    .filter(({ teams }) => teams.some(({ isBilledByMonth }) => isBilledByMonth === undefined))
    .map(({ group }) => group._id);
  if (!older.length) return snapshots;
  const usage = { transactionType: 'usage', groupId: { in: older } } as const;
  const records = await Transactions.find(usage, { fields: ['teams[].teamId'] });
  const paid = new Set(records.flatMap(({ teams = [] }) => teams.map(({ teamId }) => teamId)));
  const isOnContract = (await knowContracts(customer))(customer);
  return snapshots.map(snapshot => ({
    ...snapshot,
    teams: snapshot.teams.map(team => ({
      ...team,
      isBilledByMonth: team.isBilledByMonth ?? (isOnContract && !paid.has(team._id) && isBilled(team, snapshot.group)),
    })),
  }));
}

/** The customers with a contract, and whoever had one when the month's teams played: they may pay by credits now, or be gone. */
export async function customersToBill(period: string): Promise<string[]> {
  const isOnContract = await knowContracts();
  const customers = new Set<string>();
  await outsidePartitions(async () => {
    for (const user of await Users.find({ groupId: null })) {
      if (user.group && hasRole(user, 'admin') && isOnContract(user.group)) customers.add(user.group);
    }
    const month = readMonth(period);
    if (!month) return;
    for (const played of await GroupStats.find(withoutTests(month), {
      fields: ['_groupId', 'teams[].isBilledByMonth'],
    })) {
      const customer = customerOf(played);
      const isOwed = ({ isBilledByMonth = isOnContract(customer) }: PlayedTeam) => isBilledByMonth;
      if (played.teams.some(isOwed)) customers.add(customer);
    }
    for (const { partition } of await PrepaidTransactions.find({ ...prepaidIn(month), isBilledByMonth: true })) {
      if (partition) customers.add(partition);
    }
  });
  customers.delete(TrovelRoot);
  return [...customers].sort();
}

const secondsToCount = 5;
/** Milliseconds for which the workbooks wait for a group that can't be counted: it must not keep back all of them. */
const longestWait = dayMs;

/** Mails one customer's workbook. Each is a job by itself: after a failure none comes twice. */
const invoiceMail = job<[partition: string, period: string]>(
  'invoice mail',
  ([partition, period]) => Pricing.emailInvoiceExcel(partition, period),
  // Reading the usage of a month must not hold up games.
  { outside: 'database' },
);

/** Mails all workbooks of a month once it is counted: some customers are known by what they played alone. */
const invoiceMails = job<[period: string, until: number]>(
  'invoice mails of month',
  async ([period, until]): Promise<void> => {
    const now = serverNow();
    // A server that runs again after some days counts the month and writes its mails at the same time.
    const month = readMonth(period);
    if (now <= until && month && !(await isCounted(month))) {
      const later = new Date(now + secondsToCount * 1000);
      return invoiceMails.schedule(`invoice mails ${period}`, later, [period, until]);
    }
    for (const customer of await customersToBill(period)) await invoiceMail.soon([customer, period]);
  },
);

/** The workbooks come on the fifth: snapshots are taken at the end of the month, or when the server runs again. */
const invoiceDay = eachMonthOn(5);

repeatingJob('invoice mails', invoiceDay, async ({ due }) => {
  if (!serverRunning().server.settings.private.MAIL_ADMIN) return;
  const until = serverNow() + longestWait;
  for (const period of timesSince(due, invoiceDay).map(writeMonthBefore)) await invoiceMails.soon([period, until]);
});
