import { getHeapStatistics } from 'node:v8';
import type { Document } from '#platform/shared/documents.ts';

export interface Versioned {
  version: number;
  document: Document;
}

/** Committed documents that were read or written lately. The store compares versions before it uses one. */
export class DocumentCache {
  readonly #entries = new Map<string, Versioned & { size: number }>();
  #size = 0;

  /**
   * The budget counts characters of stored text. In memory a document takes up to seven times as much: all together not
   * half of what this process may use, on a small machine too.
   */
  constructor(readonly budget = Math.min(100_000_000, getHeapStatistics().heap_size_limit / 16)) {}

  get(key: string): Versioned | undefined {
    const entry = this.#entries.get(key);
    if (entry) {
      // The map is in the order of use: its first entries were used longest ago.
      this.#entries.delete(key);
      this.#entries.set(key, entry);
    }
    return entry;
  }

  put(key: string, version: number, document: Document, size: number): void {
    const present = this.#entries.get(key);
    if (present && present.version > version) return;
    this.#drop(key, present);
    this.#entries.set(key, { version, document, size });
    this.#size += size;
    for (const [oldest, entry] of this.#entries) {
      if (this.#size <= this.budget) break;
      this.#drop(oldest, entry);
    }
  }

  remove(key: string): void {
    this.#drop(key, this.#entries.get(key));
  }

  #drop(key: string, entry: { size: number } | undefined): void {
    if (!entry) return;
    this.#entries.delete(key);
    this.#size -= entry.size;
  }
}
