import type { CollectionInfo } from '#platform/shared/collection.ts';

/** Documents: more than ever change while the database answers one question. */
const mostKept = 50_000;

/** The newest version of each document that changed lately. */
export class NewestVersions {
  /** How many changes have been told so far. */
  count = 0;
  readonly #versions = new Map<string, { version: number; told: number }>();

  /** False for a change that comes late: a newer one was told before. */
  tell(collection: CollectionInfo, id: string, version: number): boolean {
    const key = `${collection.name}/${id}`;
    if ((this.#versions.get(key)?.version ?? 0) > version) return false;
    // The first entries of the map are those that changed longest ago.
    this.#versions.delete(key);
    this.#versions.set(key, { version, told: ++this.count });
    if (this.#versions.size > mostKept) this.#versions.delete(this.#versions.keys().next().value as string);
    return true;
  }

  /** The newest version that was told, if that was after so many changes. */
  toldAfter(count: number, collection: CollectionInfo, id: string): number {
    const newest = this.#versions.get(`${collection.name}/${id}`);
    return newest && newest.told > count ? newest.version : 0;
  }
}
