import type { getPublicSettingsKey } from '#model/office/settings-operations.ts';
import { TrovelRoot } from '#model/partitions.ts';
import { pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { deviceStorage } from '#platform/client/storage.ts';

const askSetting = remote<typeof getPublicSettingsKey>('getPublicSettingsKey');

const storageKey = 'customApp';

/** A setting of the white-label edition that runs here; the promise fails when the edition has no such setting. */
export async function getCustomAppKey(key: string): Promise<unknown> {
  const customApp = deviceStorage.getItem(storageKey) ?? undefined;
  if (key === 'app' && customApp) return customApp;
  const { user } = pageClient();
  const value = await askSetting({
    key,
    // The operator's staff belong to no edition.
    ...(user?.group && user.group !== TrovelRoot && { group: user.group }),
    ...(customApp ? { customApp } : { searchDomain: { host: location.host, origin: location.origin } }),
  });
  if (!value) throw new Error(`This edition has no setting ${key}.`);
  if (key === 'app') deviceStorage.setItem(storageKey, String(value));
  return value;
}
