import { read, write } from '#platform/shared/wire.ts';

export type WebStorage = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;

export function memoryStorage(): WebStorage {
  const items = new Map<string, string>();
  return {
    getItem: key => items.get(key) ?? null,
    setItem: (key, text) => void items.set(key, text),
    removeItem: key => void items.delete(key),
  };
}

/** The browser's own storage, unless it is forbidden: some browsers fail then, others have none. */
export function pageStorage(kind: 'localStorage' | 'sessionStorage'): WebStorage | undefined {
  try {
    return globalThis[kind] ?? undefined;
  } catch {
    return undefined;
  }
}

const withPage = memoryStorage();

/** Texts that stay on the device, under plain names. Those that the browser doesn't keep last as long as the page. */
export const deviceStorage: WebStorage = {
  getItem: name => withPage.getItem(name) ?? pageStorage('localStorage')?.getItem(name) ?? null,
  setItem(name, text) {
    withPage.setItem(name, text);
    try {
      pageStorage('localStorage')?.setItem(name, text);
    } catch (error) {
      console.warn(error);
    }
  },
  removeItem(name) {
    withPage.removeItem(name);
    pageStorage('localStorage')?.removeItem(name);
  },
};

/** Values that outlive the page. Those that a full or forbidden storage doesn't take are lost at the next reload. */
export class Store {
  constructor(readonly storage: WebStorage) {}

  get(key: string): unknown {
    try {
      const text = this.storage.getItem(key);
      return text === null ? undefined : read(text);
    } catch {
      return undefined;
    }
  }

  /** False when it could not be kept. */
  set(key: string, value: unknown): boolean {
    try {
      if (value === undefined) this.storage.removeItem(key);
      else this.storage.setItem(key, write(value));
      return true;
    } catch (error) {
      console.warn(error);
      return false;
    }
  }
}
