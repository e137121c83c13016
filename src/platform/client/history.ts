import { randomId } from '#platform/shared/ids.ts';

/** Where the visitor stands among the pages seen. */
export interface NavigationHistory {
  /** Path and query. */
  readonly address: string;
  readonly state: unknown;
  push(address: string, state: unknown): void;
  replace(address: string, state: unknown): void;
  back(): void;
  /** Lets the way back close what lies over the page now, and nothing else. Gives the function that ends that. */
  layOver(close: () => void): () => void;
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
    // Nobody presses the back button of a history that is no browser's.
    layOver: () => () => {},
    listen(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

/** History entries that keep objects such as pictures: a phone can't hold those of a whole day. */
const mostCarried = 10;

interface HistoryEntry {
  key?: string;
  state?: unknown;
  /** How many layers lie over the page here, and the key of the page's own entry below them. */
  layer?: number;
  over?: string;
}

/**
 * The browser's history. Its entries keep what can be copied across reloads; the last few keep other objects, too.
 *
 * What lies over a page gets an entry of its own, so that the way back closes it alone. Closed otherwise it leaves its entry
 * behind: a browser takes its time to go back, and could undo the next step. The next page or layer uses the entry, and the
 * way back leads past it.
 */
export function browserHistory(): NavigationHistory {
  const carried = new Map<string, unknown>();
  const layers: { close(): void }[] = [];
  const entry = (): HistoryEntry => history.state ?? {};
  /** Where the visitor stands. When the browser tells that it has moved, it no longer knows from where. */
  let present = entry();
  const put = (how: 'pushState' | 'replaceState', next: HistoryEntry, address?: string) => {
    history[how](next, '', address);
    present = next;
  };
  const write = (how: 'pushState' | 'replaceState', address: string, state: unknown) => {
    const key = randomId();
    if (state !== undefined) carried.set(key, state);
    if (carried.size > mostCarried) carried.delete(carried.keys().next().value as string);
    const { layer, over } = present;
    // A page that replaces the present one hides the entry below, too.
    const next: HistoryEntry = how === 'replaceState' && over ? { key, layer, over } : { key };
    const way = over ? 'replaceState' : how;
    try {
      put(way, { ...next, state }, address);
    } catch {
      put(way, next, address);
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
    layOver(close) {
      const layer = { close };
      layers.push(layer);
      if (!present.key) put('replaceState', { ...present, key: randomId() });
      const { key, layer: used = 0, over = key } = present;
      if (used < layers.length) put('pushState', { ...present, layer: layers.length, over });
      return () => {
        const place = layers.indexOf(layer);
        if (place >= 0) layers.splice(place, 1);
      };
    },
    listen(listener) {
      const moved = () => {
        const left = present;
        present = entry();
        const { key, layer = 0, over = key } = present;
        if (!left.over || left.over !== over || layer > (left.layer ?? 0)) return listener();
        const closed = layers.splice(layer);
        if (!closed.length) return history.back();
        for (const { close } of closed.reverse()) close();
        // The browser scrolls to where the page stood when its first layer came.
        const { scrollX, scrollY } = window;
        requestAnimationFrame(() => scrollTo(scrollX, scrollY));
        if (key !== left.key) listener();
      };
      window.addEventListener('popstate', moved);
      return () => window.removeEventListener('popstate', moved);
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
