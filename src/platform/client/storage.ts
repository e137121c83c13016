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

/** The browser's own, or one for this page alone where it is forbidden. */
export function pageStorage(): WebStorage {
  try {
    return window.localStorage;
  } catch {
    return memoryStorage();
  }
}

/** Values that outlive the page. What a full or forbidden storage doesn't take is forgotten at the next reload. */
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

  set(key: string, value: unknown): void {
    try {
      if (value === undefined) this.storage.removeItem(key);
      else this.storage.setItem(key, write(value));
    } catch (error) {
      console.warn(error);
    }
  }
}
