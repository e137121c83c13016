import { useEffect, useState } from 'react';
import type { MagicLoginSettings } from '#core/settings.ts';
import { deviceStorage } from '#platform/client/storage.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { getCustomAppKey } from '#ui/edition.ts';

const mainEdition = 'trovel';

/** The edition that runs here, once it is known. */
export function useEditionKey(): string | undefined {
  const [key, setKey] = useState<string>();
  useEffect(() => {
    getCustomAppKey('app').then(
      found => setKey(String(found)),
      () => setKey(publicSettings().app ?? mainEdition),
    );
  }, []);
  return key;
}

/** Whether players of this edition may join and open games of their own. */
export function hasLobbyLocation(editionKey: string | undefined): boolean {
  const { lobbyData } = publicSettings();
  return !!lobbyData && (!lobbyData.customApp || lobbyData.customApp === editionKey);
}

/** The edition's account for trying a game out, when it has one. */
export function demoLogin(): MagicLoginSettings | undefined {
  const { magicLogin, app = '' } = publicSettings();
  const account = magicLogin?.[deviceStorage.getItem('customApp') || app];
  return account?.username && account.password ? account : undefined;
}

/** Names the edition to the service that sends notices to phones. */
export const noticesId = async (editionKey: string | undefined): Promise<string | undefined> =>
  editionKey === mainEdition
    ? publicSettings().ONESIGNAL_APP_ID
    : getCustomAppKey('oneSignalAppId').then(String, () => undefined);
