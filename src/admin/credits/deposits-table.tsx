import { Button, Group, Table } from '@mantine/core';
import Eye from 'lucide-react/icons/eye';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { Figure, Label, OfficeTable } from '#admin/ui/office-table.tsx';
import { Section } from '#admin/ui/section.tsx';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { DepositStatus, Transaction } from '#model/office/billing.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { LongList } from '#ui/long-list.tsx';
import { isRoot } from '#ui/rights.ts';
import { inEuros } from './euros.ts';
import { getInvoice, performTaxCheck, removeTransaction } from './statement-actions.tsx';
import { utcTime } from './utc-time.ts';

const statuses: Record<DepositStatus, { label: TextKey; color: string; isActive?: boolean }> = {
  PENDING: { label: 'admin_credits_pending', color: 'yellow', isActive: true },
  COMPLETE: { label: 'admin_credits_complete', color: 'accent', isActive: true },
  CANCELED: { label: 'admin_credits_cancelled', color: 'gray' },
  FREE: { label: 'admin_credits_free', color: 'accent', isActive: true },
  REFUNDED: { label: 'admin_credits_refunded', color: 'gray' },
  REFUNDING: { label: 'admin_credits_refunding', color: 'gray' },
  DELETED: { label: 'admin_credits_deleted', color: 'gray' },
};

const Status = observer(({ status }: { status: DepositStatus | undefined }) => {
  const { label, color } = (status && statuses[status]) ?? {};
  return label && <Label color={color}>{i18n.__(label)}</Label>;
});

/** Pixels of a row in a statement. */
export const rowHeight = 47;

export interface StatementProps {
  /** The records of all accounts are shown, each with the name of its account. */
  isOfAll: boolean;
  nameOf(userId: string): string;
}

const Deposit = observer(({ deposit, isOfAll, nameOf }: StatementProps & { deposit: Transaction }) => {
  const { _id, created, userId, amount, totalCosts = 0, status, taxCheck, invoiceId, creditInvoiceId } = deposit;
  const date = utcTime(created);
  return (
    <Table.Tr>
      <Table.Td className="date">{date}</Table.Td>
      {isOfAll && <Table.Td>{nameOf(userId)}</Table.Td>}
      <Figure>{amount}</Figure>
      <Figure>{inEuros(totalCosts)}</Figure>
      <Table.Td>
        <Group gap={6}>
          <Status status={status} />
          {isRoot() && taxCheck && (
            <Button size="compact-xs" variant="default" onClick={() => performTaxCheck(deposit)}>
              {i18n.__('admin_credits_tax_check')}
            </Button>
          )}
        </Group>
      </Table.Td>
      <Table.Td>
        <Group gap={2} wrap="nowrap">
          {invoiceId && (
            <SignButton
              label={`${i18n.__('admin_invoice')}: ${date}`}
              sign={Eye}
              onClick={() => getInvoice(invoiceId, false)}
            />
          )}
          {creditInvoiceId && (
            <SignButton
              label={`${i18n.__('admin_invoice_credit_note')}: ${date}`}
              sign={Eye}
              onClick={() => getInvoice(creditInvoiceId, true)}
            />
          )}
        </Group>
      </Table.Td>
      {isRoot() && (
        <Table.Td>
          {status && statuses[status]?.isActive && (
            <SignButton
              label={`${i18n.__('admin_credits_remove')}: ${date}`}
              sign={Trash}
              onClick={() => removeTransaction(_id)}
            />
          )}
        </Table.Td>
      )}
    </Table.Tr>
  );
});

const textOf = ({ created }: Transaction) => utcTime(created);

/** The credits that were bought or given. */
export const DepositsTable = observer(
  ({ deposits, ...statement }: StatementProps & { deposits: readonly Transaction[] }) => (
    <Section title={i18n.__('admin_credits_deposits')}>
      <OfficeTable
        label={i18n.__('admin_credits_deposits')}
        columns={[
          i18n.__('admin_credits_date'),
          ...(statement.isOfAll ? [fixed.user] : []),
          { figure: i18n.__('admin_credits_amount') },
          { figure: i18n.__('admin_credits_costs') },
          i18n.__('admin_credits_status'),
          i18n.__('admin_credits_invoice'),
          ...(isRoot() ? [i18n.__('admin_credits_remove')] : []),
        ]}
        nothing={!deposits.length && i18n.__('admin_credits_deposit_none')}
      >
        <LongList of="table" records={deposits} rowHeight={rowHeight} textOf={textOf}>
          {(deposit: Transaction) => <Deposit deposit={deposit} {...statement} />}
        </LongList>
      </OfficeTable>
    </Section>
  ),
);
