/*
 * Shows either the planned groups, page by page, or the usage of a chosen month. The period select
 * switches between the two, and together with the billing tag, the page and the partition it
 * decides what is subscribed to. For a month, useUsage works out the days from the live statistics
 * and asks the server for the number of prepaid transactions. Both are handed to MonthTable, while
 * PlanningTable gets no properties.
 */
import { published } from '#model/published.ts';
import './admin-stats.css';
import { ActionIcon, Group, Input, Loader, NativeSelect, Text } from '@mantine/core';
import ChevronLeft from 'lucide-react/icons/chevron-left';
import ChevronRight from 'lucide-react/icons/chevron-right';
import { autorun } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { Section } from '#admin/ui/section.tsx';
import { shownPartition } from '#admin/ui/shown-partition.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { BillingTags } from '#model/office/billing.ts';
import { Pricing } from '#model/office/pricing.ts';
import { getPrepaidTransactions } from '#model/office/statistics-operations.ts';
import type { UsageDay } from '#model/office/usage-days.ts';
import { pageClient } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { MonthTable } from './month-table.tsx';
import { months } from './periods.ts';
import { PlanningTable } from './planning-table.tsx';

/**
 * Shares the period state with the months, so code that handles a period has to rule this value
 * out before treating it as a month.
 */
const planning = 'planning';

/** The usage of each day of a month, and the number of groups that were paid for in it. They follow the snapshots. */
function useUsage(period: string, billingTag: string, partition: string | null) {
  // Undefined until the first result is there; the month table waits for it.
  const [days, setDays] = useState<UsageDay[]>();
  const [newlyPrepaid, setNewlyPrepaid] = useState<number>();
  useEffect(() => {
    if (period === planning) return;
    // The autorun runs again whenever observable data changes that getGroupStatsForMonth reads
    // before its first await; MobX does not track later reads. Returning the disposer lets React
    // stop it when the period or tag changes or the component goes away.
    return autorun(() => void Pricing.getGroupStatsForMonth(period, billingTag).then(setDays));
  }, [period, billingTag]);
  useEffect(() => {
    if (period === planning) return;
    // Belongs to this run of the effect alone. If somebody goes from March to April before the
    // answer for March is there, the cleanup sets it to false and the late count is dropped, so it
    // cannot overwrite April's.
    let isWanted = true;
    const show = (count: number | undefined) => isWanted && setNewlyPrepaid(count);
    // 'all' is a choice of the select and not a tag, so it is sent as undefined; 'untagged' and
    // real tag ids go along as they are. A failed request clears the count, so that no number of
    // an earlier choice stays behind.
    getPrepaidTransactions(period, partition, billingTag === 'all' ? undefined : billingTag).then(
      ({ length }) => show(length),
      () => show(undefined),
    );
    return () => {
      isWanted = false;
    };
  }, [period, partition, billingTag]);
  return { days, newlyPrepaid };
}

/** The planned groups, and the usage of each month. */
export const AdminStats = observer(() => {
  const [period, setPeriod] = useState(planning);
  const [billingTag, setBillingTag] = useState('all');
  const [itemsPerPage, setItemsPerPage] = useState(25);
  // Counted from 0, as the subscription gets it; the reader sees one more.
  const [page, setPage] = useState(0);
  const partition = shownPartition();
  // The page size and page number are sent for a month as well, though their controls appear with
  // the planning alone.
  const isReady = useSubscriptions([
    published.GroupStats({ period, paging: { itemsPerPage, page, billingTag }, partition }),
  ]);
  const { days, newlyPrepaid } = useUsage(period, billingTag, partition);
  const { capacity = 0, invoicing } = publicSettings();
  // The customer has a contract with a capacity, and no credits.
  const isDedicated = invoicing !== 'credits' && !pageClient().user?.useCredits;

  return (
    <Section
      title={i18n.__('admin_stats_caption')}
      note={isDedicated && capacity > 0 && i18n.__('admin_stats_capacity_text', { capacity })}
    >
      <div className="office-stats-choices">
        <NativeSelect
          label={i18n.__('admin_stats_tag_select_caption')}
          value={billingTag}
          onChange={({ currentTarget }) => setBillingTag(currentTarget.value)}
          data={[
            { value: 'all', label: i18n.__('admin_stats_tag_all') },
            { value: 'untagged', label: i18n.__('admin_stats_tag_untagged') },
            ...BillingTags.live.find({}, { sort: { name: 1 } }).map(({ _id, name }) => ({ value: _id, label: name })),
          ]}
        />
        <NativeSelect
          label={i18n.__('admin_stats_period_select_caption')}
          value={period}
          onChange={({ currentTarget }) => setPeriod(currentTarget.value)}
          data={[{ value: planning, label: i18n.__('admin_stats_period_planning') }, ...months()]}
        />
        {period === planning && (
          <>
            <NativeSelect
              label={i18n.__('admin_stats_per_page_caption')}
              value={String(itemsPerPage)}
              onChange={({ currentTarget }) => {
                setItemsPerPage(Number(currentTarget.value));
                // A page number means something else with another size: index 4 stands for the
                // records from 100 on at 25 per page, but from 4000 on at 1000 per page. Starting
                // over at the first page avoids landing beyond the end.
                setPage(0);
              }}
              data={['25', '50', '100', '200', '1000']}
            />
            <Input.Wrapper label={i18n.__('admin_page')} labelElement="div">
              <Group gap="xs" wrap="nowrap">
                <ActionIcon
                  aria-label={i18n.__('admin_stats_page_before')}
                  disabled={page === 0}
                  onClick={() => setPage(page - 1)}
                >
                  <ChevronLeft size={18} aria-hidden />
                </ActionIcon>
                <Text aria-live="polite">{page + 1}</Text>
                <ActionIcon aria-label={i18n.__('admin_stats_page_after')} onClick={() => setPage(page + 1)}>
                  <ChevronRight size={18} aria-hidden />
                </ActionIcon>
              </Group>
            </Input.Wrapper>
          </>
        )}
      </div>
      {!isReady && <Loader size="sm" mx="auto" my="lg" />}
      {isReady && period === planning && <PlanningTable />}
      {isReady && period !== planning && days && (
        <MonthTable
          days={days}
          period={period}
          capacity={capacity}
          newlyPrepaid={newlyPrepaid}
          isDedicated={isDedicated}
        />
      )}
    </Section>
  );
});
