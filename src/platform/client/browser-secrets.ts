import { randomId } from '#platform/shared/ids.ts';
import type { Store } from './storage.ts';

const place = 'browser';

/**
 * By these a server knows the browser again, in all its tabs and whoever signs in. Tabs that open in the same moment make one
 * each and overwrite the other's: so none is given up that a page has told.
 */
export class BrowserSecrets {
  #told: readonly string[] = [];

  constructor(readonly store: Store | undefined) {}

  /** Sees to it that the next page finds them. Gives none where the browser keeps nothing. */
  keep(): readonly string[] {
    if (!this.store) return [];
    const kept = [this.store.get(place)].flat().filter(secret => typeof secret === 'string');
    const all = [...new Set([...kept, ...this.#told])];
    if (!all.length) all.push(randomId(43));
    if (all.length > kept.length && !this.store.set(place, all)) return kept;
    this.#told = all;
    return all;
  }

  copyTo(store: Store): void {
    store.set(place, this.keep());
  }
}
