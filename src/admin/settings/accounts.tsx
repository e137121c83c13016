/*
 * Lists the accounts in a section, with a button that opens the form for a new one. The form and
 * the button take turns, steered by one local state, and the rows are left to AccountRow inside a
 * LongList.
 */
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { AddButton } from '#admin/ui/add-button.tsx';
import { Lines } from '#admin/ui/lines.tsx';
import { accounts, nameOf } from '#admin/ui/office-users.ts';
import { Section } from '#admin/ui/section.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { User } from '#platform/shared/users.ts';
import { LongList } from '#ui/long-list.tsx';
import { isRoot } from '#ui/rights.ts';
import { AccountRow } from './account-row.tsx';
import { CreateAccount } from './create-account.tsx';

/** The accounts that work in the back office or lead games. */
export const Accounts = observer(() => {
  // CreateAccount calls onDone both after success and on cancel, so either way the form closes and
  // the button comes back.
  const [isAdding, setAdding] = useState(false);
  // The staff make customers, and these their game leaders.
  const what = isRoot() ? 'admin_settings_users_create_user_button' : 'admin_settings_users_create_gameleader_button';
  return (
    <Section
      title={i18n.__('admin_settings_users_caption')}
      actions={!isAdding && <AddButton onClick={() => setAdding(true)}>{i18n.__(what)}</AddButton>}
    >
      {isAdding && <CreateAccount onDone={() => setAdding(false)} />}
      <Lines isLong>
        <LongList of="list" records={accounts()} rowHeight={45} textOf={nameOf}>
          {(user: User) => <AccountRow user={user} />}
        </LongList>
      </Lines>
    </Section>
  );
});
