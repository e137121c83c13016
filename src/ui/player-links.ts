import { openableAddress } from '#core/addresses.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { writeAccessLink, writeLobbyLink } from '#core/login-code.ts';
import { pageClient } from '#platform/client/page.ts';
import { useEditionSetting } from './edition-setting.ts';

/** The site at which the players of this edition come in. */
function usePlayersSite(): string {
  const domain = useEditionSetting('domain');
  return (typeof domain === 'string' && openableAddress(domain)) || pageClient().options.url;
}

/** Whether the players' site opens on this computer alone, as it does for whoever tries the system at home. */
export const useIsSiteLocal = (): boolean =>
  /^(localhost|127\.[\d.]+|\[::1\])$/.test(new URL(usePlayersSite()).hostname);

/** The address that invites to a visitors' game. */
export const useLobbyLink = (lobbyCode: string): string =>
  writeLobbyLink(usePlayersSite(), lobbyCode, i18n.getLanguage() ?? '');

/** The address that opens a game in a browser. */
export const useAccessLink = (accessCode: string): string => writeAccessLink(usePlayersSite(), accessCode);
