import type { ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { ask } from '#ui/kit/dialogs.tsx';

/** Asks before a record is removed for good. */
export const isSure = (warning: ReactNode, confirm = i18n.__('admin_delete_button')): Promise<boolean> =>
  ask({
    kind: 'warning',
    title: i18n.__('admin_settings_users_error_title'),
    text: warning,
    confirm,
    cancel: i18n.__('admin_cancel_button'),
  });
