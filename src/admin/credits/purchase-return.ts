import { when } from 'mobx';
import { useEffect } from 'react';
import { shownPartition } from '#admin/ui/shown-partition.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { Transactions } from '#model/office/billing.ts';
import { cancelTransaction } from '#model/office/purchase-operations.ts';
import { published } from '#model/published.ts';
import { pageClient, pageRouter } from '#platform/client/page.ts';
import { showDuring, tell } from '#ui/kit/dialogs.tsx';
import { currentPage } from '#ui/navigation.ts';

function tellOfCancelling(transactionId: string): void {
  // A checkout that stays open is closed by the provider some day.
  cancelTransaction(transactionId).catch(console.warn);
  void tell({
    kind: 'error',
    title: i18n.__('admin_credits_payment_cancelled_caption'),
    text: i18n.__('admin_credits_payment_cancelled_text'),
  });
}

async function awaitPayment(transactionId: string, signal: AbortSignal): Promise<void> {
  // The purchase is watched whichever account's records the page shows by then.
  const purchase = pageClient().subscribe(published.Transactions({ partition: shownPartition(), transactionId }));
  signal.addEventListener('abort', () => purchase.stop());
  const isComplete = () => Transactions.live.findOne(transactionId)?.status === 'COMPLETE';
  const title = i18n.__('admin_credits_payment_verifying_caption');
  await showDuring({ title, text: i18n.__('admin_credits_payment_verifying_text') }, when(isComplete, { signal }));
  await tell({
    kind: 'success',
    title: i18n.__('admin_credits_payment_successful_caption'),
    text: i18n.__('admin_credits_payment_successful_text'),
  });
}

/** Receives people who come back from the checkout: the address tells of which purchase, and how they left it. */
export function usePurchaseReturn(): void {
  useEffect(() => {
    const { _t: transactionId, _s: state } = currentPage().params;
    if (!transactionId) return;
    // A reload must not receive the customer again.
    pageRouter().replace('adminCredits');
    if (state === 'cancel') tellOfCancelling(transactionId);
    if (state !== 'success') return;
    const leaving = new AbortController();
    awaitPayment(transactionId, leaving.signal).catch(() => {});
    return () => leaving.abort();
  }, []);
}
