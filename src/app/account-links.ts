import { pageClient } from '#platform/client/page.ts';
import { openedAccountLink } from '#platform/shared/accounts.ts';
import { openPasswordReset } from './router.ts';

/** Does what a link in one of our mails asks for, if that is what stands behind the "#". */
export async function followAccountLink(hash: string): Promise<void> {
  const opened = openedAccountLink(hash);
  if (!opened) return;
  if (location.hash) history.replaceState(history.state, '', location.pathname + location.search);
  const { link, token } = opened;
  if (link === 'resetPassword') return openPasswordReset(token);
  // A link that has had its day changes nothing, and whoever clicked on it is where they want to be.
  await pageClient()
    .login('verifyEmail', { token })
    .catch(error => console.warn(error));
}
