import { i18n } from '#core/i18n/i18n.ts';
import type { Group } from '#model/places/groups.ts';
import { ask } from './kit/dialogs.tsx';

const downloads = { photos: 'zip', logs: 'logs' } as const;
type Records = keyof typeof downloads;

/** Where the server hands out what was played in a group. */
export const recordsAddress = (what: Records, { _id, logToken }: Pick<Group, '_id' | 'logToken'>): string =>
  `/admin/${downloads[what]}/${_id}${logToken ? `?token=${encodeURIComponent(logToken)}` : ''}`;

/** Says a word about the people in it before somebody of the office downloads it. */
export const isWanted = (what: Records): Promise<boolean> =>
  ask({
    kind: 'warning',
    title: i18n.__(`admin_rollout_groups_download_${what}_warning_caption`),
    text: i18n.__(`admin_rollout_groups_download_${what}_warning_text`),
    confirm: i18n.__('admin_rollout_groups_download_confirm_text'),
    cancel: i18n.__('admin_cancel_button'),
  });
