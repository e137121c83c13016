/*
 * Shows a table of the groups played on the day named in the page's address. The day decides which
 * month of statistics to subscribe to, and playedOn then picks that day's groups from the live
 * records. A row's button puts the group's id in the shared client state and opens the dialog,
 * which finds its group there and not through a property.
 */
import { Group, Loader, Table } from '@mantine/core';
import Eye from 'lucide-react/icons/eye';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { Figure, Label, OfficeTable } from '#admin/ui/office-table.tsx';
import { Page } from '#admin/ui/page.tsx';
import { Section } from '#admin/ui/section.tsx';
import { shownPartition } from '#admin/ui/shown-partition.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { dateTag } from '#core/i18n/text-languages.ts';
import { translatePrioritized } from '#core/languages.ts';
import { BillingTags } from '#model/office/billing.ts';
import { writeMonth } from '#model/office/months.ts';
import { GroupStats } from '#model/office/statistics.ts';
import { published } from '#model/published.ts';
import { clientState } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { currentPage, pathTo } from '#ui/navigation.ts';
import { AdminStatsGroupDetails, groupForDetails } from './admin-stats-group-details.tsx';
import { readDay, shortDay, shortTime } from './periods.ts';
import { type PlayedGroup, playedOn } from './played-groups.ts';

/**
 * The entries must keep the order and number of the cells in PlayedGroupRow: nine, of which the
 * last, without a heading, holds the button. It is a function so that the texts are looked up at
 * each render, in the language of that moment.
 */
const columns = () => [
  i18n.__('admin_stats_table_gamedate'),
  i18n.__('admin_stats_table_firstuse'),
  i18n.__('admin_stats_table_lastuse'),
  i18n.__('admin_stats_table_groupname'),
  i18n.__('admin_stats_table_location'),
  { figure: i18n.__('admin_stats_table_supportcount') },
  { figure: i18n.__('admin_stats_table_usercount') },
  i18n.__('admin_stats_table_details'),
  '',
];

const PlayedGroupRow = observer(({ group, onOpen }: { group: PlayedGroup; onOpen(): void }) => {
  const { groupGameDate, groupName, game, firstLogin, lastLogin, supportCount, actualTeamCount } = group;
  // A group without a known tag yields undefined here, and then the row has no tag label.
  const tag = BillingTags.live.findOne(group.billingTag)?.name;
  return (
    <Table.Tr>
      <Table.Td>{shortDay(groupGameDate)}</Table.Td>
      <Table.Td>{firstLogin ? shortTime(firstLogin) : '-'}</Table.Td>
      <Table.Td>{lastLogin ? shortTime(lastLogin) : '-'}</Table.Td>
      <Table.Td>{groupName}</Table.Td>
      <Table.Td>{translatePrioritized(game.gameName)}</Table.Td>
      <Figure>{supportCount}</Figure>
      <Figure>{actualTeamCount}</Figure>
      <Table.Td>
        <Group gap={4}>
          {group.groupPaymentMethod === 'prepaid' && <Label>{fixed.prepaid}</Label>}
          {tag && <Label color="gray">{tag}</Label>}
        </Group>
      </Table.Td>
      <Figure>
        <SignButton label={`${i18n.__('admin_stats_table_details')}: ${groupName}`} sign={Eye} onClick={onOpen} />
      </Figure>
    </Table.Tr>
  );
});

/** The groups that were in use on one day. */
export default observer(function AdminStatsDetails() {
  // Counted in seconds, hence the factor 1000 wherever a date is made of it: 1830211200 is 31
  // December 2027.
  const day = readDay(currentPage().params._date ?? '');
  const month = writeMonth(day * 1000);
  // The subscription covers the whole month of the day, so the records still have to be narrowed
  // to the day below. Until it is ready a loader stands in for the table, as an empty table would
  // claim that nobody played.
  const isReady = useSubscriptions([published.GroupStats({ period: month, partition: shownPartition() })]);
  const [isOpen, setOpen] = useState(false);
  const groups = playedOn(day, GroupStats.live.find());
  const open = ({ _id }: PlayedGroup) => {
    // The id is set before the dialog opens, so the dialog does not come up with the group that
    // was looked at before.
    clientState.set(groupForDetails, _id);
    setOpen(true);
  };
  // The day is written in UTC, whatever the reader's clock says. In local time a midnight in UTC
  // would get the date of the day before anywhere west of Greenwich.
  const inWords = { dateStyle: 'full', timeZone: 'UTC' } as const;
  const title = new Intl.DateTimeFormat(dateTag(i18n.getLanguage() ?? 'en'), inWords).format(day * 1000);
  return (
    <Page title={title} back={pathTo('adminSettings')}>
      <Section title={i18n.__('admin_stats_caption')}>
        {isReady ? (
          <OfficeTable label={title} columns={columns()} nothing={!groups.length && i18n.__('admin_stats_day_empty')}>
            {groups.map(group => (
              <PlayedGroupRow key={group.snapshotId} group={group} onOpen={() => open(group)} />
            ))}
          </OfficeTable>
        ) : (
          <Loader size="sm" mx="auto" my="lg" />
        )}
      </Section>
      <AdminStatsGroupDetails isOpen={isOpen} close={() => setOpen(false)} />
    </Page>
  );
});
