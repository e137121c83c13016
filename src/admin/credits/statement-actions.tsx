import { Select, Stack, Text } from '@mantine/core';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { type Transaction, Transactions } from '#model/office/billing.ts';
import { addRootCredits, removeTeamUsage } from '#model/office/credit-operations.ts';
import {
  createInvoice,
  getInvoice as fetchInvoice,
  removeTransaction as removeDeposit,
} from '#model/office/purchase-operations.ts';
import { ask, showDuring, tellFailure } from '#ui/kit/dialogs.tsx';
import { saveFile } from '#ui/save-file.ts';

// The buttons of the statements. The records themselves show the result; a failure is told.

const question = (title: string, confirm: string) =>
  ({ kind: 'warning', title, confirm, cancel: i18n.__('admin_cancel_button') }) as const;

const during = (title: string, work: Promise<unknown>) =>
  showDuring({ title, text: i18n.__('admin_credits_pleasewait') }, work).catch(tellFailure);

/** Downloads an invoice, or a credit note. */
export async function getInvoice(invoiceId: string, isCreditNote: boolean): Promise<void> {
  try {
    const { data, name } = await fetchInvoice(invoiceId, isCreditNote);
    const bytes = Uint8Array.from(atob(data), sign => sign.charCodeAt(0));
    saveFile(new Blob([bytes], { type: 'application/pdf' }), `${name}.pdf`);
  } catch (error) {
    await tellFailure(error);
  }
}

/** Makes the invoice of a deposit once somebody has looked at its tax. */
export async function performTaxCheck(deposit: Transaction): Promise<void> {
  const title = i18n.__('admin_credits_tax_check');
  const text = (
    <span style={{ whiteSpace: 'pre-wrap' }}>
      {fixed.transactionDetails}
      {JSON.stringify(deposit, null, 2)}
    </span>
  );
  const isChecked = await ask({ ...question(title, i18n.__('admin_credits_create_invoice')), text });
  if (isChecked) await during(title, createInvoice(deposit._id));
}

/** Takes a deposit back, and gives the money back when that is chosen. */
export async function removeTransaction(transactionId: string): Promise<void> {
  const title = i18n.__('admin_credits_delete_deposit');
  const remove = i18n.__('admin_credits_delete_deposit_delete');
  const isPaid = Transactions.live.findOne(transactionId)?.status === 'COMPLETE';
  let choice: string | null = null;
  const text = (
    <Stack gap="sm">
      <Text>{i18n.__('admin_credits_delete_deposit_text')}</Text>
      <Select
        aria-label={i18n.__('admin_credits_delete_deposit_select')}
        placeholder={i18n.__('admin_credits_delete_deposit_select')}
        onChange={chosen => {
          choice = chosen;
        }}
        data={[
          { value: 'delete', label: remove },
          ...(isPaid ? [{ value: 'refund', label: i18n.__('admin_credits_delete_deposit_refund') }] : []),
        ]}
      />
    </Stack>
  );
  const isSure = await ask({ ...question(title, remove), text });
  if (isSure) await during(title, removeDeposit(transactionId, choice === 'refund'));
}

/** Gives back the credits that a team has cost. */
export async function removeUsage(transactionId: string, teamId: string): Promise<void> {
  const title = i18n.__('admin_credits_delete_usage');
  const text = i18n.__('admin_credits_delete_usage_select');
  const isSure = await ask({ ...question(title, i18n.__('admin_credits_delete_usage_delete')), text });
  if (isSure) await during(title, removeTeamUsage(transactionId, teamId));
}

/** Gives credits to an account. The question names it: the staff see those of many customers. */
export async function addRootCredit(typed: number, userId: string, name: string): Promise<void> {
  if (!(typed > 0)) return;
  const amount = Math.round(typed);
  const text = i18n.__('admin_credits_deposit_warning', { amount });
  const title = i18n.__('admin_credits_add_to_user', { name });
  const isSure = await ask({ ...question(title, i18n.__('admin_credits_add')), text });
  if (isSure) await addRootCredits(amount, userId).catch(tellFailure);
}
