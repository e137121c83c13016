import { openableAddress } from '#core/addresses.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { writeLobbyLink } from '#core/login-code.ts';
import { pageClient } from '#platform/client/page.ts';
import { useEditionSetting } from './edition-setting.ts';

/** The invitation to a game that visitors started. */
export function useLobbyLink(lobbyCode: string): string {
  const domain = useEditionSetting('domain');
  const base = (typeof domain === 'string' && openableAddress(domain)) || pageClient().options.url;
  return writeLobbyLink(base, lobbyCode, i18n.getLanguage() ?? '');
}
