/*
 * Shows the teams of one group in a dialog, with their first and last use. Which group that is
 * stands in the client state under groupForDetails, set by the page that opens the dialog; the
 * caller passes just whether it is open and how to close it. The teams come from a single
 * snapshot, chosen among those the client has of the group.
 */
import { Table } from '@mantine/core';
import Check from 'lucide-react/icons/check';
import Cross from 'lucide-react/icons/x';
import { observer } from 'mobx-react-lite';
import { TableDialog } from '#admin/ui/office-table.tsx';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { GroupStats } from '#model/office/statistics.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { shortTime } from './periods.ts';
import { fullestSnapshot } from './played-groups.ts';

/** The group whose teams the dialog shows. */
export const groupForDetails = stateKey<string>('groupForDetails');

/**
 * The row passes lastUpdated > created, so a team whose two times are equal gets the cross. The
 * labels say in words what the colours and signs show.
 */
const Counts = observer(({ isUsed }: { isUsed: boolean }) =>
  isUsed ? (
    <Check size={18} color="var(--mantine-color-accent-7)" aria-label={i18n.__('admin_yes')} />
  ) : (
    <Cross size={18} color="var(--mantine-color-red-7)" aria-label={i18n.__('admin_no')} />
  ),
);

/** The teams of a played group. */
export const AdminStatsGroupDetails = observer(({ isOpen, close }: { isOpen: boolean; close(): void }) => {
  const groupId = clientState.get(groupForDetails);
  // Before a group has been chosen there is no id, and the dialog has neither a name in its title
  // nor rows.
  const snapshot = groupId ? fullestSnapshot(GroupStats.live.find({ 'group._id': groupId })) : undefined;
  const { invoicing } = publicSettings();
  // Needs an invoicing setting other than 'credits' and a user without credits; with no setting at
  // all it is false. It governs both the last heading and the last cell of each row, which have to
  // come and go together.
  const isDedicated = !!invoicing && invoicing !== 'credits' && !pageClient().user?.useCredits;
  return (
    <TableDialog
      id="groupTeamDetailsModal"
      title={`${fixed.groupDetails} ${snapshot?.group.groupName ?? ''}`}
      isOpen={isOpen}
      close={close}
      columns={[
        i18n.__('admin_stats_table_teamname'),
        i18n.__('admin_stats_table_firstuse'),
        i18n.__('admin_stats_table_lastuse'),
        ...(isDedicated ? [i18n.__('admin_stats_table_concurrentuser_bool')] : []),
      ]}
    >
      {snapshot?.teams.map(({ _id, teamName, created, lastUpdated }) => (
        <Table.Tr key={_id}>
          <Table.Td>{teamName}</Table.Td>
          <Table.Td>{shortTime(created, true)}</Table.Td>
          <Table.Td>{shortTime(lastUpdated, true)}</Table.Td>
          {isDedicated && (
            <Table.Td>
              <Counts isUsed={lastUpdated > created} />
            </Table.Td>
          )}
        </Table.Tr>
      ))}
    </TableDialog>
  );
});
