import { observer } from 'mobx-react-lite';
import { Lines } from '#admin/ui/lines.tsx';
import { adminsAndHosts } from '#admin/ui/office-users.ts';
import { Section } from '#admin/ui/section.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { AccountRow } from './account-row.tsx';
import { CreateAccount } from './create-account.tsx';

/** The accounts that work in the back office or lead games. */
export const Accounts = observer(() => (
  <Section title={i18n.__('admin_settings_users_caption')}>
    <CreateAccount />
    <Lines>
      {adminsAndHosts().map(user => (
        <AccountRow key={user._id} user={user} />
      ))}
    </Lines>
  </Section>
));
