import { getHeapStatistics } from 'node:v8';
import type { Document } from '#platform/shared/documents.ts';

export interface Versioned {
  version: number;
  document: Document;
}

/** Committed documents that were read or written lately. The store says by version whether one still holds. */
export class DocumentCache {
  readonly #entries = new Map<string, Versioned & { size: number }>();
  #size = 0;

  /**
   * The budget counts characters of stored text. In memory a document takes up to seven times as much: all together not
   * half of what this process may use, on a small machine too.
   */
  constructor(readonly budget = Math.min(100_000_000, getHeapStatistics().heap_size_limit / 16)) {}

  get(place: string): Versioned | undefined {
    const entry = this.#entries.get(place);
    if (entry) {
      // The first entries of the map are those that nobody asked for longest.
      this.#entries.delete(place);
      this.#entries.set(place, entry);
    }
    return entry;
  }

  put(place: string, version: number, document: Document, size: number): void {
    const present = this.#entries.get(place);
    if (present && present.version > version) return;
    this.#drop(place, present);
    this.#entries.set(place, { version, document, size });
    this.#size += size;
    for (const [oldest, entry] of this.#entries) {
      if (this.#size <= this.budget) break;
      this.#drop(oldest, entry);
    }
  }

  remove(place: string): void {
    this.#drop(place, this.#entries.get(place));
  }

  #drop(place: string, entry: { size: number } | undefined): void {
    if (!entry) return;
    this.#entries.delete(place);
    this.#size -= entry.size;
  }
}
