import { loginCookiePath } from '#platform/shared/protocol.ts';
import type { Client } from './client.ts';

/** Lets plain links, such as those to downloads, know who follows them. The cookie is out of reach for scripts. */
export function keepLoginCookie(client: Client): void {
  const address = new URL(loginCookiePath, client.options.url);
  let wanted: RequestInit | undefined;
  let last: Promise<unknown> = Promise.resolve();
  const send = () => {
    last = last
      .then(async () => {
        const request = wanted;
        if (!request) return;
        await fetch(address, request);
        if (wanted === request) wanted = undefined;
      })
      // A cookie that could not be set is tried again with the next connection.
      .catch(() => {});
  };
  client.onLogin(() => {
    const body = JSON.stringify({ token: client.loginToken });
    wanted = { method: 'POST', headers: { 'content-type': 'application/json' }, body };
    send();
  });
  client.onLogout(() => {
    wanted = { method: 'DELETE' };
    send();
  });
  client.onReconnect(send);
}
