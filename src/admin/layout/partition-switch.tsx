/*
 * Offers the admins as a searchable list and keeps the chosen one's group in client state. Options
 * go by user id while the state holds a group, so the value is translated in both directions.
 */
import { Select } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState } from '#platform/client/page.ts';
import { gameTypeFilter, selectedAdminGroup } from '#ui/client-state.ts';
import { admins, nameWithAddress } from '../ui/office-users.ts';

/** Lets the operator's staff look at one customer's data. */
export const PartitionSwitch = observer(() => {
  const users = admins();
  const chosen = clientState.get(selectedAdminGroup);
  return (
    <Select
      className="office-partition"
      aria-label={i18n.__('admin_nav_customer')}
      placeholder={i18n.__('admin_nav_customer')}
      searchable
      clearable
      // Addresses are longer than the field.
      comboboxProps={{ width: 'min(24rem, 90vw)', position: 'bottom-end' }}
      data={users.map(user => ({ value: user._id, label: nameWithAddress(user) }))}
      value={(chosen && users.find(({ group }) => group === chosen)?._id) || null}
      onChange={userId => {
        // Clearing the field gives null, which matches no user, so the state becomes undefined and
        // no customer is chosen.
        clientState.set(selectedAdminGroup, users.find(({ _id }) => _id === userId)?.group);
        // A game type filter set under the former customer must not carry over to the next.
        clientState.set(gameTypeFilter, undefined);
      }}
    />
  );
});
