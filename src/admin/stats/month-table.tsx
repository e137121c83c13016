/*
 * Draws the usage of one month as a row per day with users at the same time, and below that the
 * sum rows. sumUp gives the sums over the whole list, while overCapacity gives the figure of a
 * single day. The header, the day rows and the sum rows each widen with isDedicated, so a column
 * added to one has to be added to the other two.
 */
import { ActionIcon, Table } from '@mantine/core';
import Eye from 'lucide-react/icons/eye';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { Figure, OfficeTable } from '#admin/ui/office-table.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { UsageDay } from '#model/office/usage-days.ts';
import { pathTo } from '#ui/navigation.ts';
import { inNumbers } from './periods.ts';
import { overCapacity, sumUp } from './usage-sums.ts';

interface MonthTableProps {
  days: readonly UsageDay[];
  period: string;
  /** Users at the same time that the contract includes. */
  capacity: number;
  /** The number of groups; unknown until the server has told. */
  newlyPrepaid: number | undefined;
  /**
   * Adds the columns for concurrent users and those over capacity, which makes six instead of
   * four, and the sum rows from the prepaid usage to the total.
   */
  isDedicated: boolean;
}

/** The usage of each day of a month, and its sums. */
export const MonthTable = observer(({ days, period, capacity, newlyPrepaid, isDedicated }: MonthTableProps) => {
  // Days without concurrent users get no row but still count here, so the subtotal can exceed the
  // visible rows. Excess is summed day by day: 14 and 8 users with a capacity of 10 give 4 + 0,
  // not 22 - 10.
  const sums = sumUp(days, capacity, newlyPrepaid);
  // The title spans the first two columns and the empty cell at the end stands under the details.
  // `more` is read by place, not by length, so a row with one figure still fills all columns of a
  // dedicated table.
  const sumRow = (title: string, teams: ReactNode, ...more: ReactNode[]) => (
    <Table.Tr>
      <Table.Th colSpan={2}>{title}</Table.Th>
      {[teams, ...(isDedicated ? [more[0], more[1]] : [])].map((figure, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: columns never change their places.
        <Figure key={i}>{figure}</Figure>
      ))}
      <Table.Td />
    </Table.Tr>
  );
  return (
    <OfficeTable
      label={period}
      columns={[
        i18n.__('admin_stats_table_gamedate'),
        { figure: i18n.__('admin_stats_table_supportcount') },
        { figure: i18n.__('admin_stats_table_usercount') },
        ...(isDedicated
          ? [
              { figure: i18n.__('admin_stats_table_concurrentusers') },
              { figure: i18n.__('admin_stats_table_over_capacity') },
            ]
          : []),
        { figure: i18n.__('admin_stats_table_details') },
      ]}
      sums={
        <>
          {sumRow(i18n.__('admin_stats_table_subtotal_usage'), sums.teams, sums.concurrentUsers, sums.overCapacity)}
          {isDedicated && (
            <>
              {sums.prepaid > 0 && sumRow(i18n.__('admin_stats_table_prepaid_usage'), `-${sums.prepaid}`)}
              {sumRow(i18n.__('admin_stats_table_prepaid_new', { period }), newlyPrepaid)}
              {sumRow(i18n.__('admin_stats_table_total_usage', { period }), sums.total)}
            </>
          )}
        </>
      }
    >
      {days
        .filter(({ concurrentUsers }) => concurrentUsers > 0)
        .map(day => (
          <Table.Tr key={day.date}>
            <Table.Td>{inNumbers(day.date, '/')}</Table.Td>
            <Figure>{day.supportDevices}</Figure>
            <Figure>{day.teamsCount}</Figure>
            {isDedicated && (
              <>
                <Figure>{day.concurrentUsers}</Figure>
                <Figure>{overCapacity(day, capacity)}</Figure>
              </>
            )}
            <Figure>
              <ActionIcon
                component="a"
                href={pathTo('adminStatsDetails', { _date: inNumbers(day.date) })}
                aria-label={`${i18n.__('admin_stats_table_details')}: ${day.date}`}
              >
                <Eye size={18} aria-hidden />
              </ActionIcon>
            </Figure>
          </Table.Tr>
        ))}
    </OfficeTable>
  );
});
