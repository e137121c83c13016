/*
 * Draws one account as a list row and carries out what its controls ask. The owner choice and the
 * switches for roles and credits appear when isRoot() holds, and the delete button is left out on
 * the reader's own account. Removing an account passes through a question first, and so does
 * giving up one's own admin role. The row keeps no copy of the roles: it reads them from the user
 * record, and rejected operations end in tellFailure.
 */
import { Group, Select, Text } from '@mantine/core';
import Banknote from 'lucide-react/icons/banknote';
import Trash from 'lucide-react/icons/trash-2';
import UserRoundCog from 'lucide-react/icons/user-star';
import UsersRound from 'lucide-react/icons/users';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { isSure } from '#admin/ui/is-sure.ts';
import { accounts, admins, nameOf } from '#admin/ui/office-users.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import {
  removeUserAccount,
  setHostCreatedBy,
  toggleUserCredits,
  toggleUserRole,
} from '#model/office/account-operations.ts';
import { pageClient } from '#platform/client/page.ts';
import { hasRole, type User, Users } from '#platform/shared/users.ts';
import { tellFailure } from '#ui/kit/dialogs.tsx';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { isRoot } from '#ui/rights.ts';

const isSelf = ({ _id }: User) => _id === pageClient().userId;

async function toggleAdmin(user: User): Promise<void> {
  // The toggle takes the role away from somebody who has it, so the question is put just when the
  // own account is an admin now. Other toggles go straight to the operation.
  const losesOwn = isSelf(user) && hasRole(user, 'admin');
  if (losesOwn && !(await isSure(i18n.__('admin_settings_users_self_remove_error_text')))) return;
  await toggleUserRole(user._id, 'admin');
}

/** The warning before an account is removed: what happens to its customer then. */
function warningOf(user: User): string {
  // The account itself is left out, so an empty list means that nobody else belongs to its group.
  const others = accounts().filter(({ _id, group }) => group === user.group && _id !== user._id);
  // An admin with two game leaders and no other admin in the group is the last one and gets the
  // 'last' text, as others.length is 2. An admin who is alone in the group gets the 'alone' text.
  // Removing a game leader gives the ordinary question.
  const isLast = hasRole(user, 'admin') && !others.some(other => hasRole(other, 'root', 'admin'));
  if (!isLast) return i18n.__('admin_settings_users_remove_error_text');
  return i18n.__(others.length ? 'admin_settings_users_remove_last_text' : 'admin_settings_users_remove_alone_text');
}

async function remove(user: User): Promise<void> {
  if (await isSure(warningOf(user))) await removeUserAccount(user._id);
}

interface SwitchProps {
  label: string;
  sign: typeof UsersRound;
  isOn: boolean;
  /**
   * Has to return the promise of the work: Switch catches its rejection, so a failure that is not
   * passed on here would go untold.
   */
  change(): Promise<void>;
}

const Switch = observer(({ isOn, change, ...button }: SwitchProps) => (
  <SignButton
    {...button}
    variant={isOn ? 'light' : 'subtle'}
    color={isOn ? 'accent' : 'gray.5'}
    aria-pressed={isOn}
    onClick={() => void change().catch(tellFailure)}
  />
));

/** The admin for whom somebody leads games. There may be hundreds to choose from, who are listed when somebody looks. */
const Owner = observer(({ user }: { user: User }) => {
  const [isOpen, setOpen] = useState(false);
  // While the list is closed it holds at most the present owner, which Select needs to show a name
  // for its value. Without a match the placeholder stands there.
  const offered = isOpen ? admins() : Users.live.find({ _id: user.createdBy ?? null });
  return (
    <Select
      size="xs"
      aria-label={i18n.__('admin_settings_users_owner')}
      placeholder={fixed.noOwner}
      searchable
      allowDeselect={false}
      onDropdownOpen={() => setOpen(true)}
      onDropdownClose={() => setOpen(false)}
      data={offered.map(admin => ({ value: admin._id, label: nameOf(admin) }))}
      value={user.createdBy ?? null}
      // The same admin can be chosen again: some game leaders have stayed with the customer for whom they worked.
      onOptionSubmit={adminId => void setHostCreatedBy(user._id, adminId).catch(tellFailure)}
    />
  );
});

/** The row of an account; the operator's staff also see and change its roles. */
export const AccountRow = observer(({ user }: { user: User }) => (
  <li>
    <Text span truncate flex="1 1 7rem">
      {user.username}
    </Text>
    {isRoot() && (
      <>
        {hasRole(user, 'gameleader') && <Owner user={user} />}
        <Group gap={2} wrap="nowrap">
          <Switch
            label={i18n.__('admin_settings_users_gameleader')}
            sign={UserRoundCog}
            isOn={hasRole(user, 'gameleader')}
            change={() => toggleUserRole(user._id, 'gameleader')}
          />
          <Switch
            label={i18n.__('admin_settings_users_admin')}
            sign={UsersRound}
            isOn={hasRole(user, 'admin')}
            change={() => toggleAdmin(user)}
          />
          <Switch
            label={i18n.__('admin_settings_users_credits')}
            sign={Banknote}
            isOn={!!user.useCredits}
            change={() => toggleUserCredits(user._id)}
          />
        </Group>
      </>
    )}
    {!isSelf(user) && (
      <SignButton
        label={`${i18n.__('admin_delete_button')}: ${nameOf(user)}`}
        sign={Trash}
        onClick={() => void remove(user).catch(tellFailure)}
      />
    )}
  </li>
));
