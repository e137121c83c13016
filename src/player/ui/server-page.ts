import { pageClient } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { pathTo } from '#ui/navigation.ts';

/** Opens a page of the server beside the game, which goes on meanwhile. */
export function openServerPage(page: 'privacy' | 'cookies'): void {
  const { settings, options } = pageClient();
  phone.openOutside(new URL(pathTo(page), settings.SERVER_URL || options.url).href);
}
