import * as fixed from '#core/i18n/fixed-texts.ts';
import { published } from '#model/published.ts';
import './admin-credits.css';
import { Alert, Text } from '@mantine/core';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { admins } from '#admin/ui/office-users.ts';
import { Page } from '#admin/ui/page.tsx';
import { shownPartition } from '#admin/ui/shown-partition.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { allAccounts, type Transaction, Transactions } from '#model/office/billing.ts';
import { pageClient } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { pathTo } from '#ui/navigation.ts';
import { AdminCreditForm } from './admin-credit-form.tsx';
import { AdminCreditStats } from './admin-credit-stats.tsx';
import { usePurchaseReturn } from './purchase-return.ts';

/** The warning for a customer with this balance. */
function creditWarning(credits: number): string | undefined {
  if (credits < -5) return i18n.__('admin_credits_low_error');
  const caption = credits === 1 ? ' credit' : ' credits';
  return credits < 5 ? i18n.__('admin_credits_low_warning', { credits, caption }) : undefined;
}

/** The records of an account, or of all, the oldest first. */
const recordsOf = (userId: string, ...types: Transaction['transactionType'][]) =>
  Transactions.live.find(
    { transactionType: { in: types }, ...(userId !== allAccounts && { userId }) },
    { sort: { created: 1 } },
  );

export default observer(function AdminCredits() {
  usePurchaseReturn();
  const { userId, user } = pageClient();
  const [selectedUser, setSelectedUser] = useState(userId ?? '');
  // The customer that is chosen in the menu counts for the list of all accounts alone.
  const partition = selectedUser === allAccounts ? shownPartition() : null;
  const isReady = useSubscriptions([published.Transactions({ partition, account: selectedUser })]);
  const creditAmount = user?.credits ?? 0;
  const warning = creditWarning(creditAmount);
  return (
    <Page title={fixed.credits} back={pathTo('adminSettings')}>
      <div className="office-credits">
        <div>
          <Text fz="lg">
            {i18n.__('admin_credits_current_amount')}: <strong>{creditAmount}</strong>
          </Text>
          <AdminCreditForm />
        </div>
        <div>
          {warning && (
            <Alert color="red" icon={<TriangleAlert aria-hidden />}>
              {warning}
            </Alert>
          )}
          <AdminCreditStats
            isReady={isReady}
            deposits={recordsOf(selectedUser, 'deposit')}
            usage={recordsOf(selectedUser, 'usage', 'idle')}
            adminUsers={admins()}
            changeUser={setSelectedUser}
            selectedUser={selectedUser}
          />
        </div>
      </div>
    </Page>
  );
});
