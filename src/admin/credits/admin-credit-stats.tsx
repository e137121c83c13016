import { Button, Group, Loader, Select, Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { NumberField } from '#admin/ui/number-field.tsx';
import { Section } from '#admin/ui/section.tsx';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { allAccounts, type Transaction } from '#model/office/billing.ts';
import type { User } from '#platform/shared/users.ts';
import { isRoot } from '#ui/rights.ts';
import { DepositsTable } from './deposits-table.tsx';
import { addRootCredit } from './statement-actions.tsx';
import { UsageTable } from './usage-table.tsx';

interface AdminCreditStatsProps {
  /** The accounts that can be chosen. */
  adminUsers: readonly User[];
  /** An account's id, or "all". */
  selectedUser: string;
  changeUser(userId: string): void;
  isReady: boolean;
  /** Deposits and usage, both in the order to show. */
  deposits: readonly Transaction[];
  usage: readonly Transaction[];
}

const captionOf = ({ _id, username, emails }: User): string => username || emails?.[0]?.address || `Id: ${_id}`;

const CreditForm = observer(({ user }: { user: User }) => {
  const [addable, setAddable] = useState<string | number>('');
  const [hasTried, setTried] = useState(false);
  const isValid = typeof addable === 'number' && addable >= 1;
  const add = (event: FormEvent) => {
    event.preventDefault();
    setTried(true);
    if (isValid) void addRootCredit(Number(addable), user._id, captionOf(user));
  };
  return (
    <Section title={i18n.__('admin_credits_deposit')}>
      <form onSubmit={add} noValidate>
        <Group align="start">
          <NumberField
            aria-label={i18n.__('admin_credits_amount')}
            placeholder={i18n.__('admin_credits_amount')}
            required
            error={hasTried && !isValid && i18n.__('admin_credits_amount_required')}
            value={addable}
            onChange={setAddable}
          />
          <Button type="submit" variant="default">
            {i18n.__('admin_credits_add')}
          </Button>
        </Group>
      </form>
    </Section>
  );
});

/** What an account bought and used. The staff see all accounts, and put right what went wrong. */
export const AdminCreditStats = observer((props: AdminCreditStatsProps) => {
  const { adminUsers, selectedUser, changeUser, isReady, deposits, usage } = props;
  const chosen = adminUsers.find(({ _id }) => _id === selectedUser);
  const selector = useRef<HTMLInputElement>(null);
  // On a phone the field stands below the fold, and the page should begin at its top.
  useEffect(() => void selector.current?.focus({ preventScroll: true }), []);
  const names = new Map(adminUsers.map(({ _id, username = '' }) => [_id, username]));
  const nameOf = (userId: string) => names.get(userId) ?? '';
  const statement = { isOfAll: selectedUser === allAccounts, nameOf };
  return (
    <>
      {isRoot() && (
        <Group justify="space-between" align="end">
          <Select
            label={i18n.__('admin_credits_user')}
            placeholder={fixed.selectUser}
            nothingFoundMessage={fixed.noUser}
            searchable
            ref={selector}
            openOnFocus={false}
            allowDeselect={false}
            w="min(20rem, 100%)"
            data={[
              { value: allAccounts, label: i18n.__('admin_credits_all_users') },
              ...adminUsers.map(user => ({ value: user._id, label: captionOf(user) })),
            ]}
            value={selectedUser}
            onChange={userId => userId && changeUser(userId)}
          />
          {chosen && (
            <Text>
              {i18n.__('admin_credits_current_amount')}: <strong>{chosen.credits ?? 0}</strong>
            </Text>
          )}
        </Group>
      )}
      {isReady ? <DepositsTable deposits={deposits} {...statement} /> : <Loader size="sm" mx="auto" my="lg" />}
      {isRoot() && chosen && <CreditForm user={chosen} />}
      {isReady && <UsageTable usage={usage} {...statement} />}
    </>
  );
});
