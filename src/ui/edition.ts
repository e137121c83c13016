import { surroundings } from './surroundings.ts';

const storageKey = 'customApp';

/** A setting of the white-label edition that runs here; the promise fails when the edition has no such setting. */
export async function getCustomAppKey(key: string): Promise<unknown> {
  const customApp = localStorage.getItem(storageKey) ?? undefined;
  if (key === 'app' && customApp) return customApp;
  const { operations, partition } = surroundings();
  const value = await operations.getPublicSettingsKey({
    key,
    ...(partition && { group: partition }),
    ...(customApp ? { customApp } : { searchDomain: { host: location.host, origin: location.origin } }),
  });
  if (!value) throw new Error(`This edition has no setting ${key}.`);
  if (key === 'app') localStorage.setItem(storageKey, String(value));
  return value;
}
