import type { CollectionInfo } from '#platform/shared/collection.ts';
import { LastUsed } from '../last-used.ts';

/** Documents whose newest versions are kept: more than ever change while the database answers one question. */
const leastKept = 50_000;

/** The newest version of each document that changed lately. */
export class NewestVersions {
  /** How many changes have been told so far. */
  count = 0;
  readonly #versions = new LastUsed<{ version: number; told: number }>(leastKept);

  /** False for a change that comes late: a newer one was told before. */
  tell(collection: CollectionInfo, id: string, version: number): boolean {
    const key = `${collection.name}/${id}`;
    if ((this.#versions.get(key)?.version ?? 0) > version) return false;
    this.#versions.set(key, { version, told: ++this.count });
    return true;
  }

  /** The newest version that was told, if that was after so many changes. */
  toldAfter(count: number, collection: CollectionInfo, id: string): number {
    const newest = this.#versions.get(`${collection.name}/${id}`);
    return newest && newest.told > count ? newest.version : 0;
  }
}
