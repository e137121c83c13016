import type { Filter } from '#platform/shared/documents.ts';
import { currentRunning } from '#platform/shared/running.ts';
import { serverWork } from '#platform/shared/server-work.ts';
import { type Month, readMonth } from './months.ts';
import { GroupStats, type GroupStatsSnapshot, ofMonth } from './statistics.ts';
import { findMaxConcurrentUsersCount, type UsageDay, usageOfDays } from './usage-days.ts';

function billedTo(tag: string | undefined): Filter<GroupStatsSnapshot> {
  if (!tag || tag === 'all') return {};
  return { billingTag: tag === 'untagged' ? null : tag };
}

/** The snapshots of a month: games that were only tested count nowhere. */
export const withoutTests = (month: Month): Filter<GroupStatsSnapshot> => ({
  ...ofMonth(month),
  'group.groupIsTest': { not: true },
});

/**
 * The usage of each day of a month ("MMM YYYY"), of one billing tag, the "untagged" or "all". On a page it reads the
 * snapshots that have arrived, and a component that observes the call shows again when others come.
 */
async function getGroupStatsForMonth(period: string, billingTag?: string): Promise<UsageDay[]> {
  const month = readMonth(period);
  if (!month) return [];
  const filter = { ...withoutTests(month), ...billedTo(billingTag) };
  const snapshots = currentRunning()?.onServer
    ? await GroupStats.find(filter, { fields: { without: ['group.game'] } })
    : GroupStats.live.find(filter);
  return usageOfDays(period, snapshots);
}

/** The figures on which statistics and invoices rest. */
export const Pricing = {
  getGroupStatsForMonth,
  findMaxConcurrentUsersCount,
  /** Mails the operator a customer's usage of a month as a workbook. */
  emailInvoiceExcel: serverWork<[partition: string, period: string]>('emailInvoiceExcel'),
};
