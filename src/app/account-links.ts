import { pageClient } from '#platform/client/page.ts';
import { lookAtAddressLink, openedAccountLink, proveAddress } from '#platform/shared/accounts.ts';
import { openWithToken } from './router.ts';

/** Does what a link in one of our mails asks for, if that is what stands behind the "#". */
export async function followAccountLink(hash: string): Promise<void> {
  const opened = openedAccountLink(hash);
  if (!opened) return;
  if (location.hash) history.replaceState(history.state, '', location.pathname + location.search);
  const { link, token } = opened;
  if (link === 'resetPassword') return openWithToken('PasswordResetWithToken', token);
  // A link that has had its day changes nothing, and whoever clicked on it is where they want to be.
  await followAddressLink(token).catch(error => console.warn(error));
}

/** Anybody may have named the address: only its own account proves it without a question, and no login takes another's place. */
async function followAddressLink(token: string): Promise<void> {
  const { userId, isNew } = await lookAtAddressLink(token);
  const client = pageClient();
  if (client.userId === userId) await proveAddress(token);
  else if (client.userId || isNew) openWithToken('AddressProof', token);
  else await client.login('verifyEmail', { token });
}
