import { Alert } from '@mantine/core';
import Info from 'lucide-react/icons/info';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { useIsSiteLocal } from '../player-links.ts';

/** Says why phones can't follow the codes of an office that is tried on one's own computer. */
export const LocalSite = observer(({ className }: { className?: string }) =>
  useIsSiteLocal() ? (
    <Alert color="yellow" icon={<Info aria-hidden />} className={className}>
      {i18n.__('admin_rollout_group_address_local')}
    </Alert>
  ) : null,
);
