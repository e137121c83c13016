/*
 * Puts the reader's own settings and the accounts side by side in columns, with the usage
 * statistics below them and a way back to the main admin page.
 */
import { observer } from 'mobx-react-lite';
import { AdminStats } from '#admin/stats/admin-stats.tsx';
import { Columns, Page } from '#admin/ui/page.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { pathTo } from '#ui/navigation.ts';
import { Accounts } from './accounts.tsx';
import { OwnSettings } from './own-settings.tsx';

export default observer(function AdminSettings() {
  return (
    <Page title={i18n.__('admin_settings_caption')} back={pathTo('adminMain')}>
      <Columns>
        <OwnSettings />
        <Accounts />
      </Columns>
      <AdminStats />
    </Page>
  );
});
