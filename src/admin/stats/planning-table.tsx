/*
 * Lists the groups held in Groups.live by game day and name, one PlannedGroup row each, drawn
 * through LongList. PlayedGroup is here the Group of the places model, renamed because Mantine's
 * Group lays out the labels; it is not the type of that name in played-groups.ts. Test groups stay
 * in the list and are marked by a label.
 */
import { Anchor, Group, Table } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { Figure, Label, OfficeTable } from '#admin/ui/office-table.tsx';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { translatePrioritized } from '#core/languages.ts';
import { BillingTags } from '#model/office/billing.ts';
import { tagOfGroup } from '#model/office/snapshots.ts';
import { Groups, type Group as PlayedGroup } from '#model/places/groups.ts';
import { LongList } from '#ui/long-list.tsx';
import { pathTo } from '#ui/navigation.ts';
import { shortDay } from './periods.ts';

const PlannedGroup = observer(({ group }: { group: PlayedGroup }) => {
  const { groupGameDate, groupName, game, groupTeamCount, groupPlayerCount, groupIsTest, groupPaymentMethod } = group;
  // The tag is found through the key that tagOfGroup makes of the group; when no record matches,
  // the name is undefined and the label is left out.
  const tag = BillingTags.live.findOne(tagOfGroup(group))?.name;
  // The figure falls back from teams to players to blank: 0 teams and 12 players show 12, and a
  // missing or unreadable count is passed over like a 0.
  return (
    <Table.Tr>
      <Table.Td>{shortDay(groupGameDate)}</Table.Td>
      <Table.Td>{groupName}</Table.Td>
      <Table.Td>
        <Anchor inherit href={pathTo('game.rollout.edit', { _id: game._id })}>
          {translatePrioritized(game.gameName)}
        </Anchor>
      </Table.Td>
      <Figure>{Number(groupTeamCount) || Number(groupPlayerCount) || ''}</Figure>
      <Table.Td>
        <Group gap={4}>
          {groupIsTest && <Label color="yellow">{fixed.test}</Label>}
          {groupPaymentMethod === 'prepaid' && <Label>{fixed.prepaid}</Label>}
          {tag && <Label color="gray">{tag}</Label>}
        </Group>
      </Table.Td>
    </Table.Tr>
  );
});

/**
 * Joins the same day and name that the first two cells show, such as "1/3/27" and the name after a
 * space.
 */
const textOf = ({ groupGameDate, groupName }: PlayedGroup) => `${shortDay(groupGameDate)} ${groupName}`;

/** The groups that are still to be played, as many as the page asked for. */
export const PlanningTable = observer(() => {
  const groups = Groups.live.find({}, { sort: { groupGameDate: 1, groupName: 1 } });
  return (
    <OfficeTable
      label={i18n.__('admin_stats_period_planning')}
      columns={[
        i18n.__('admin_stats_table_gamedate'),
        i18n.__('admin_stats_table_groupname'),
        i18n.__('admin_stats_table_location'),
        { figure: i18n.__('admin_stats_table_usercount') },
        i18n.__('admin_stats_table_extra'),
      ]}
      nothing={!groups.length && i18n.__('admin_stats_table_planned_empty')}
    >
      <LongList of="table" records={groups} rowHeight={43} textOf={textOf}>
        {(group: PlayedGroup) => <PlannedGroup group={group} />}
      </LongList>
    </OfficeTable>
  );
});
