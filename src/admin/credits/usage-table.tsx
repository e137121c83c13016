import { Button, Loader, Table } from '@mantine/core';
import Eye from 'lucide-react/icons/eye';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { useCallback, useState } from 'react';
import { Figure, OfficeTable, TableDialog } from '#admin/ui/office-table.tsx';
import { Section } from '#admin/ui/section.tsx';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { type Transaction, Transactions } from '#model/office/billing.ts';
import { published } from '#model/published.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { LongList } from '#ui/long-list.tsx';
import { isRoot } from '#ui/rights.ts';
import { rowHeight, type StatementProps } from './deposits-table.tsx';
import { removeUsage } from './statement-actions.tsx';
import { utcTime } from './utc-time.ts';

interface DetailsProps {
  transactionId: string | undefined;
  isOpen: boolean;
  close(): void;
}

/** The teams of a group that cost credits. */
const TeamDetails = observer(({ transactionId, isOpen, close }: DetailsProps) => {
  const isReady = useSubscriptions(transactionId ? [published.Transactions({ partition: null, transactionId })] : []);
  const { _id = '', groupName = '', teams = [] } = Transactions.live.findOne(transactionId) ?? {};
  return (
    <TableDialog
      id="transactionTeamDetailsModal"
      title={`${i18n.__('admin_credits_usage_details')}: ${groupName}`}
      isOpen={isOpen}
      close={close}
      columns={[
        i18n.__('admin_stats_table_teamname'),
        i18n.__('admin_credits_usage_created'),
        ...(isRoot() ? [i18n.__('admin_credits_remove')] : []),
      ]}
      nothing={isReady ? !teams.length && i18n.__('admin_credits_usage_no_available') : <Loader size="sm" />}
    >
      {teams.map(({ teamId, teamName, created }) => (
        <Table.Tr key={teamId}>
          <Table.Td>{teamName}</Table.Td>
          <Table.Td>{utcTime(created, true)}</Table.Td>
          {isRoot() && (
            <Table.Td>
              <SignButton
                label={`${i18n.__('admin_credits_remove')}: ${teamName}`}
                sign={Trash}
                onClick={() => removeUsage(_id, teamId)}
              />
            </Table.Td>
          )}
        </Table.Tr>
      ))}
    </TableDialog>
  );
});

interface UsageProps extends StatementProps {
  usage: Transaction;
  open(transactionId: string): void;
}

const descriptionOf = ({ transactionType, month = '', groupName = '' }: Transaction) =>
  transactionType === 'idle'
    ? i18n.__('admin_credits_monthly_charge', { month })
    : `${i18n.__('admin_credits_groupname')} : ${groupName}`;

const Usage = observer(({ usage, isOfAll, nameOf, open }: UsageProps) => {
  const { _id, created, userId, amount, transactionType, teamCount } = usage;
  const isMonthly = transactionType === 'idle';
  return (
    <Table.Tr>
      <Table.Td className="date">{utcTime(created)}</Table.Td>
      {isOfAll && <Table.Td>{nameOf(userId)}</Table.Td>}
      <Table.Td>{descriptionOf(usage)}</Table.Td>
      <Figure>{amount}</Figure>
      <Table.Td>
        {isMonthly ? (
          fixed.notAvailable
        ) : (
          <Button
            size="compact-sm"
            variant="subtle"
            leftSection={<Eye size={16} aria-hidden />}
            onClick={() => open(_id)}
          >
            {teamCount} {fixed.teamsTitle}
          </Button>
        )}
      </Table.Td>
    </Table.Tr>
  );
});

const textOf = (usage: Transaction) => `${utcTime(usage.created)} ${descriptionOf(usage)}`;

/** The credits that groups used, and the monthly charges. */
export const UsageTable = observer(({ usage, ...statement }: StatementProps & { usage: readonly Transaction[] }) => {
  const [activeTransaction, setActive] = useState<string>();
  const [isOpen, setOpen] = useState(false);
  // There may be thousands of rows: opening the dialog doesn't draw them anew.
  const open = useCallback((transactionId: string) => {
    setActive(transactionId);
    setOpen(true);
  }, []);
  return (
    <Section title={i18n.__('admin_credits_usage')}>
      <OfficeTable
        label={i18n.__('admin_credits_usage')}
        columns={[
          i18n.__('admin_credits_date'),
          ...(statement.isOfAll ? [fixed.user] : []),
          i18n.__('admin_description'),
          { figure: i18n.__('admin_credits_credits') },
          i18n.__('admin_stats_table_details'),
        ]}
        nothing={!usage.length && i18n.__('admin_credits_usage_none')}
      >
        <LongList of="table" records={usage} rowHeight={rowHeight} textOf={textOf}>
          {(one: Transaction) => <Usage usage={one} open={open} {...statement} />}
        </LongList>
      </OfficeTable>
      <TeamDetails transactionId={activeTransaction} isOpen={isOpen} close={() => setOpen(false)} />
    </Section>
  );
});
