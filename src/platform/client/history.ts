import { randomId } from '#platform/shared/ids.ts';

/** Where the visitor stands among the pages seen. */
export interface NavigationHistory {
  /** Path and query. */
  readonly address: string;
  readonly state: unknown;
  push(address: string, state: unknown): void;
  replace(address: string, state: unknown): void;
  back(): void;
  /** Tells when the visitor moved by the browser's own means. Gives the function that ends that. */
  listen(listener: () => void): () => void;
}

export function memoryHistory(start = '/'): NavigationHistory {
  const entries = [{ address: start, state: undefined as unknown }];
  const listeners = new Set<() => void>();
  const last = () => entries[entries.length - 1];
  return {
    get address() {
      return last()?.address ?? start;
    },
    get state() {
      return last()?.state;
    },
    push: (address, state) => void entries.push({ address, state }),
    replace: (address, state) => void entries.splice(-1, 1, { address, state }),
    back() {
      if (entries.length < 2) return;
      entries.pop();
      for (const listener of listeners) listener();
    },
    listen(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

/** History entries that keep objects such as pictures: a phone can't hold those of a whole day. */
const mostCarried = 10;

/** The browser's history. Its entries keep what can be copied across reloads; the last few keep other objects, too. */
export function browserHistory(): NavigationHistory {
  const carried = new Map<string, unknown>();
  const entry = (): { key?: string; state?: unknown } => history.state ?? {};
  const write = (how: 'pushState' | 'replaceState', address: string, state: unknown) => {
    const key = randomId();
    if (state !== undefined) carried.set(key, state);
    if (carried.size > mostCarried) carried.delete(carried.keys().next().value as string);
    try {
      history[how]({ key, state }, '', address);
    } catch {
      history[how]({ key }, '', address);
    }
  };
  return {
    get address() {
      return location.pathname + location.search;
    },
    get state() {
      const { key = '', state } = entry();
      return carried.has(key) ? carried.get(key) : state;
    },
    push: (address, state) => write('pushState', address, state),
    replace: (address, state) => write('replaceState', address, state),
    back: () => history.back(),
    listen(listener) {
      window.addEventListener('popstate', listener);
      return () => window.removeEventListener('popstate', listener);
    },
  };
}

/** Lets links within the application change the page without loading it anew; `open` tells whether it did. */
export function followLinks(open: (address: string) => boolean): void {
  document.addEventListener('click', event => {
    const isPlain = !(event.button || event.ctrlKey || event.metaKey || event.shiftKey || event.altKey);
    const link = event.target instanceof Element ? event.target.closest('a') : null;
    if (event.defaultPrevented || !isPlain || !link || link.target || link.hasAttribute('download')) return;
    if (link.origin !== location.origin || link.hash) return;
    if (open(link.pathname + link.search)) event.preventDefault();
  });
}
