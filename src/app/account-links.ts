import { pageClient } from '#platform/client/page.ts';
import { lookAtAddressLink, openedAccountLink, proveAddress } from '#platform/shared/accounts.ts';
import { openWithToken } from './router.ts';

/** Does what a link in one of the system's mails asks for, if the text behind the "#" is one. */
export async function followAccountLink(hash: string): Promise<void> {
  const opened = openedAccountLink(hash);
  if (!opened) return;
  if (location.hash) history.replaceState(history.state, '', location.pathname + location.search);
  const { link, token } = opened;
  if (link === 'resetPassword') return openWithToken('PasswordResetWithToken', token);
  // A link that has expired changes nothing, and people who clicked on it are where they want to be.
  await followAddressLink(token).catch(error => console.warn(error));
}

/**
 * Anybody may have named the address in a link: only its own account proves it unasked, and no login replaces another.
 */
async function followAddressLink(token: string): Promise<void> {
  const { userId, isNew } = await lookAtAddressLink(token);
  const client = pageClient();
  if (client.userId === userId) await proveAddress(token);
  else if (client.userId || isNew) openWithToken('AddressProof', token);
  else await client.login('verifyEmail', { token });
}
