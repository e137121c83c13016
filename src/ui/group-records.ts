import { i18n } from '#core/i18n/i18n.ts';
import type { Group } from '#model/places/groups.ts';
import { pageClient } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { ask, tell } from './kit/dialogs.tsx';
import { download } from './save-file.ts';

const downloads = { photos: 'zip', logs: 'logs' } as const;
type Records = keyof typeof downloads;

/** Whether a download has nothing. Asks for its first bytes, as browsers only say that a download failed. */
async function isMissing(address: string): Promise<boolean> {
  const rest = new AbortController();
  const { status } = await fetch(address, { signal: rest.signal });
  rest.abort();
  return status === 404;
}

/** Downloads a group's records, or tells that it sent no photos. */
export async function downloadRecords(what: Records, { _id, logToken }: Pick<Group, '_id' | 'logToken'>) {
  const address = `/admin/${downloads[what]}/${_id}${logToken ? `?token=${encodeURIComponent(logToken)}` : ''}`;
  const { settings, options } = pageClient();
  // The app's own page can't keep a file. The phone's browser can, and needs no login: the address holds the token.
  if (phone.isApp) phone.openOutside(new URL(address, settings.SERVER_URL || options.url).href);
  else if (what === 'photos' && (await isMissing(address))) await tell({ title: i18n.__('download_no_photos_found') });
  else download(address);
}

/** Asks whether the records are wanted, with a word about the people in them, before the office downloads them. */
export const isWanted = (what: Records): Promise<boolean> =>
  ask({
    kind: 'warning',
    title: i18n.__(`admin_rollout_groups_download_${what}_warning_caption`),
    text: i18n.__(`admin_rollout_groups_download_${what}_warning_text`),
    confirm: i18n.__('admin_rollout_groups_download_confirm_text'),
    cancel: i18n.__('admin_cancel_button'),
  });
